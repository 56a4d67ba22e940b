// The steps of a job, each without a provider.

#include <dlfcn.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/ec.h>
#include <openssl/rsa.h>

#include <nlohmann/json.hpp>
#include <random>
#include <set>

#include "../Files.h"
#include "../job/Download.h"
#include "../job/Flasher.h"
#include "../job/Unpacker.h"
#include "Logger/LogCapture.h"
#include "Packages.h"

std::function<int(int, char**)> TRV::flashing;

extern "C" int test_flash(int argc, char** argv) {
    return TRV::flashing(argc, argv);
}

namespace TRV {
namespace {

namespace fs = std::filesystem;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

constexpr char PACKAGE[] = "/tmp/tdy/TRVJQInstaller/pkg";
constexpr char UNPACK_DIR[] = "/tmp/tdy/TRVJQInstaller/UnpackDir_0";

class StepTest : public testing::Test {
  protected:
    StepTest() { renew(); }

    void renew() {
        machine = sim::Machine::make(nlohmann::json::object());
        sim::trustSampleKey(*machine);
        EXPECT_EQ(0, makeWorkingFolders());
        log.clear();
    }
    bool has(std::string const& path) { return fs::exists(fs::symlink_status(machine->locate(path))); }
    static std::string told(JobThreadResult const& result) {
        return std::to_string(result.code) + " " + result.text;
    }

