#include <gmock/gmock.h>

#include <functional>
#include <thread>
#include <vector>

#include "CmpiCpp/CmpiArray.h"
#include "CmpiCpp/CmpiObjectPath.h"
#include "CmpiCpp/CmpiStatus.h"
#include "CmpiCpp/ObjectPathParser.h"

using namespace CmpiCpp;

namespace {

CmpiObjectPath diskPath(std::string const& host = "server") {
    auto path = makeCmpiObjectPath(nullptr, "root/cimv2", "TRV_Disk", host);
    path.addKey("SystemName", "server");
    path.addKey("DeviceID", "Disk 1");
    return path;
}

CmpiObjectPath associationPath(CmpiObjectPath const& end) {
    auto path = makeCmpiObjectPath(nullptr, "root/cimv2", "TRV_DiskInBay", "server");
    path.addKey("Antecedent", end);
    return path;
}

TEST(ObjectPath, EqualWhenItNamesTheSameObject) {
    auto reordered = makeCmpiObjectPath(nullptr, "ROOT/cimv2", "trv_disk", "SERVER");
    reordered.addKey("deviceid", "Disk 1");
    reordered.addKey("SystemName", "server");
    auto const changed = [](std::function<void(CmpiObjectPath&)> const& change) {
        auto path = diskPath();
        change(path);
        return path;
    };
    auto number = [](auto value) {
        auto path = makeCmpiObjectPath(nullptr, "root/cimv2", "TRV_Log");
        path.addKey("Number", value);
        return path;
    };
    struct Case {
        char const* what;
        CmpiObjectPath a, b;
        bool equal;
    } const cases[] = {
        {"names without case, keys in any order", diskPath(), reordered, true},
        {"another host", diskPath(), diskPath("other"), false},
        {"no host", diskPath(), diskPath(""), false},
        {"another namespace", diskPath(), changed([](auto& p) { p.setNameSpace("root/interop"); }), false},
        {"another class", diskPath(), changed([](auto& p) { p.setClassName("TRV_Fan"); }), false},
        {"key values with case", diskPath(), changed([](auto& p) { p.addKey("DeviceID", "disk 1"); }), false},
        {"one more key", diskPath(), changed([](auto& p) { p.addKey("Tag", "1"); }), false},
        {"same count, another key", changed([](auto& p) { p.addKey("Tag", "1"); }),
         changed([](auto& p) { p.addKey("Name", "1"); }), false},
        {"references", associationPath(diskPath()), associationPath(reordered), true},
        {"a reference without host", associationPath(diskPath()), associationPath(diskPath("")), true},
        {"a reference to another host", associationPath(diskPath()), associationPath(diskPath("x")), false},
        {"a reference inside a reference without host", associationPath(associationPath(diskPath())),
         associationPath(associationPath(diskPath(""))), true},
        {"integers of two widths", number(uint16_t{7}), number(int64_t{7}), true},
        {"a number and its text", number(7), number("7"), false},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(c.a == c.b, c.equal) << c.what;
        EXPECT_EQ(c.b == c.a, c.equal) << c.what;
    }
}

TEST(ObjectPath, TextIsOneWordThatReadsBack) {
    EXPECT_EQ(diskPath().str(), R"(//server/root/cimv2:TRV_Disk.SystemName="server",DeviceID="Disk%201")");
    EXPECT_EQ(associationPath(diskPath("")).str(),
              "//server/root/cimv2:TRV_DiskInBay.Antecedent="
              R"("/root/cimv2:TRV_Disk.SystemName=%22server%22,DeviceID=%22Disk%25201%22")");
    EXPECT_EQ(makeCmpiObjectPath(nullptr).str(), "");

    auto keys = makeCmpiObjectPath(nullptr, "root/cimv2", "TRV_Log");
    keys.addKey("Text", "a=\"b\",c\\ %41\t\x7f\xc3\xa9");
    keys.addKey("Empty", "");
    keys.addKey("LooksLikeAPath", diskPath().str());
    keys.addKey("Yes", true);
    keys.addKey("Most", UINT64_MAX);
    keys.addKey("Least", INT64_MIN);
    keys.addKey("Nothing", static_cast<char const*>(nullptr));
    keys.addKey("Nowhere", makeCmpiObjectPath(nullptr));
    auto const odd = makeCmpiObjectPath(nullptr, "/a:b", "c.d,e", "[::1]:5989/");
    for (auto const& path : {diskPath(), diskPath(""), keys, odd, associationPath(associationPath(keys)),
                             makeCmpiObjectPath(nullptr, "", "TRV_Disk"), makeCmpiObjectPath(nullptr)}) {
        auto const text = path.str();
        EXPECT_EQ(text.find_first_of(" \t\r\n"), std::string::npos) << text;
        auto const read = parseObjectPath(text);
        EXPECT_TRUE(read == path) << text;
        EXPECT_EQ(read.str(), text);
    }
}

TEST(ObjectPath, RefusesOtherText) {
    for (char const* text :
         {"x", "//", "//server", "/root/cimv2", "root/cimv2:A", "/n:A.", "/n:A.k", "/n:A.k=", "/n:A.k=x",
          "/n:A.k=\"x", "/n:A.k=\"x\"y", "/n:A.k=\"%4\"", "/n:A.k=\"%zz\"", "/n:A.k=1,", "/n:A.k=-",
          "/n:A.k=18446744073709551616", "/n:A.k=\"/x\""}) {
        try {
            parseObjectPath(text);
            ADD_FAILURE() << text;
        } catch (CmpiStatus const& status) {
            EXPECT_EQ(status.getRC(), 4) << text;
        }
    }
}

TEST(ObjectPath, RefusesReferencesThatNestDeeperThanAnyClass) {
    auto path = diskPath();
    auto const wrap = [&path] {
        auto outer = makeCmpiObjectPath(nullptr, "n", "A");
        outer.addKey("k", path);
        path = outer;
    };
    for (int depth = 0; depth < 8; ++depth) {
        wrap();
    }
    EXPECT_TRUE(parseObjectPath(path.str()) == path);
    wrap();
    EXPECT_THROW(parseObjectPath(path.str()), CmpiStatus);
}

TEST(ObjectPath, KeysKeepTheirPlaceWhenReplaced) {
    auto path = diskPath();
    path.addKey("systemname", "other");
    ASSERT_EQ(path.getKeyCount(), 2u);
    EXPECT_EQ(path.getKeyAt(0).second, CmpiData("other"));
    EXPECT_EQ(path.getKey("DEVICEID").as<std::string>(), "Disk 1");
    EXPECT_THROW(path.getKey("Tag"), CmpiStatus);
    EXPECT_THROW(path.getKeyAt(2), CmpiStatus);
}

TEST(ObjectPath, ThreadsChangeTheirCopiesOnly) {
    auto const original = diskPath();
    std::vector<std::thread> threads;
    threads.reserve(4);
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([copy = original, thread]() mutable {
            for (int i = 0; i < 1000; ++i) {
                auto const before = copy;
                copy.addKey("DeviceID", thread * 1000 + i);
                EXPECT_FALSE(copy == before);
            }
        });
    }
    for (auto& thread : threads)
        thread.join();
    EXPECT_TRUE(original == diskPath());
}

}  // namespace
