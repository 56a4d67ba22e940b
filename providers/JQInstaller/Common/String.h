#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string_view>

#include "Containers.h"

namespace Common {

/// Tab, line feed, carriage return or space.
bool isWhitespace(char byte);

/// A string of bytes, which may include NUL. Copies share one text and every change makes a new one, so a
/// change never shows in a copy. Positions and counts outside the text are cut to it.
class String {
  public:
    static constexpr int32_t NOT_FOUND = -1;
    /// As a count: the bytes up to the next NUL.
    static constexpr int32_t REST = -1;
    /// As the start of a backward search.
    static constexpr int32_t FROM_END = -1;
    /// The length and the closing NUL together fit a signed 32-bit number.
    static constexpr int32_t MAX_LENGTH = INT32_MAX - 1;

    String();
    String(char const* text, int32_t count = REST);
    String(char const* text, int32_t start, int32_t count);
    /// Of length 1, also for NUL.
    explicit String(char byte);
    // No moves: every String has a text at all times.
    String(String const&) = default;
    String& operator=(String const&) = default;

    String& operator=(char const* text);
    /// NUL gives the empty String.
    String& operator=(char byte);
    String& assign(char const* bytes, int32_t count = REST);
    void clear();

    int32_t length() const { return _length; }
    bool isEmpty() const { return _length == 0; }
    char const* c_str() const { return _text.get(); }
    /// NUL outside the text.
    char at(int32_t position) const;

    String& append(String const& other);
    String& operator+=(String const& other) { return append(other); }
    friend String operator+(String left, String const& right) { return left.append(right); }

    bool operator==(String const& other) const;
    bool operator==(char const* text) const;
    /// Reads the other up to its first NUL only: a text that holds one is both equal and unequal to itself.
    bool operator!=(String const& other) const;
    bool operator!=(char const* text) const;
    /// Compares up to the first NUL.
    bool operator<(String const& other) const;

    int32_t find(String const& needle, int32_t start = 0) const;
    int32_t find(char byte, int32_t start = 0) const;
    int32_t find(char const* bytes, int32_t count, int32_t start) const;
    int32_t rfind(String const& needle, int32_t start = FROM_END) const;
    int32_t rfind(char byte, int32_t start = FROM_END) const;
    int32_t rfind(char const* bytes, int32_t count, int32_t start) const;

    String substring(int32_t start, int32_t count = REST) const;
    String& replace(int32_t start, int32_t count, String const& replacement);
    /// One pass: what it puts in isn't searched again.
    String& replaceAll(String const& search, String const& replacement);
    String replacedAll(String const& search, String const& replacement) const;
    String trimLeft() const;
    String trimRight() const;
    String trim() const;
    /// Keeps empty pieces. The last piece ends at its first NUL; a separator that begins with NUL drops it.
    List<String> split(String const& separator) const;

    // The text as a path. Those that aren't const leave it normalised.

    String ensureTrailingSlash();
    /// Whether it can be opened for reading, as a directory can too.
    bool fileExists() const;
    /// The empty path counts as one.
    bool directoryExists() const;
    bool isSymbolicLink() const;
    /// 0 when the path can't be examined.
    int64_t fileSize() const;
    /// The entries' names alone.
    List<String> listFiles();
    List<String> listDirectories();
    /// Removes an empty directory too.
    bool removeFile();
    bool removeDirectory();
    /// Whether the path itself was removed. Links are removed and never entered; an empty path gives false.
    bool removeRecursive();
    /// Whether all parents exist afterwards; the making of the directory itself isn't reported.
    bool makeDirectories();
    /// False when the file can't be opened or read whole.
    bool readFile(String& target) const;

  private:
    std::string_view _view() const { return {_text.get(), static_cast<size_t>(_length)}; }
    std::string_view _part(int32_t start, int32_t count) const;
    /// The pieces may lie in the old text.
    String& _become(std::initializer_list<std::string_view> pieces);
    List<String> _list(uint32_t modeBit);

    std::shared_ptr<char const[]> _text;
    int32_t _length = 0;
};

}  // namespace Common