    LogCapture log;
    Logger logger{"test"};
    std::shared_ptr<sim::Machine> machine;
};

class UnpackerTest : public StepTest {
  protected:
    bool unpack(std::string const& package) {
        machine->writeFile(PACKAGE, package);
        return _unpackPackage(PACKAGE, UNPACK_DIR);
    }
};

TEST_F(UnpackerTest, WritesRegularFilesAndTheirFolders) {
    std::mt19937 random(1);
    std::string image(50001, '\0');
    std::ranges::generate(image, [&] { return static_cast<char>(random()); });
    image += std::string(100000, 'x');
    std::string const name(100, 'n');
    std::string const prefix(155, 'p');

    testing::internal::CaptureStdout();
    EXPECT_TRUE(unpack(gzip(tar({{"lib/image", image},
                                 {"empty/", "", '5'},
                                 {"link", "", '2'},
                                 {"/rooted", "longer than the second"},
                                 {"rooted", std::string(512, 'r'), '\0'},
                                 {"a\\b..", ""},
                                 {"long", "name", 'L'},
                                 {name, "full", '0', prefix}})) +
                       gzip(tar({{"second", "member"}}))));
    EXPECT_THAT(testing::internal::GetCapturedStdout(),
                StartsWith(UNPACK_DIR + std::string("/empty/ is not a normal file, go to next\n")));

    EXPECT_THAT(filesIn(*machine, UNPACK_DIR), ElementsAre("a", "a/b..", "empty", "lib", "lib/image", "long",
                                                           prefix, prefix + "/" + name, "rooted"));
    fs::path const folder = machine->locate(UNPACK_DIR);
    EXPECT_TRUE(image == contentOf(folder / "lib/image"));
    EXPECT_EQ(std::string(512, 'r'), contentOf(folder / "rooted"));
    EXPECT_EQ("full", contentOf(folder / prefix / name));
    EXPECT_EQ(fs::perms{0770}, fs::status(folder / "a/b..").permissions());
    EXPECT_FALSE(has("/tmp/tgzFile"));
}

TEST_F(UnpackerTest, RefusesWhatIsCutOrLeadsOutside) {
    std::string const archive = tar({{"file", std::string(600, 'x')}});
    std::string const member = gzip(archive);
    std::string badChecksum = member;
    badChecksum[member.size() - 6] ^= 1;
    struct {
        char const* what;
        std::string package;
        bool unpacks;
    } const cases[] = {
        {"the most leading bytes", std::string(16382, '#') + member, true},
        {"one more", std::string(16383, '#') + member, false},
        {"magic bytes in the leading ones", "#\x1f\x8b#" + member, false},
        {"the end block alone", gzip(tar({})), true},
        {"an empty file", "", false},
        {"an empty member", gzip(""), false},
        {"a cut member", member.substr(0, member.size() - 1), false},
        {"a bad checksum", badChecksum, false},
        {"cut data", gzip(archive.substr(0, 1000)), false},
        {"a cut end block", gzip(archive.substr(0, archive.size() - 1)), false},
        {"no end block behind a folder", gzip(tar({{"d/", "", '5'}}).substr(0, 512)), false},
        {"dots", gzip(tar({{"../out", "x"}})), false},
        {"dots behind backslashes", gzip(tar({{"a\\..\\..\\out", "x"}})), false},
        {"dots in the prefix", gzip(tar({{"out", "x", '0', ".."}})), false},
        {"dots in a folder", gzip(tar({{"../out/", "", '5'}})), false},
        {"a size of 2^32", gzip(tar({{"file", "", '0', "", "040000000000"}})), false},
        {"8 GiB in base 256", gzip(tar({{"file", "", '0', "", {"\x80\0\0\0\0\0\0\2\0\0\0\0", 12}}})), false},
        {"a size of twelve digits", gzip(tar({{"file", "x", '0', "", "000000000001"}})), true},
        {"a file where a folder is", gzip(tar({{"d/file", "x"}, {"d", "x"}})), false},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        renew();
        EXPECT_EQ(c.unpacks, unpack(c.package));
        EXPECT_FALSE(has("/tmp/tdy/TRVJQInstaller/out"));
        EXPECT_FALSE(has("/tmp/tgzFile"));
    }
}

TEST_F(UnpackerTest, NeverWritesThroughWhatHasTheWorkFilesName) {
    std::string const package = gzip(tar({{"file", "x"}}));
    machine->writeFile("/etc/cim/victim", "precious");
    fs::create_symlink(machine->locate("/etc/cim/victim"), machine->locate("/tmp/tgzFile"));
    EXPECT_TRUE(unpack(package));
    EXPECT_EQ("precious", machine->readFile("/etc/cim/victim"));

    fs::create_directory(machine->locate("/tmp/tgzFile"));
    EXPECT_FALSE(unpack(package));
}

TEST_F(UnpackerTest, FailsOnAFullDisk) {
    machine->set("/diskFull", true);
    EXPECT_FALSE(unpack(gzip(tar({{"file", "x"}}))));

    // The disk fills behind the work file.
    renew();
    fs::create_directory(machine->locate(UNPACK_DIR));
    fs::create_symlink("/dev/full", machine->locate(UNPACK_DIR) / "file");
    EXPECT_FALSE(unpack(gzip(tar({{"file", "x"}}))));
}

class FlasherTest : public StepTest {
  protected:
    std::string flash(std::string const& package, Texts const& options = {},
                      std::string const& name = "pkg") {
        std::string const file = "/tmp/tdy/TRVJQInstaller/" + name;
        machine->writeFile(file, package);
        std::string const result =
            told(_executeFlasher(logger, "http://host/dir/" + name, UNPACK_DIR, options));
        EXPECT_FALSE(has(file));
        EXPECT_THAT(filesIn(*machine, "/var/tdy/lib"), IsEmpty());
        EXPECT_EQ(nullptr, dlopen("libSampleFlashSupport.so", RTLD_LAZY | RTLD_NOLOAD));
        return result;
    }

