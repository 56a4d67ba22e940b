#include "InputStream.h"

#include <sys/stat.h>

#include <algorithm>
#include <optional>
#include <vector>

namespace Common {
namespace {

/// Nothing for what has no end to seek to.
std::optional<int64_t> bytesLeft(FILE* file) {
    struct stat status {};
    if (fstat(fileno(file), &status) != 0 || S_ISDIR(status.st_mode)) {
        return std::nullopt;
    }
    off_t const position = ftello(file);
    if (position < 0 || fseeko(file, 0, SEEK_END) != 0) {
        return std::nullopt;
    }
    off_t const end = ftello(file);
    if (fseeko(file, position, SEEK_SET) != 0 || end < 0) {
        return std::nullopt;
    }
    return std::max<int64_t>(end - position, 0);
}

}  // namespace

void whole(InputStream& stream, String& target) {
    stream.readAll(target);
}

void byLine(InputStream& stream, String& target) {
    stream.readLine(target);
}

void byChar(InputStream& stream, String& target) {
    stream.readChar(target);
}

InputStream& InputStream::setReadMode(ReadMode mode) {
    _mode = mode;
    return *this;
}

InputStream& InputStream::read(String& target) {
    _mode(*this, target);
    return *this;
}

InputStreamFromFile::InputStreamFromFile(char const* path) : _file(fopen(path, "rb")) {}

bool InputStreamFromFile::isOpen() {
    return _file != nullptr;
}

bool InputStreamFromFile::hasFailed() const {
    return !_file || _refused || ferror(_file.get()) != 0;
}

bool InputStreamFromFile::atEnd() {
    return hasFailed() || feof(_file.get()) != 0;
}

void InputStreamFromFile::readChar(String& target) {
    if (!atEnd()) {
        int const byte = fgetc(_file.get());
        target = byte == EOF ? '\0' : static_cast<char>(byte);
    }
}

void InputStreamFromFile::readLine(String& target) {
    if (atEnd()) {
        return;
    }
    target.clear();
    String byte;
    for (readChar(byte); !atEnd() && byte != "\n"; readChar(byte)) {
        if (byte != "\r") {
            target += byte;
        }
    }
}

void InputStreamFromFile::readAll(String& target) {
    if (atEnd()) {
        return;
    }
    std::optional<int64_t> const left = bytesLeft(_file.get());
    if (!left || *left > String::MAX_LENGTH) {
        _refused = true;
        return;
    }
    std::vector<char> bytes(static_cast<size_t>(*left) + 1);
    size_t const count = fread(bytes.data(), 1, bytes.size() - 1, _file.get());
    target.assign(bytes.data(), static_cast<int32_t>(count));
}

InputStreamFromBuffer::InputStreamFromBuffer(String const& text) {
    // Not by the base's constructor: a derived class would pass that over.
    buffer = text;
}

bool InputStreamFromBuffer::isOpen() {
    return true;
}

bool InputStreamFromBuffer::atEnd() {
    flush();
    return buffer.isEmpty();
}

void InputStreamFromBuffer::readChar(String& target) {
    if (!atEnd()) {
        target = buffer.at(0);
        buffer = buffer.substring(1);
    }
}

void InputStreamFromBuffer::readLine(String& target) {
    if (atEnd()) {
        return;
    }
    int32_t const end = buffer.find('\n');
    if (end == String::NOT_FOUND) {
        target = buffer;
        buffer.clear();
        return;
    }
    target = buffer.substring(0, end);
    buffer = buffer.substring(end + (buffer.at(end + 1) == '\r' ? 2 : 1));
}

void InputStreamFromBuffer::readAll(String& target) {
    if (!atEnd()) {
        target = buffer;
        buffer.clear();
    }
}

bool String::readFile(String& target) const {
    SharedPtr<InputStreamFromFile> const stream(new InputStreamFromFile(c_str()));
    stream->setReadMode(whole).read(target);
    return !stream->hasFailed();
}

}  // namespace Common
