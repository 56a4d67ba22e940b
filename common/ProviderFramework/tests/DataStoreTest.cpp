#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <nlohmann/json.hpp>
#include <thread>

#include "Machine/Machine.h"
#include "ProviderFramework/util/DataStore.h"

namespace {

class DataStore : public testing::Test {
  protected:
    ~DataStore() override { sim::Machine::unload(); }

    static constexpr char FILE[] = "/etc/cim/TRVTest.txt";
    std::shared_ptr<sim::Machine> const machine = sim::Machine::make(nlohmann::json::object());

    mode_t mode() const {
        struct stat status {};
        EXPECT_EQ(stat(FILE, &status), 0);
        return status.st_mode & 07777;
    }
};

TEST_F(DataStore, KeepsRecordsInPlaceAcrossReopening) {
    machine->writeFile("/etc/cim/other", "");
    auto store = TRV::makeDataStore("TRVTest");
    EXPECT_EQ(mode(), 01600U);
    EXPECT_EQ(machine->readFile(FILE), "");

    EXPECT_EQ(store->storeString("first", "abc"), 0);
    EXPECT_EQ(store->storeUint64("number", UINT64_MAX), 0);
    EXPECT_EQ(store->storeTimeT("time", -7), 0);
    EXPECT_EQ(store->storeBool("flag", true), 0);
    EXPECT_EQ(store->storeString("first", "abcdef"), 0);
    EXPECT_EQ(machine->readFile(FILE),
              "first abcdef\r\nnumber 18446744073709551615\r\ntime -7\r\nflag 1\r\n");
    EXPECT_EQ(mode(), 01600U);

    store = TRV::makeDataStore("TRVTest");
    EXPECT_EQ(store->fetchString("first"), "abcdef");
    EXPECT_EQ(store->fetchUint64("number"), UINT64_MAX);
    EXPECT_EQ(store->fetchTimeT("time"), -7);
    EXPECT_TRUE(store->fetchBool("flag"));
    EXPECT_FALSE(store->exists("First"));

    EXPECT_FALSE(store->remove("number"));
    EXPECT_FALSE(store->remove("number"));
    EXPECT_EQ(machine->readFile(FILE), "first abcdef\r\ntime -7\r\nflag 1\r\n");
    EXPECT_EQ(store->fetchString("number"), "");
    EXPECT_EQ(store->fetchUint64("number"), 0U);
    EXPECT_EQ(store->fetchTimeT("number"), -1);
    EXPECT_FALSE(store->fetchBool("number"));
}

TEST_F(DataStore, ReadsWhateverTheFileHolds) {
    machine->writeFile(
        FILE, "a 01\nb\t2\nlong " + std::string(5000, 'x') + "\na 3\nhuge 99999999999999999999\nbroken");
    auto const store = TRV::makeDataStore("TRVTest");
    EXPECT_TRUE(store->fetchBool("a"));
    EXPECT_FALSE(store->fetchBool("b"));
    EXPECT_EQ(store->fetchUint64("huge"), 0U);
    EXPECT_EQ(store->fetchTimeT("huge"), -1);
    EXPECT_FALSE(store->exists("broken"));

    EXPECT_EQ(store->storeString("new", "value"), 0);
    EXPECT_EQ(store->fetchString("new"), "value");
    EXPECT_EQ(store->fetchString("long").size(), 5000U);
    EXPECT_FALSE(store->remove("a"));
    EXPECT_FALSE(store->exists("a"));
}

TEST_F(DataStore, LosesNothingWhenAChangeFails) {
    machine->writeFile("/etc/cim/other", "");
    auto const store = TRV::makeDataStore("TRVTest");
    ASSERT_EQ(store->storeString("key", "value"), 0);
    ASSERT_EQ(store->storeString("flag", "1"), 0);

    EXPECT_EQ(store->storeString("two words", "value"), 1);
    EXPECT_EQ(store->storeString("key", ""), 1);
    EXPECT_EQ(store->storeString(std::string(1024, 'k'), "value"), 1);

    machine->set("/diskFull", true);
    EXPECT_EQ(store->storeString("key", "other"), 1);
    EXPECT_EQ(store->storeBool("new", true), 1);
    EXPECT_TRUE(store->remove("key"));
    EXPECT_EQ(machine->readFile(FILE), "key value\r\nflag 1\r\n");

    machine->set("/diskFull", false);
    EXPECT_EQ(store->fetchString("key"), "value");
    EXPECT_EQ(store->storeString("key", "other"), 0);
    EXPECT_EQ(store->fetchString("key"), "other");
}

TEST_F(DataStore, StoresOfOneNameTakeTurns) {
    constexpr uint64_t RECORDS = 30;
    machine->writeFile(FILE, "");
    auto const fill = [](std::string const& prefix) {
        auto const store = TRV::makeDataStore("TRVTest");
        for (uint64_t i = 1; i <= RECORDS; ++i) {
            EXPECT_EQ(store->storeUint64(prefix + std::to_string(i), i), 0);
        }
    };
    std::thread other(fill, "a");
    fill("b");
    other.join();
    auto const store = TRV::makeDataStore("TRVTest");
    for (uint64_t i = 1; i <= RECORDS; ++i) {
        EXPECT_EQ(store->fetchUint64("a" + std::to_string(i)), i);
        EXPECT_EQ(store->fetchUint64("b" + std::to_string(i)), i);
    }
}

TEST_F(DataStore, ClearsAwayWhatACrashLeft) {
    struct {
        std::string name;
        bool stays;
    } const cases[] = {
        {"TRVTest.txt.new.2147483647.1", false},
        {"TRVTest.txt.new." + std::to_string(getpid()) + ".1", false},
        {"TRVTest.txt.new." + std::to_string(getppid()) + ".1", true},
        {"TRVTest.txt.new.notes", true},
        {"TRVOther.txt.new.2147483647.1", true},
    };
    for (auto const& test : cases) {
        machine->writeFile("/etc/cim/" + test.name, "half");
    }
    TRV::makeDataStore("TRVTest");
    for (auto const& test : cases) {
        EXPECT_EQ(access(("/etc/cim/" + test.name).c_str(), F_OK) == 0, test.stays) << test.name;
    }
}

TEST_F(DataStore, ThrowsWhenItCannotBeOpened) {
    machine->writeFile("/etc/cim/TRVTest.txt/inside", "");
    EXPECT_THROW(TRV::makeDataStore("TRVTest"), TRV::DataStoreError);
}

}  // namespace
