#pragma once

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <zlib.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

#include "../job/Verification.h"
#include "Machine/Machine.h"
#include "UpdateServer/UpdateServer.h"

// Packages as their makers build them. All paths that tests give the installer are the simulated machine's,
// and lead into its working copy.

namespace TRV {

using Texts = std::vector<std::string>;

/// What the flash library of `testPackage` does.
extern std::function<int(int argc, char** argv)> flashing;

inline std::string contentOf(std::filesystem::path const& file) {
    std::ostringstream content;
    content << std::ifstream(file, std::ios::binary).rdbuf();
    return content.str();
}

/// The files below a folder of the machine, in order.
inline Texts filesIn(sim::Machine const& machine, std::string const& folder) {
    Texts files;
    std::error_code missing;
    for (auto const& entry : std::filesystem::recursive_directory_iterator(machine.locate(folder), missing)) {
        files.push_back(entry.path().lexically_relative(machine.locate(folder)));
    }
    std::sort(files.begin(), files.end());
    return files;
}

struct TarEntry {
    std::string name;
    std::string data = {};
    char type = '0';
    std::string prefix = {};
    std::string size = {};  // in place of the true one
};

inline std::string tar(std::vector<TarEntry> const& entries) {
    std::string archive;
    for (TarEntry const& entry : entries) {
        std::string header(512, '\0');
        std::ostringstream size;
        size << "  " << std::oct << entry.data.size();
        entry.name.copy(&header[0], 100);
        std::string("0000644").copy(&header[100], 7);
        (entry.size.empty() ? size.str() : entry.size).copy(&header[124], 12);
        header[136] = '1';
        header[156] = entry.type;
        entry.prefix.copy(&header[345], 155);
        header[500] = 'x';
        archive += header + entry.data + std::string((512 - entry.data.size() % 512) % 512, '\0');
    }
    return archive + std::string(512, '\0');
}

inline std::string gzip(std::string data) {
    z_stream stream{};
    deflateInit2(&stream, 1, Z_DEFLATED, 31, 8, Z_DEFAULT_STRATEGY);
    std::string member(deflateBound(&stream, data.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(data.data());
    stream.avail_in = data.size();
    stream.next_out = reinterpret_cast<Bytef*>(member.data());
    stream.avail_out = member.size();
    deflate(&stream, Z_FINISH);
    member.resize(stream.total_out);
    deflateEnd(&stream);
    return member;
}

using Key = std::shared_ptr<EVP_PKEY>;

inline Key sampleKey() {
    initialiseCrypto();
    std::unique_ptr<BIO, decltype(&BIO_free)> const file(
        BIO_new_file((sim::sampleUpdates() / "private.pem").c_str(), "r"), BIO_free);
    return {PEM_read_bio_PrivateKey(file.get(), nullptr, nullptr, nullptr), EVP_PKEY_free};
}

inline std::string sign(std::string const& package, Key const& key = sampleKey()) {
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> const signing(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    std::vector<unsigned char> signature(EVP_PKEY_size(key.get()));
    size_t size = signature.size();
    EVP_DigestSignInit(signing.get(), nullptr, EVP_sha256(), nullptr, key.get());
    EVP_DigestSign(signing.get(), signature.data(), &size,
                   reinterpret_cast<unsigned char const*>(package.data()), package.size());
    return package + std::string(signature.data(), signature.data() + size);
}

/// The library that needs the other is copied first, so loading them takes two rounds.
inline std::string testPackage(std::string const& flashLibrary = "flash.so") {
    return sign(gzip(tar({{flashLibrary, contentOf(TEST_FLASH)},
                          {"libTestFlashRelay.so", contentOf(TEST_FLASH_RELAY)},
                          {"lib/libSampleFlashSupport.so", contentOf(SAMPLE_FLASH_SUPPORT)}})));
}

}  // namespace TRV
