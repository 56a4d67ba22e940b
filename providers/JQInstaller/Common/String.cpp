/*
 * Keeps bytes in shared texts that aren't altered once built, and offers path operations that hand
 * the text to the system. Changes to the bytes run through `_become`, which builds a new text from
 * views and swaps it in last; searching and cutting work on views of the current text. The path
 * methods that aren't const rewrite the String itself before the system sees it. Recursive removal
 * works on directory descriptors instead of joined paths.
 */
#include "String.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <new>

#include "OwnedFile.h"

namespace Common {
namespace {

constexpr mode_t DIRECTORY_MODE = 0755;
constexpr size_t LINK_BUFFER_SIZE = 1024;

// Null gives an empty view, REST measures up to the NUL, and other negative counts become 0.
std::string_view viewOf(char const* bytes, int32_t count) {
    if (!bytes) {
        return {};
    }
    return {bytes, count == String::REST ? strlen(bytes) : static_cast<size_t>(std::max(count, 0))};
}

int32_t toPosition(size_t found) {
    return found == std::string_view::npos ? String::NOT_FOUND : static_cast<int32_t>(found);
}

List<String> entriesOf(DIR* directory) {
    List<String> names;
    while (dirent const* const entry = readdir(directory)) {
        String const name(entry->d_name);
        if (name != "." && name != "..") {
            names.pushBack(name);
        }
    }
    return names;
}

/// Goes by descriptors, so that a directory swapped for a link meanwhile isn't entered either.
bool removeTree(int parent, char const* name) {
    // The open fails for a link or a plain file, and both then go straight to the unlinking below.
    int const descriptor = openat(parent, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (descriptor >= 0) {
        OwnedFolder const directory(fdopendir(descriptor));
        // Once `fdopendir` succeeds, closing the folder closes the descriptor too; after a failure
        // it still has to be closed here.
        if (!directory) {
            close(descriptor);
            return false;
        }
        // The names are collected before the first removal, so the directory isn't changed while
        // it is being read. A failed removal inside needs no handling: the directory then isn't
        // empty and its own removal fails.
        for (String const& entry : entriesOf(directory.get())) {
            removeTree(descriptor, entry.c_str());
        }
    }
    return unlinkat(parent, name, 0) == 0 || unlinkat(parent, name, AT_REMOVEDIR) == 0;
}

}  // namespace

bool isWhitespace(char byte) {
    return byte == '\t' || byte == '\n' || byte == '\r' || byte == ' ';
}

String::String() {
    clear();
}

String::String(char const* text, int32_t count) {
    assign(text, count);
}

String::String(char const* text, int32_t start, int32_t count) {
    // With REST the start is cut to the text by `substring`. With a count nothing is cut, so the
    // caller's bytes must reach from the start through the whole count.
    if (count == REST) {
        *this = String(text).substring(start);
    } else {
        assign(text ? text + std::max(start, 0) : nullptr, count);
    }
}

String::String(char byte) {
    assign(&byte, 1);
}

String& String::_become(std::initializer_list<std::string_view> pieces) {
    uint64_t length = 0;
    for (std::string_view const piece : pieces) {
        length += piece.size();
    }
    if (length > MAX_LENGTH) {
        throw std::bad_alloc();
    }
    std::shared_ptr<char[]> text(new char[length + 1]);
    char* end = text.get();
    for (std::string_view const piece : pieces) {
        end += piece.copy(end, piece.size());
    }
    *end = '\0';
    // The old text is let go only here, after the pieces that may point into it are copied. A
    // throw above leaves the String as it was.
    _text = std::move(text);
    _length = static_cast<int32_t>(length);
    return *this;
}

std::string_view String::_part(int32_t start, int32_t count) const {
    // For "abc", start 5 and count 2 become 3 and 0. REST is -1 and passes through `std::min`
    // unchanged, so `viewOf` still measures up to the next NUL.
    start = std::clamp(start, 0, _length);
    return viewOf(c_str() + start, std::min(count, _length - start));
}

String& String::operator=(char const* text) {
    assign(text);
    return *this;
}

String& String::operator=(char byte) {
    assign(&byte, byte == '\0' ? 0 : 1);
    return *this;
}

String& String::assign(char const* bytes, int32_t count) {
    return _become({viewOf(bytes, count)});
}

void String::clear() {
    _become({});
}

char String::at(int32_t position) const {
    return position >= 0 && position < _length ? c_str()[position] : '\0';
}

String& String::append(String const& other) {
    return _become({_view(), other._view()});
}

bool String::operator==(String const& other) const {
    return _view() == other._view();
}

bool String::operator==(char const* text) const {
    return _view() == viewOf(text, REST);
}

bool String::operator!=(String const& other) const {
    return *this != other.c_str();
}

bool String::operator!=(char const* text) const {
    return !(*this == text);
}

bool String::operator<(String const& other) const {
    return strcmp(c_str(), other.c_str()) < 0;
}

int32_t String::find(String const& needle, int32_t start) const {
    return find(needle.c_str(), needle._length, start);
}

int32_t String::find(char byte, int32_t start) const {
    return find(&byte, 1, start);
}

int32_t String::find(char const* bytes, int32_t count, int32_t start) const {
    // A negative start turns into a huge unsigned one, which lies behind the text and gives
    // NOT_FOUND.
    return toPosition(_view().find(viewOf(bytes, count), static_cast<uint32_t>(start)));
}

int32_t String::rfind(String const& needle, int32_t start) const {
    return rfind(needle.c_str(), needle._length, start);
}

int32_t String::rfind(char byte, int32_t start) const {
    return rfind(&byte, 1, start);
}

int32_t String::rfind(char const* bytes, int32_t count, int32_t start) const {
    // The search starts at the last byte at most, so an empty needle in "abc" is found at 2, not
    // 3. Negative starts other than FROM_END become 0.
    int32_t const last = std::max(_length - 1, 0);
    return toPosition(
        _view().rfind(viewOf(bytes, count), start == FROM_END ? last : std::clamp(start, 0, last)));
}

String String::substring(int32_t start, int32_t count) const {
    std::string_view const part = _part(start, count);
    return {part.data(), static_cast<int32_t>(part.size())};
}

String& String::replace(int32_t start, int32_t count, String const& replacement) {
    // Replacing 2 bytes from 1 in "abcd" joins "a", the replacement and "d". Both cuts stay within
    // the length, without which `substr` would throw.
    std::string_view const before = _view().substr(0, std::max(start, 0));
    return _become({before, replacement._view(), _view().substr(before.size() + _part(start, count).size())});
}

String& String::replaceAll(String const& search, String const& replacement) {
    return *this = replacedAll(search, replacement);
}

String String::replacedAll(String const& search, String const& replacement) const {
    String result = *this;
    if (search.isEmpty()) {
        return result;
    }
    // Searching on behind the replacement makes the loop end even if the replacement contains the
    // search text: "aa" to "a" turns "aaa" into "aa".
    for (int32_t found = find(search); found != NOT_FOUND;
         found = result.find(search, found + replacement._length)) {
        result.replace(found, search._length, replacement);
    }
    return result;
}

String String::trimLeft() const {
    int32_t start = 0;
    // `at` gives NUL outside the text, which isn't whitespace, so the loop needs no check of the
    // length.
    while (isWhitespace(at(start))) {
        ++start;
    }
    // The explicit count keeps NUL bytes inside the text; REST would stop at the first.
    return substring(start, _length - start);
}

String String::trimRight() const {
    int32_t end = _length;
    while (isWhitespace(at(end - 1))) {
        --end;
    }
    return substring(0, end);
}

String String::trim() const {
    return trimLeft().trimRight();
}

List<String> String::split(String const& separator) const {
    List<String> pieces;
    if (separator.isEmpty()) {
        pieces.pushBack(*this);
        return pieces;
    }
    int32_t start = 0;
    // For "a,,b" and "," the ends are 1 and 2, which gives "a" and "", and the start 3 leaves "b"
    // for the last piece.
    for (int32_t end = find(separator); end != NOT_FOUND; end = find(separator, start)) {
        pieces.pushBack(substring(start, end - start));
        start = end + separator._length;
    }
    if (separator.at(0) != '\0') {
        pieces.pushBack(substring(start));
    }
    return pieces;
}

String String::ensureTrailingSlash() {
    if (at(_length - 1) != '/') {
        append("/");
    }
    return *this;
}

bool String::fileExists() const {
    FILE* const file = fopen(c_str(), "rb");
    if (!file) {
        return false;
    }
    fclose(file);
    return true;
}

bool String::directoryExists() const {
    return isEmpty() || OwnedFolder(opendir(c_str())) != nullptr;
}

bool String::isSymbolicLink() const {
    char target[LINK_BUFFER_SIZE];
    // A target that doesn't fit is cut rather than refused, so the buffer's size doesn't affect
    // the answer.
    return readlink(c_str(), target, sizeof target - 1) >= 0;
}

int64_t String::fileSize() const {
    struct stat status {};
    return stat(c_str(), &status) == 0 ? status.st_size : 0;
}

List<String> String::_list(uint32_t modeBit) {
    // The closing slash is also what joins the path to an entry's name below.
    ensureTrailingSlash();
    replaceAll("//", "/");
    List<String> names;
    if (OwnedFolder const directory{opendir(c_str())}) {
        for (String const& name : entriesOf(directory.get())) {
            struct stat status {};
            // `stat` follows links, so a link whose target is missing is left out.
            if (stat((*this + name).c_str(), &status) == 0 && (status.st_mode & modeBit) != 0) {
                names.pushBack(name);
            }
        }
    }
    return names;
}

List<String> String::listFiles() {
    return _list(S_IFREG);
}

List<String> String::listDirectories() {
    return _list(S_IFDIR);
}

bool String::removeFile() {
    replaceAll("//", "/");
    return remove(c_str()) == 0;
}

bool String::removeDirectory() {
    ensureTrailingSlash();
    replaceAll("//", "/");
    return rmdir(c_str()) == 0;
}

bool String::removeRecursive() {
    replaceAll("\\", "/").replaceAll("//", "/");
    // The copy ends at the first NUL, as the path does for the system, so the loop below strips
    // the slashes that count there. A lone "/" is kept.
    String path(c_str());
    // Behind a closing slash the system follows a link.
    while (path._length > 1 && path.at(path._length - 1) == '/') {
        path = path.substring(0, path._length - 1);
    }
    return !path.isEmpty() && removeTree(AT_FDCWD, path.c_str());
}

bool String::makeDirectories() {
    ensureTrailingSlash();
    replaceAll("\\", "/").replaceAll("//", "/");
    if (*this == "/") {
        return true;
    }
    // For "a/b/" the search starts at 2, before the closing slash, finds 1 and gives "a/". For
    // "a/" it finds nothing and gives the empty path, which counts as existing and ends the
    // recursion.
    String const parent = substring(0, rfind('/', _length - 2) + 1);
    // The recursion runs on a copy because it rewrites its String. Its true doesn't prove that the
    // parent was made, hence the second look.
    if (!parent.directoryExists() && !(String(parent).makeDirectories() && parent.directoryExists())) {
        return false;
    }
    mkdir(c_str(), DIRECTORY_MODE);
    return true;
}

}  // namespace Common
