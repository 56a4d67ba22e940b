#include "Compression.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <vector>

namespace Common {
namespace {

constexpr size_t DEFLATE_BLOCK_SIZE = 65536;
constexpr size_t INFLATE_BLOCK_SIZE = 33554432;
constexpr int GZIP_FORMAT = MAX_WBITS + 16;
constexpr int GZIP_OR_ZLIB_FORMAT = MAX_WBITS + 32;
constexpr int MEMORY_LEVEL = 8;

/// A zlib stream from a whole input into a block. It is ended once, also when a write throws.
class Run {
  public:
    /// The console stream prints up to a NUL, so one stays behind the block.
    Run(SharedPtr<InputStream> const& input, size_t blockSize) : _block(blockSize + 1) {
        input->setReadMode(whole).read(_input);
        stream.next_in = reinterpret_cast<Bytef const*>(_input.c_str());
        stream.avail_in = _input.length();
        _pointAtBlock();
    }
    Run(Run const&) = delete;
    Run& operator=(Run const&) = delete;
    ~Run() { end(); }

    /// Takes the result of the stream's initialisation and the function that belongs to it.
    bool begin(int initialised, int (*endStream)(z_streamp)) {
        _endStream = initialised == Z_OK ? endStream : nullptr;
        return _endStream != nullptr;
    }

    bool end() { return _endStream && std::exchange(_endStream, nullptr)(&stream) == Z_OK; }

    void writeBlock(OutputStream& output) {
        auto const produced = static_cast<int>(_block.size() - 1 - stream.avail_out);
        output.write(_block.data(), produced);
        std::fill_n(_block.begin(), produced, '\0');
        _pointAtBlock();
    }

    z_stream stream{};

  private:
    void _pointAtBlock() {
        stream.next_out = reinterpret_cast<Bytef*>(_block.data());
        stream.avail_out = static_cast<uInt>(_block.size() - 1);
    }

    String _input;
    std::vector<char> _block;
    int (*_endStream)(z_streamp) = nullptr;
};

}  // namespace

bool compress(SharedPtr<InputStream> const& input, SharedPtr<OutputStream> const& output) {
    Run run(input, DEFLATE_BLOCK_SIZE);
    if (!run.begin(deflateInit2(&run.stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP_FORMAT, MEMORY_LEVEL,
                                Z_DEFAULT_STRATEGY),
                   deflateEnd)) {
        return false;
    }
    while (run.stream.avail_in != 0) {
        if (deflate(&run.stream, Z_NO_FLUSH) != Z_OK) {
            return false;
        }
        run.writeBlock(*output);
    }
    int result = Z_OK;
    while (result == Z_OK) {
        result = deflate(&run.stream, Z_FINISH);
        run.writeBlock(*output);
    }
    return result == Z_STREAM_END && run.end();
}

bool decompress(SharedPtr<InputStream> const& input, SharedPtr<OutputStream> const& output) {
    Run run(input, INFLATE_BLOCK_SIZE);
    if (!run.begin(inflateInit2(&run.stream, GZIP_OR_ZLIB_FORMAT), inflateEnd) ||
        inflate(&run.stream, Z_FINISH) != Z_STREAM_END) {
        return false;
    }
    run.writeBlock(*output);
    return run.end();
}

}  // namespace Common
