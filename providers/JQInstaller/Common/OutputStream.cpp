/*
 * Sends bytes to a file, the console, memory or nowhere behind one `write` call. The memory stream
 * gathers them in chunks of one size, and `flush` joins the chunks behind the text already in
 * `buffer` and drops them, so new bytes reach `buffer` through a flush alone.
 */
#include "OutputStream.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <vector>

namespace Common {
namespace {

constexpr int32_t DEFAULT_CHUNK_SIZE = 8192;

}  // namespace

OutputStream& OutputStream::writeText(char const* text) {
    write(text, static_cast<int>(strlen(text)));
    return *this;
}

bool OutputStreamToLog::isOpen() {
    return true;
}

void OutputStreamToLog::write(char const*, int const&) {}

bool OutputStreamToConsole::isOpen() {
    return true;
}

void OutputStreamToConsole::write(char const* data, int const&) {
    fputs(data, stdout);
}

OutputStreamToFile::OutputStreamToFile(char const* path, bool const& append)
    : _file(fopen(path, append ? "ab" : "wb")) {}

bool OutputStreamToFile::isOpen() {
    return _file != nullptr;
}

void OutputStreamToFile::write(char const* data, int const& length) {
    if (_file && length > 0) {
        fwrite(data, length, 1, _file.get());
        fflush(_file.get());
    }
}

OutputStreamToBuffer::OutputStreamToBuffer(int const& chunkSize)
    : _chunkSize(chunkSize > 0 ? chunkSize : DEFAULT_CHUNK_SIZE) {}

bool OutputStreamToBuffer::isOpen() {
    return true;
}

void OutputStreamToBuffer::_addChunk() {
    _chunks.pushBack(std::shared_ptr<char[]>(new char[_chunkSize]));
    _fill = 0;
}

void OutputStreamToBuffer::write(char const* data, int const& length) {
    // After construction or a flush there is no chunk, and the loop below writes through the last
    // one.
    if (_chunks.begin() == _chunks.end()) {
        _addChunk();
    }
    for (int32_t done = 0; done < length;) {
        int32_t const count = std::min(length - done, _chunkSize - _fill);
        memcpy((--_chunks.end())->get() + _fill, data + done, count);
        done += count;
        _fill += count;
        // A full chunk gets an empty successor at once, so `count` is above 0 on every pass.
        if (_fill == _chunkSize) {
            _addChunk();
        }
    }
}

void OutputStreamToBuffer::flush() {
    int32_t left = _chunks.size();
    if (left == 0) {
        return;
    }
    // Three chunks of 7 with a fill of 2 add 7 * 2 + 2 = 16 bytes. The sum is 64 bits wide so that
    // it can't overflow before the check, which throws with buffer and chunks still untouched.
    int64_t const length = buffer.length() + int64_t{_chunkSize} * (left - 1) + _fill;
    if (length > String::MAX_LENGTH) {
        throw std::bad_alloc();
    }
    std::vector<char> joined(static_cast<size_t>(length));
    char* end = std::copy_n(buffer.c_str(), buffer.length(), joined.data());
    for (auto const& chunk : _chunks) {
        end = std::copy_n(chunk.get(), --left == 0 ? _fill : _chunkSize, end);
    }
    buffer.assign(joined.data(), static_cast<int32_t>(length));
    _chunks.clear();
    _fill = 0;
}

String OutputStreamToBuffer::text() {
    flush();
    return buffer;
}

}  // namespace Common