    void trust(Key const& key) {
        std::unique_ptr<BIO, decltype(&BIO_free)> const file(
            BIO_new_file(machine->locate(TRUSTED_KEY_FILE).c_str(), "w"), BIO_free);
        PEM_write_bio_PUBKEY(file.get(), key.get());
    }
};

TEST_F(FlasherTest, OnlyWhatTheTrustedKeyHasSignedReachesTheUnpacker) {
    std::string const plain = contentOf(sim::sampleUpdates() / "unsigned.pkg");
    std::string const good = contentOf(sim::sampleUpdates() / "sample.pkg");
    auto const changed = [&](size_t offset) {
        std::string package = good;
        package.at(offset) ^= 1;
        return package;
    };
    Key const other(EVP_RSA_gen(2056), EVP_PKEY_free);
    Key const weak(EVP_RSA_gen(2040), EVP_PKEY_free);
    Key const curve(EVP_EC_gen("P-256"), EVP_PKEY_free);
    auto const keyFile = [&] { return machine->locate(TRUSTED_KEY_FILE); };
    constexpr char BAD[] = "Package verification failed: bad signature";
    constexpr char NO_KEY[] = "Package verification failed: no trusted key";
    struct {
        char const* what;
        std::string package;
        char const* text;
        std::function<void()> prepare = [] {};
    } const cases[] = {
        {"unsigned", plain, BAD},
        {"shorter than a signature", good.substr(good.size() - 255), BAD},
        {"leading bytes", changed(3), BAD},
        {"member", changed(plain.size() - 1), BAD},
        {"signature", changed(good.size() - 1), BAD},
        {"a byte more", good + '\0', BAD},
        {"another signer", sign(plain, other), BAD},
        {"another trusted key", good, BAD, [&] { trust(other); }},
        {"no key", good, NO_KEY, [&] { fs::remove(keyFile()); }},
        {"no key in the file", good, NO_KEY, [&] { machine->writeFile(TRUSTED_KEY_FILE, "text"); }},
        {"a short key", sign(plain, weak), NO_KEY, [&] { trust(weak); }},
        {"not RSA", sign(plain, curve), NO_KEY, [&] { trust(curve); }},
        {"a user's key", good, NO_KEY,
         [&] {
             machine->set("/owners", {{TRUSTED_KEY_FILE, 1000}});
         }},
        {"the group may write", good, NO_KEY, [&] { fs::permissions(keyFile(), fs::perms{0664}); }},
        {"all may write", good, NO_KEY, [&] { fs::permissions(keyFile(), fs::perms{0646}); }},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        renew();
        c.prepare();
        EXPECT_EQ(std::string("7 ") + c.text, flash(c.package));
        EXPECT_THAT(log.texts(Logger::Level::Error), ElementsAre(c.text));
        EXPECT_FALSE(has(UNPACK_DIR));
    }
    renew();
    trust(other);
    EXPECT_EQ("0 OK", flash(sign(plain, other)));
}

TEST_F(FlasherTest, CallsTheLibraryWhileItsOwnAreInPlace) {
    Texts const options = {"-f", "-s", "-r", "-e", "-u", "file", "-g", "-m"};
    std::string const name(103, 'n');
    Texts arguments;
    flashing = [&](int argc, char** argv) {
        arguments.assign(argv, argv + argc);
        EXPECT_EQ(nullptr, argv[argc]);
        EXPECT_THAT(filesIn(*machine, "/var/tdy/lib"),
                    ElementsAre("libSampleFlashSupport.so", "libTestFlashRelay.so"));
        return 0;
    };
    EXPECT_EQ("0 OK", flash(testPackage("lib/flash.so"), options, name));
    EXPECT_THAT(arguments, ElementsAre("/tmp/tdy/TRVJQInstaller/" + name, "-y", UNPACK_DIR, "-f", "-s", "-r",
                                       "-e", "-u", "file", "-g", "-m"));
    arguments.clear();
    EXPECT_EQ("7 Package file name too long", flash(testPackage(), {}, name + "n"));
    EXPECT_THAT(arguments, IsEmpty());
}

TEST_F(FlasherTest, TellsTheLibrarysResult) {
    std::pair<std::function<int()>, char const*> const cases[] = {
        {[] { return -1; }, "0 OK"},
        {[] { return 3; }, "3 Flasher returned error code: 3"},
        {[] { return 12; }, "7 Flasher returned error code: 7"},
        {[]() -> int { throw std::runtime_error("no"); }, "7 Flasher returned error code: 7"},
        {[]() -> int { throw 1; }, "7 Flasher returned error code: 7"},
    };
    std::string const package = testPackage();
    for (auto const& c : cases) {
        flashing = [&](int, char**) { return c.first(); };
        EXPECT_EQ(c.second, flash(package));
    }
}

TEST_F(FlasherTest, TellsWhyAPackageDoesNotRun) {
    std::pair<std::string, char const*> const cases[] = {
        {"no member", "7 Failed to unpack"},
        {gzip(tar({{"other/flash.so", "x"}})), "7 Failed to find flash.so in Updex"},
        {gzip(tar({{"flash.so", "x"}, {"libx.so.1", "x"}})), "7 Failed to load Updex: "},
        {gzip(tar({{"flash.so", contentOf(TEST_FLASH)}})), "7 Failed to load Updex: libTestFlashRelay.so"},
        {gzip(tar({{"flash.so", contentOf(SAMPLE_FLASH_SUPPORT)}})), "7 Failed to find flasher in Updex: "},
    };
    std::string result;
    for (auto const& [package, text] : cases) {
        renew();
        EXPECT_THAT(result = flash(sign(package)), StartsWith(text));
    }
    EXPECT_EQ(2 + 127u, result.size());
}

TEST_F(FlasherTest, RemovesALibraryWhoseCopyBrokeOff) {
    fs::create_symlink("/dev/full", machine->locate("/var/tdy/lib/libSampleFlashSupport.so"));
    EXPECT_THAT(flash(testPackage()), StartsWith("7 Failed to load Updex: "));
    EXPECT_THAT(log.texts(Logger::Level::Error),
                Contains("failed to write file /var/tdy/lib/libSampleFlashSupport.so"));
}

class DownloadTest : public StepTest {
  protected:
    std::string download(std::string const& name) {
        return told(_doDownload(logger, "http://" + server.address() + "/" + name, [] { return false; }));
    }

