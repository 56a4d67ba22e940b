#include "Unpacker.h"

#include <sys/stat.h>
#include <zlib.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <memory>
#include <vector>

#include "../Common/String.h"
#include "../Files.h"

namespace TRV {

using Common::String;

namespace {

constexpr char WORK_FILE[] = "/tmp/tgzFile";
constexpr size_t BUFFER_SIZE = 16384;
constexpr int GZIP_FORMAT = MAX_WBITS + 16;
constexpr uint32_t BLOCK_SIZE = 512;
constexpr mode_t FILE_MODE = 0770;

/// The fields of a tar header that are read.
struct TarHeader {
    char name[100];
    char modeAndOwners[24];
    char size[12];
    char timeAndChecksum[20];
    char typeflag;
    char linkToDevice[188];
    char prefix[155];
    char padding[12];
};
static_assert(sizeof(TarHeader) == BLOCK_SIZE && offsetof(TarHeader, size) == 124 &&
              offsetof(TarHeader, typeflag) == 156 && offsetof(TarHeader, prefix) == 345);

bool seekMember(OpenFile& package, std::vector<char>& buffer) {
    String start;
    start.assign(buffer.data(), static_cast<int32_t>(package.read(buffer.data(), buffer.size()).value_or(0)));
    int32_t const offset = start.find(String("\x1f\x8b", 2));
    return offset != String::NOT_FOUND && package.seek(offset, SEEK_SET);
}

bool inflateMember(OpenFile& package, OpenFile& archive) {
    std::vector<char> input(BUFFER_SIZE);
    std::vector<Bytef> output(BUFFER_SIZE);
    z_stream stream{};
    if (!seekMember(package, input) || inflateInit2(&stream, GZIP_FORMAT) != Z_OK) {
        return false;
    }
    std::unique_ptr<z_stream, decltype(&inflateEnd)> running(&stream, inflateEnd);
    for (int result = Z_OK; result != Z_STREAM_END;) {
        stream.next_in = reinterpret_cast<Bytef*>(input.data());
        stream.avail_in = static_cast<uInt>(package.read(input.data(), input.size()).value_or(0));
        if (stream.avail_in == 0) {
            return false;
        }
        do {
            stream.next_out = output.data();
            stream.avail_out = BUFFER_SIZE;
            result = inflate(&stream, Z_NO_FLUSH);
            if ((result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR) ||
                !archive.write(output.data(), BUFFER_SIZE - stream.avail_out)) {
                return false;
            }
        } while (stream.avail_out == 0);
    }
    return inflateEnd(running.release()) == Z_OK;
}

template <size_t Size>
String textOf(char const (&field)[Size]) {
    return {field, static_cast<int32_t>(strnlen(field, Size))};
}

/// Nothing for more than 32 bits hold.
std::optional<uint32_t> sizeOf(TarHeader const& header) {
    // From 8 GiB on the digits don't fit, and tar writes base 256 behind this bit.
    if ((header.size[0] & 0x80) != 0) {
        return std::nullopt;
    }
    char const* const end = std::end(header.size);
    uint64_t size = 0;
    for (char const* digit = std::find_if(header.size, end, [](char byte) { return byte != ' '; });
         digit != end && *digit >= '0' && *digit <= '7'; ++digit) {
        size = size * 8 + static_cast<uint64_t>(*digit - '0');
    }
    return size <= UINT32_MAX ? std::optional<uint32_t>(size) : std::nullopt;
}

/// Nothing for a name that leads out of the folder.
std::optional<String> pathOf(TarHeader const& header, String const& destDir) {
    String name = textOf(header.name);
    if (header.prefix[0] != '\0') {
        name = textOf(header.prefix) + "/" + name;
    }
    for (String const& component : name.replacedAll("\\", "/").split("/")) {
        if (component == "..") {
            return std::nullopt;
        }
    }
    return (destDir + "/" + name).replaceAll("\\", "/").replaceAll("//", "/");
}

bool extractFile(OpenFile& archive, String const& path, uint32_t size) {
    OpenFile file = OpenFile::forWriting(path.c_str());
    if (!file.isOpen()) {
        return false;
    }
    std::vector<char> buffer(BUFFER_SIZE);
    for (size_t left = size; left > 0;) {
        size_t const count = std::min(left, buffer.size());
        if (archive.read(buffer.data(), count) != count || !file.write(buffer.data(), count)) {
            return false;
        }
        left -= count;
    }
    fchmod(file.descriptor(), FILE_MODE);
    return file.close();
}

bool extractArchive(OpenFile& archive, String const& destDir) {
    TarHeader header{};
    auto const readHeader = [&](uint32_t padding) {
        return archive.seek(padding, SEEK_CUR) && archive.read(&header, sizeof header) == sizeof header;
    };
    if (!archive.seek(0, SEEK_SET) || !readHeader(0)) {
        return false;
    }
    while (header.name[0] != '\0') {
        auto const size = sizeOf(header);
        auto const path = pathOf(header, destDir);
        if (!size || !path) {
            return false;
        }
        uint32_t const padding = (BLOCK_SIZE - *size % BLOCK_SIZE) % BLOCK_SIZE;
        path->substring(0, path->rfind("/")).makeDirectories();

        // Links, devices, folders and FIFOs carry no data.
        if (header.typeflag >= '1' && header.typeflag <= '7') {
            printf("%s is not a normal file, go to next\n", path->c_str());
            if (!readHeader(padding)) {
                printf("failed to read next header\n");
                return false;
            }
        } else if (!extractFile(archive, *path, *size) || !readHeader(padding)) {
            return false;
        }
    }
    return true;
}

}  // namespace

bool _unpackPackage(std::string const& packageFile, std::string const& destDir) {
    Unlinker const workFile(WORK_FILE);
    OpenFile package = OpenFile::forReading(packageFile.c_str());
    OpenFile archive = OpenFile::afresh(WORK_FILE);
    return package.isOpen() && archive.isOpen() && inflateMember(package, archive) &&
           extractArchive(archive, destDir.c_str()) && archive.close();
}

}  // namespace TRV
