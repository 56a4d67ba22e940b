#pragma once

#include <cstdio>
#include <memory>

#include "GlobalStaticAllocator.h"
#include "OwnedFile.h"
#include "String.h"

namespace Common {

/// The text of the buffer streams. An object that is both of them has one.
class DataBuffer {
  public:
    virtual ~DataBuffer() = default;
    /// Brings the buffer up to date before it is read.
    virtual void flush() {}

    String buffer;
};

class InputStream;

/// How much one `read` takes.
using ReadMode = void (*)(InputStream& stream, String& target);
void whole(InputStream& stream, String& target);
void byLine(InputStream& stream, String& target);
void byChar(InputStream& stream, String& target);

/// At its end, every read leaves the target as it is.
class InputStream : public virtual GlobalStaticAllocator {
  public:
    virtual ~InputStream() = default;
    virtual bool isOpen() = 0;
    virtual bool atEnd() = 0;
    /// A NUL byte gives the empty String.
    virtual void readChar(String& target) = 0;
    virtual void readLine(String& target) = 0;
    virtual void readAll(String& target) = 0;

    InputStream& setReadMode(ReadMode mode);
    InputStream& read(String& target);

  private:
    ReadMode _mode = whole;
};

class InputStreamFromFile : public InputStream {
  public:
    explicit InputStreamFromFile(char const* path);

    bool isOpen() override;
    /// Only once a read has tried to go past the last byte.
    bool atEnd() override;
    void readChar(String& target) override;
    /// Drops every carriage return.
    void readLine(String& target) override;
    /// Fails, reading nothing, for a directory, a pipe and more than a String holds.
    void readAll(String& target) override;

    /// Whether it isn't open, or something else than the file's end has ended it.
    bool hasFailed() const;

  private:
    OwnedFile _file;
    bool _refused = false;
};

/// Consumes its buffer as text: taking a byte or a line drops what follows the next NUL.
class InputStreamFromBuffer : public virtual DataBuffer, public virtual InputStream {
  public:
    explicit InputStreamFromBuffer(String const& text);

    bool isOpen() override;
    bool atEnd() override;
    void readChar(String& target) override;
    /// Drops a carriage return only directly behind the line feed.
    void readLine(String& target) override;
    void readAll(String& target) override;
};

}  // namespace Common
