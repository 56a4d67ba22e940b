#include "Machine/Description.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace sim {
namespace {

using nlohmann::json;
namespace fs = std::filesystem;
using Files = std::map<fs::path, json>;

void merge(Files const& files, fs::path const& file, json::json_pointer const& place, json& description) {
    for (auto const& item : files.at(file).at(place).items()) {
        auto const inner = place / item.key();
        if (!description.contains(inner)) {
            description[inner] = item.value();
        } else if (item.value().is_object() && description[inner].is_object()) {
            merge(files, file, inner, description);
        } else if (inner.to_string() == "/changes" && item.value().is_array() &&
                   description[inner].is_array()) {
            description[inner].insert(description[inner].end(), item.value().begin(), item.value().end());
        } else {
            auto const first =
                std::ranges::find_if(files, [&](auto const& each) { return each.second.contains(inner); });
            throw std::runtime_error(inner.to_string() + " is given both in " + first->first.string() +
                                     " and in " + file.string());
        }
    }
}

}  // namespace

Files readDescriptionFiles(fs::path const& folder) {
    Files files;
    std::error_code ignored;
    for (auto const& entry : fs::directory_iterator(folder, ignored)) {
        if (entry.path().extension() != ".json") {
            continue;
        }
        try {
            files[entry] = json::parse(std::ifstream(entry.path())).get<json::object_t>();
        } catch (json::exception const& e) {
            throw std::runtime_error(entry.path().string() + ": " + e.what());
        }
    }
    if (files.empty()) {
        throw std::runtime_error("there is no machine description " + (folder / "*.json").string());
    }
    return files;
}

json readDescription(fs::path const& folder) {
    Files const files = readDescriptionFiles(folder);
    json description = json::object();
    for (auto const& file : files) {
        merge(files, file.first, json::json_pointer(), description);
    }
    if (auto const changes = description.find("changes");
        changes != description.end() && changes->is_array()) {
        std::ranges::stable_sort(changes->get_ref<json::array_t&>(), {}, [](json const& change) {
            return change.contains("after") ? change["after"] : json();
        });
    }
    return description;
}

}  // namespace sim
