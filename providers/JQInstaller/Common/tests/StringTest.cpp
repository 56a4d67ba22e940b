#include <sys/stat.h>

#include "Support.h"

namespace Common {
namespace {

using std::filesystem::create_directory_symlink;
using testing::UnorderedElementsAre;

TEST(String, Searches) {
    struct {
        std::string text, needle;
        int32_t start, forward, backward;
    } const cases[] = {
        {"/tmp/x/y", "/", -1, -1, 6},  {"/tmp/x/y", "/", 0, 0, 0},
        {"/tmp/x/y", "/", 5, 6, 4},    {"/tmp/x/y", "/", 99, -1, 6},
        {"abcdef", "", 3, 3, 3},       {"abcdef", "", 6, 6, 5},
        {"abcdef", "", 7, -1, 5},      {"", "", 0, 0, 0},
        {"ab", "abc", 0, -1, -1},      {"abab", "ab", 3, -1, 2},
        {"a\0b\0b"s, "\0b"s, 2, 3, 1}, {"ab", "b\0"s, 0, -1, -1},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text + " from " + std::to_string(c.start));
        EXPECT_EQ(c.forward, bytes(c.text).find(bytes(c.needle), c.start));
        EXPECT_EQ(c.backward, bytes(c.text).rfind(bytes(c.needle), c.start));
    }
    String const text = bytes("a\0ba\0b"s);
    EXPECT_EQ(1, text.find('\0'));
    EXPECT_EQ(4, text.rfind('\0'));
    EXPECT_EQ(5, text.find("b", 3));
    EXPECT_EQ(4, text.find("\0bx", 2, 2));
    EXPECT_EQ(1, text.rfind("\0bx", 2, 3));
}

TEST(String, ReplacesSplitsAndTrims) {
    struct {
        std::string text, search, replacement, replaced;
        Texts pieces;
        std::string trimmed;
    } const cases[] = {
        {"///", "//", "/", "//", {"", "/"}, "///"},
        {"/a/b/", "/", "//", "//a//b//", {"", "a", "b", ""}, "/a/b/"},
        {" \t\r\n", "\t", "", " \r\n", {" ", "\r\n"}, ""},
        {"  x\0y "s, "", "z", "  x\0y "s, {"  x\0y "s}, "x\0y"s},
        {"a\0b,c\0d"s, ",", "\0"s, "a\0b\0c\0d"s, {"a\0b"s, "c"}, "a\0b,c\0d"s},
        {"a\0b\0c"s, "\0"s, "-", "a-b-c", {"a", "b"}, "a\0b\0c"s},
        {"\vx\f", "y", "z", "\vx\f", {"\vx\f"}, "\vx\f"},
        {"", "a", "b", "", {""}, ""},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        String text = bytes(c.text);
        EXPECT_EQ(c.pieces, plain(text.split(bytes(c.search))));
        EXPECT_EQ(c.trimmed, plain(text.trim()));
        EXPECT_EQ(c.replaced, plain(text.replacedAll(bytes(c.search), bytes(c.replacement))));
        EXPECT_EQ(c.text, plain(text));
        text.replaceAll(bytes(c.search), bytes(c.replacement));
        EXPECT_EQ(c.replaced, plain(text));
    }
    EXPECT_EQ("x ", plain(String(" x ").trimLeft()));
    EXPECT_EQ(" x", plain(String(" x ").trimRight()));
}

TEST(String, CopiesShareATextUntilOneChanges) {
    String original("abc");
    String copy = original;
    EXPECT_EQ(static_cast<void const*>(original.c_str()), copy.c_str());
    original += original;
    EXPECT_EQ("abcabc", plain(original));
    EXPECT_EQ("abc", plain(copy));
    copy = original;
    copy.replace(1, 4, copy);
    EXPECT_EQ("aabcabcc", plain(copy));
    original.assign(original.c_str() + 2, 3);
    EXPECT_EQ("cab", plain(original));
    EXPECT_EQ("<cab\0>"s, plain("<" + original + String('\0') + ">"));
}

TEST(String, TreatsNulAndPlacesOutsideTheText) {
    String text = bytes("ab\0cd"s);
    EXPECT_TRUE(text == bytes("ab\0cd"s));
    EXPECT_TRUE(text != bytes("ab\0cd"s));
    EXPECT_FALSE(text == "ab");
    EXPECT_FALSE(String("ab") != text);
    EXPECT_FALSE(text < bytes("ab\0z"s));
    EXPECT_TRUE(text < "ac");

    EXPECT_EQ("b", plain(text.substring(1)));
    EXPECT_EQ("b\0cd"s, plain(text.substring(1, INT32_MAX)));
    EXPECT_EQ("", plain(text.substring(9, 1)));
    EXPECT_EQ('\0', text.at(9));
    EXPECT_EQ('\0', text.at(-1));
    EXPECT_EQ("abX", plain(String("abc").replace(2, 9, "X")));
    EXPECT_EQ("abcX", plain(String("abc").replace(9, 1, "X")));
    EXPECT_EQ("b\0c"s, plain(String("ab\0cd", 1, 3)));
    EXPECT_EQ("b", plain(String("ab\0cd", 1, -1)));

    text = '\0';
    EXPECT_TRUE(text.isEmpty());
    EXPECT_STREQ("", text.c_str());
    EXPECT_EQ("/", plain(text.ensureTrailingSlash()));
    EXPECT_EQ("/", plain(text.ensureTrailingSlash()));
}

TEST(Paths, MakesMissingParents) {
    Folder const folder;
    mode_t const mask = umask(0);
    String path = folder.path("x\\y//z");
    EXPECT_TRUE(path.makeDirectories());
    umask(mask);
    EXPECT_EQ(folder / "x/y/z/", plain(path));
    for (char const* name : {"x", "x/y", "x/y/z"}) {
        EXPECT_EQ(std::filesystem::perms{0755}, std::filesystem::status(folder / name).permissions()) << name;
    }
    folder.write("file", "");
    EXPECT_TRUE(folder.path("file").makeDirectories());
    EXPECT_FALSE(folder.path("file/a/b").makeDirectories());
}

TEST(Paths, ExaminesListsAndRemovesEntries) {
    Folder const folder;
    folder.write("d/file", "12345");
    folder.write("d/sub/inner", "");
    create_directory_symlink("sub", folder / "d/link");

    String directory = folder.path("/d");
    EXPECT_THAT(plain(directory.listFiles()), UnorderedElementsAre("file"));
    EXPECT_EQ(folder / "d/", plain(directory));
    EXPECT_THAT(plain(directory.listDirectories()), UnorderedElementsAre("sub", "link"));
    EXPECT_EQ(0, folder.path("d/file").listFiles().size());
    EXPECT_TRUE(directory.fileExists());
    EXPECT_FALSE(folder.path("none").fileExists());
    EXPECT_FALSE(folder.path("d/file").directoryExists());
    EXPECT_TRUE(folder.path("d/link").isSymbolicLink());
    EXPECT_FALSE(folder.path("d/sub").isSymbolicLink());
    EXPECT_EQ(5, folder.path("d/file").fileSize());
    EXPECT_EQ(0, folder.path("none").fileSize());

    EXPECT_FALSE(folder.path("d/sub").removeDirectory());
    EXPECT_TRUE(folder.path("d/sub/inner").removeFile());
    EXPECT_TRUE(folder.path("d/sub").removeDirectory());
    EXPECT_FALSE(folder.has("d/sub"));
}

TEST(Paths, RemovingATreeLeavesWhatLiesOutside) {
    Folder const folder;
    // Deep enough that a step out of the tree would still be inside the folder.
    folder.write("a/b/outside/kept", "1");
    folder.write("a/b/tree/sub/deep/file", "2");
    folder.write("a/b/tree/..\\/file", "3");
    folder.write("a/b/tree/..\\outside/file", "4");
    create_directory_symlink("../../outside", folder / "a/b/tree/sub/link");
    create_directory_symlink("nowhere", folder / "a/b/tree/dangling");

    EXPECT_TRUE(folder.path("a/b\\tree/").removeRecursive());
    EXPECT_FALSE(folder.has("a/b/tree"));
    EXPECT_FALSE(folder.path("a/b/tree").removeRecursive());
    for (char const* link : {"a/b/link", "a/b/link/", "a/b/link///"}) {
        create_directory_symlink("outside", folder / "a/b/link");
        EXPECT_TRUE(folder.path(link).removeRecursive());
        EXPECT_FALSE(folder.has("a/b/link"));
    }
    EXPECT_EQ("1", folder.read("a/b/outside/kept"));
    EXPECT_TRUE(folder.path("a/b/outside/kept").removeRecursive());
    EXPECT_FALSE(folder.has("a/b/outside/kept"));
}

}  // namespace
}  // namespace Common
