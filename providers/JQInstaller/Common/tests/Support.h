#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "../String.h"

namespace Common {

using namespace std::string_literals;
using Texts = std::vector<std::string>;

inline String bytes(std::string const& text) {
    return {text.data(), static_cast<int32_t>(text.size())};
}

inline std::string plain(String const& text) {
    return {text.c_str(), static_cast<size_t>(text.length())};
}

inline Texts plain(List<String> const& list) {
    Texts texts;
    for (String const& text : list) {
        texts.push_back(plain(text));
    }
    return texts;
}

/// A folder of the test's own. Every path that a test hands to the library comes from here.
class Folder {
  public:
    Folder() {
        if (!mkdtemp(_root.data())) {
            throw std::runtime_error("no temporary folder");
        }
    }
    Folder(Folder const&) = delete;
    ~Folder() { std::filesystem::remove_all(_root); }

    std::string operator/(std::string const& name) const { return _root + '/' + name; }
    String path(std::string const& name) const { return bytes(*this / name); }

    void write(std::string const& name, std::string const& content) const {
        std::filesystem::create_directories(std::filesystem::path(*this / name).parent_path());
        std::ofstream(*this / name) << content;
    }
    std::string read(std::string const& name) const {
        std::ostringstream content;
        content << std::ifstream(*this / name).rdbuf();
        return content.str();
    }
    bool has(std::string const& name) const {
        return std::filesystem::exists(std::filesystem::symlink_status(*this / name));
    }

  private:
    std::string _root = testing::TempDir() + "common-XXXXXX";
};

}  // namespace Common
