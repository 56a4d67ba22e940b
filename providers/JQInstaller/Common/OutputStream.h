#pragma once

#include <memory>

#include "Containers.h"
#include "GlobalStaticAllocator.h"
#include "InputStream.h"
#include "String.h"

namespace Common {

class OutputStream : public virtual GlobalStaticAllocator {
  public:
    virtual ~OutputStream() = default;
    virtual bool isOpen() = 0;
    virtual void write(char const* data, int const& length) = 0;

    OutputStream& writeText(char const* text);
};

/// Discards what it gets.
class OutputStreamToLog : public OutputStream {
  public:
    bool isOpen() override;
    void write(char const* data, int const& length) override;
};

class OutputStreamToConsole : public OutputStream {
  public:
    bool isOpen() override;
    /// Prints up to the data's NUL, whatever the length.
    void write(char const* data, int const& length) override;
};

class OutputStreamToFile : public OutputStream {
  public:
    OutputStreamToFile(char const* path, bool const& append);

    bool isOpen() override;
    /// Flushes the file; a failure isn't reported.
    void write(char const* data, int const& length) override;

  private:
    OwnedFile _file;
};

/// Collects in chunks, so that the buffer's text is rebuilt only by `flush` and not by every write.
class OutputStreamToBuffer : public virtual DataBuffer, public virtual OutputStream {
  public:
    /// 0 stands for 8192.
    explicit OutputStreamToBuffer(int const& chunkSize = 0);

    bool isOpen() override;
    void write(char const* data, int const& length) override;
    void flush() override;
    /// All that was written.
    String text();

  private:
    void _addChunk();

    List<std::shared_ptr<char[]>> _chunks;
    /// Of the last chunk; the others are full.
    int32_t _fill = 0;
    int32_t const _chunkSize;
};

}  // namespace Common