    sim::UpdateServer server;
    sim::UpdateServer mirror;
};

TEST_F(DownloadTest, FollowsARedirectIntoTheFileOfTheFirstName) {
    server.serve("moved", "content");
    server.redirect("dir/pkg", "/moved");
    EXPECT_EQ("0 OK", download("dir/pkg"));
    EXPECT_EQ("content", machine->readFile(PACKAGE));
    EXPECT_EQ(fs::perms{0700}, fs::status(machine->locate(PACKAGE)).permissions());
    EXPECT_THAT(server.requests().at(0),
                HasSubstr("Mozilla/4.0 (compatible; MSIE 6.0; Windows NT 5.1; SV1)"));
}

TEST_F(DownloadTest, ARedirectReadsNoLocalFileEndsAndTakesNoPasswordAlong) {
    for (std::string const& location :
         {"file://" + (sim::sampleUpdates() / "sample.pkg").string(), std::string("/pkg")}) {
        server.redirect("pkg", location);
        EXPECT_THAT(download("pkg"), testing::MatchesRegex(R"(500 Failed to download file\. .+\(302\))"));
        EXPECT_FALSE(has(PACKAGE));
    }

    server.redirect("pkg", "http://" + mirror.address() + "/sample.pkg");
    EXPECT_EQ("0 OK", told(_doDownload(logger, "http://admin:s3cret@" + server.address() + "/pkg",
                                       [] { return false; })));
    EXPECT_THAT(server.requests().back(), HasSubstr("Authorization"));
    EXPECT_THAT(mirror.requests(), ElementsAre(testing::Not(HasSubstr("Authorization"))));
}

TEST_F(DownloadTest, NobodyElseCanOpenTheFileWhileItGrows) {
    std::set<fs::perms> seen;
    EXPECT_EQ(
        "0 OK", told(_doDownload(logger, "http://" + server.address() + "/sample.pkg", [&] {
            seen.insert(fs::status(machine->locate("/tmp/tdy/TRVJQInstaller/sample.pkg")).permissions());
            return false;
        })));
    EXPECT_THAT(seen, ElementsAre(fs::perms{0600}));
}

TEST_F(DownloadTest, LeavesNoFileWhenItFails) {
    EXPECT_THAT(download("pkg"), testing::MatchesRegex(R"(500 Failed to download file\. .+\(404\))"));

    server.serve("pkg", "x");
    machine->set("/diskFull", true);
    EXPECT_THAT(download("pkg"), StartsWith("500 Failed to download file. "));
    EXPECT_THAT(filesIn(*machine, "/tmp/tdy/TRVJQInstaller"), IsEmpty());
}

TEST(PackageFile, IsNamedWithoutCredentials) {
    std::pair<char const*, std::string> const cases[] = {
        {"http://user:p@ss@host:80", "host:80"}, {"http://user@host", "host"},
        {"http://user:pa/ss@host/pkg", "pkg"},   {"http://user:pa/ss@host", "@host"},
        {"http://user:p@a//ss@host", "@host"},   {"http://domain/user:pass@host", "@host"},
        {"http://host//pkg@2", "pkg@2"},
    };
    for (auto const& [uri, name] : cases) {
        EXPECT_EQ("/tmp/tdy/TRVJQInstaller/" + name, packageFileOf(uri));
    }
    EXPECT_EQ(std::nullopt, packageFileOf("pkg"));
}

}  // namespace
}  // namespace TRV
