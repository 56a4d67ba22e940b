#include <dirent.h>
#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <condition_variable>
#include <fstream>
#include <future>
#include <nlohmann/json.hpp>
#include <thread>

#include "Machine/Host.h"
#include "Machine/Machine.h"
#include "Machine/Record.h"

using namespace std::chrono_literals;
using nlohmann::json;
using sim::Machine;
using testing::ElementsAre;
using testing::IsEmpty;
namespace fs = std::filesystem;

namespace {

std::string readAll(std::string const& path) {
    std::ifstream stream(path);
    return {std::istreambuf_iterator<char>(stream), {}};
}

/// The names in a folder, device nodes with a "!".
std::vector<std::string> list(char const* path) {
    dirent** entries = nullptr;
    int const count = scandir(path, &entries, nullptr, alphasort);
    std::vector<std::string> names;
    for (int i = 0; i < count; i++) {
        std::unique_ptr<dirent, decltype(&free)> const entry(entries[i], &free);
        if (entry->d_name[0] != '.') {
            names.push_back(entry->d_name + std::string(entry->d_type == DT_CHR ? "!" : ""));
        }
    }
    free(entries);
    return names;
}

class MachineTest : public testing::Test {
  protected:
    ~MachineTest() override { Machine::unload(); }
};

/// Adds one to an int on request 7, and reads as the alphabet.
class Adder : public sim::Device {
  public:
    int ioctl(unsigned long request, void* argument) override {
        if (request != 7) {
            return -EINVAL;
        }
        ++*static_cast<int*>(argument);
        return 0;
    }
    bool isStream() const override { return true; }
    ssize_t read(void* buffer, size_t size, int64_t offset) override {
        for (size_t i = 0; i < size; i++) {
            static_cast<char*>(buffer)[i] = static_cast<char>('a' + (offset + i) % 26);
        }
        return static_cast<ssize_t>(size);
    }
};

TEST_F(MachineTest, AnswersForDeviceNodes) {
    Machine::registerDriver("adder", [](Machine&, std::string const&) { return std::make_shared<Adder>(); });
    auto const machine = Machine::make(
        R"({"devices": {"/dev/adder0": {"driver": "adder"}, "/dev/odd": {"driver": "none"}, "/dev/table": {}}})"_json);
    machine->writeFile("/dev/table", "content");

    int const device = open("/dev/adder0", O_RDWR);
    ASSERT_GE(device, 0);
    int value = 1;
    EXPECT_EQ(ioctl(device, 7, &value), 0);
    EXPECT_EQ(value, 2);
    EXPECT_EQ(ioctl(device, 8, &value), -1);
    EXPECT_EQ(errno, EINVAL);
    char text[4] = {};
    EXPECT_EQ(read(device, text, 3), 3);
    EXPECT_EQ(read(device, text, 3), 3);
    EXPECT_STREQ(text, "def");
    EXPECT_EQ(lseek(device, 1, SEEK_SET), 1);
    EXPECT_EQ(read(device, text, 3), 3);
    EXPECT_STREQ(text, "bcd");
    struct stat status;
    ASSERT_EQ(fstat(device, &status), 0);
    EXPECT_TRUE(S_ISCHR(status.st_mode));
    EXPECT_EQ(close(device), 0);

    EXPECT_EQ(readAll("/dev/table"), "content");
    EXPECT_EQ(open("/dev/odd", O_RDWR), -1);
    EXPECT_EQ(errno, ENXIO);
    EXPECT_THAT(list("/dev"), ElementsAre("adder0!", "odd!", "table!"));

    machine->setDevice("/dev/odd", nullptr);
    machine->remove("/devices/~1dev~1table");
    machine->setDevice("/dev/new/late", std::make_shared<Adder>());
    EXPECT_THAT(list("/dev"), ElementsAre("adder0!", "new"));
    EXPECT_TRUE(fs::is_character_file("/dev/new/late"));
    EXPECT_NE(lstat("/dev/odd", &status), 0);
}

TEST_F(MachineTest, ShowsNothingOfTheRealMachine) {
    char const* const hidden[] = {"/proc/cpuinfo", "/dev/pts", "/dev/../proc//cpuinfo", "/proc/./cpuinfo/"};
    EXPECT_EQ(access(hidden[0], F_OK), 0);
    Machine::make({});
    for (char const* const path : hidden) {
        struct stat status;
        EXPECT_NE(stat(path, &status), 0) << path;
        EXPECT_NE(access(path, F_OK), 0) << path;
        EXPECT_EQ(open(path, O_RDONLY), -1) << path;
        EXPECT_EQ(fopen(path, "r"), nullptr) << path;
        EXPECT_EQ(opendir(path), nullptr) << path;
        EXPECT_FALSE(fs::exists(path)) << path;
    }
    EXPECT_THAT(list("/dev"), IsEmpty());
    EXPECT_THAT(list("/proc"), IsEmpty());
    EXPECT_TRUE(fs::exists("/proc/self/maps"));
    EXPECT_EQ(readAll("/dev/null"), "");
    Machine::unload();
    EXPECT_EQ(access(hidden[0], F_OK), 0);
}

TEST_F(MachineTest, KeepsFilesInItsWorkingCopy) {
    auto const machine = Machine::make({{"owners", {{"/tmp/TRV.test", 1000}}}});
    machine->writeFile("/tmp/TRV.test", "");
    std::ofstream("/etc/cim/a.txt") << "one\n";
    EXPECT_EQ(machine->readFile("/etc/cim/a.txt"), "one\n");
    EXPECT_NE(machine->locate("/etc/cim/a.txt"), "/etc/cim/a.txt");

    FILE* file = fopen("/etc/cim/a.txt", "r+");
    ASSERT_TRUE(file);
    char line[16];
    EXPECT_STREQ(fgets(line, sizeof line, file), "one\n");
    EXPECT_EQ(fseek(file, 0, SEEK_END), 0);
    EXPECT_GT(fprintf(file, "two\n"), 0);
    rewind(file);
    EXPECT_STREQ(fgets(line, sizeof line, file), "one\n");
    EXPECT_EQ(fchmod(fileno(file), 01600), 0);
    EXPECT_EQ(freopen("/etc/cim/b.txt", "w", file), file);
    EXPECT_GE(fputs("b", file), 0);
    EXPECT_EQ(fclose(file), 0);
    EXPECT_EQ(machine->readFile("/etc/cim/a.txt"), "one\ntwo\n");
    EXPECT_EQ(machine->readFile("/etc/cim/b.txt"), "b");

    struct stat status;
    ASSERT_EQ(stat("/etc/cim/a.txt", &status), 0);
    EXPECT_EQ(status.st_mode, S_IFREG | 01600U);
    EXPECT_EQ(status.st_size, 8);
    EXPECT_EQ(status.st_uid, 0U);
    ASSERT_EQ(lstat("/tmp/TRV.test", &status), 0);
    EXPECT_EQ(status.st_uid, 1000U);

    EXPECT_EQ(chmod("/etc/cim/a.txt", 0600), 0);
    EXPECT_EQ(rename("/etc/cim/a.txt", "/etc/cim/b.txt"), 0);
    EXPECT_EQ(remove("/tmp/TRV.test"), 0);
    EXPECT_THAT(list("/etc/cim"), ElementsAre("b.txt"));
    char pattern[] = "/etc/cim/c-XXXXXX";
    int const temporary = mkstemp(pattern);
    EXPECT_EQ(write(temporary, "c", 1), 1);
    close(temporary);
    EXPECT_EQ(machine->readFile(pattern), "c");

    EXPECT_TRUE(fs::create_directories("/var/tdy/lib/x"));
    fs::copy_file("/etc/cim/b.txt", "/var/tdy/lib/x/b");
    fs::create_symlink("/var/tdy/lib/x/b", "/var/tdy/link");
    EXPECT_EQ(readAll("/var/tdy/link"), "one\ntwo\n");
    EXPECT_EQ(fs::read_symlink("/var/tdy/link"), "/var/tdy/lib/x/b");
    EXPECT_EQ(fs::canonical("/var/tdy/link"), "/var/tdy/lib/x/b");
    EXPECT_EQ(fs::remove_all("/var/tdy"), 5U);

    fs::path const copy = machine->locate("/etc/cim");
    EXPECT_TRUE(fs::exists(copy));
    EXPECT_THROW(machine->writeFile("/etc/passwd", ""), std::invalid_argument);
}

TEST_F(MachineTest, RemovesWorkingCopiesThatNobodyUses) {
    auto const orphan = fs::temp_directory_path() / "simulated-machine-orphan";
    fs::create_directories(orphan / "etc");
    auto const first = Machine::make({});
    EXPECT_FALSE(fs::exists(orphan));
    auto const second = Machine::make({});
    EXPECT_TRUE(fs::exists(first->locate("/etc/cim")));
}

TEST_F(MachineTest, FailsWritesOnAFullDisk) {
    auto const machine = Machine::make({});
    FILE* const open = fopen("/etc/cim/open.txt", "w+");
    EXPECT_GE(fputs("kept\n", open), 0);
    EXPECT_EQ(fflush(open), 0);
    machine->set("/diskFull", true);
    EXPECT_GE(fputs("lost\n", open), 0);
    EXPECT_EQ(fflush(open), EOF);
    EXPECT_EQ(errno, ENOSPC);
    rewind(open);
    char line[8];
    EXPECT_STREQ(fgets(line, sizeof line, open), "kept\n");
    fclose(open);

    FILE* const late = fopen("/etc/cim/late.txt", "w");
    EXPECT_GE(fputs("lost\n", late), 0);
    EXPECT_EQ(fclose(late), EOF);
    EXPECT_EQ(errno, ENOSPC);
    std::ofstream stream("/etc/cim/stream.txt");
    stream << "lost" << std::flush;
    EXPECT_FALSE(stream);
    EXPECT_EQ(machine->readFile("/etc/cim/late.txt"), "");

    machine->remove("/diskFull");
    std::ofstream("/etc/cim/late.txt") << "kept";
    EXPECT_EQ(machine->readFile("/etc/cim/late.txt"), "kept");
}

TEST_F(MachineTest, LoadsAFolder) {
    auto const machine = Machine::load(SUITE_MACHINES "/sample");
    EXPECT_EQ(machine->get("/machine"), "x86_64");
    char const* const table = "/vmfs/devices/char/mem/smbios";
    EXPECT_TRUE(fs::is_character_file(table));
    EXPECT_THAT(readAll(table), testing::StartsWith("_SM_"));
    std::ofstream(table) << "changed";
    EXPECT_THAT(readAll(SUITE_MACHINES "/sample/files" + std::string(table)), testing::StartsWith("_SM_"));
    EXPECT_THROW(Machine::load(SUITE_MACHINES), std::runtime_error);
    EXPECT_EQ(Machine::current(), machine);
}

TEST_F(MachineTest, MergesTheFilesOfAFolder) {
    auto const disk = Machine::make({});
    disk->writeFile("/etc/cim/a.json",
                    R"({"bmc": {"kind": 17}, "changes": [{"after": 9, "set": {"/n": 2}}]})");
    disk->writeFile("/etc/cim/b.json",
                    R"({"bmc": {"log": [1]}, "changes": [{"after": 0, "set": {"/n": 1}}]})");
    fs::path const folder = disk->locate("/etc/cim");
    auto const machine = Machine::load(folder, 1h, Machine::Changes::Made);
    EXPECT_EQ(machine->get("/bmc"), R"({"kind": 17, "log": [1]})"_json);
    EXPECT_EQ(machine->get("/n"), 1);
    EXPECT_EQ(machine->get("/changes/1/after"), 9);
    EXPECT_EQ(Machine::load(folder)->get("/n"), nullptr);

    disk->writeFile("/etc/cim/c.json", R"({"bmc": {"log": [2]}})");
    EXPECT_THAT([&] { Machine::load(folder); }, testing::ThrowsMessage<std::runtime_error>(
                                                    testing::MatchesRegex("/bmc/log .*b.json.*c.json")));
}

TEST_F(MachineTest, TellsItsNames) {
    auto const machine = Machine::make({{"hostName", "server1"}, {"machine", "ia64"}});
    char name[255];
    utsname system;
    EXPECT_EQ(gethostname(name, sizeof name), 0);
    EXPECT_STREQ(name, "server1");
    EXPECT_NE(gethostname(name, 7), 0);
    EXPECT_EQ(uname(&system), 0);
    EXPECT_STREQ(system.nodename, "server1");
    EXPECT_STREQ(system.machine, "ia64");
    machine->set("/hostName", nullptr);
    EXPECT_NE(gethostname(name, sizeof name), 0);
    machine->set("/hostName", "server2");
    machine->set("/machine", nullptr);
    EXPECT_EQ(gethostname(name, sizeof name), 0);
    EXPECT_NE(uname(&system), 0);
}

TEST_F(MachineTest, ChangesItsDescriptionWithTimeAndOnDemand) {
    auto const machine = Machine::make(R"({
        "fans": [{"status": 2}, {"status": 2}],
        "changes": [{"after": 100000, "set": {"/fans/1/status": 4, "/devices/~1dev~1late": {}}},
                    {"after": 20, "set": {"/fans/1/status": 3}}]})"_json,
                                       1h);
    uint64_t const generation = machine->generation();
    EXPECT_EQ(machine->get("/fans/1/status"), 2);
    // Each pace reaches the next change soon, and the one after it not even on a slow computer.
    sim::host::setPace(5ms);
    sleep(25);
    EXPECT_EQ(machine->get("/fans/1/status"), 3);
    EXPECT_GT(machine->generation(), generation);
    EXPECT_THAT(list("/dev"), IsEmpty());
    sim::host::setPace(2us);
    EXPECT_TRUE(sim::waitFor([] { return fs::exists("/dev/late"); }));
    EXPECT_THAT(list("/dev"), ElementsAre("late!"));
    EXPECT_EQ(machine->get("/fans/1/status"), 4);
    machine->set("/fans/1/status", 5);
    machine->remove("/fans/0");
    EXPECT_EQ(machine->get("/fans"), R"([{"status": 5}])"_json);
    EXPECT_TRUE(machine->get("/psus/0/x").is_null());
    EXPECT_ANY_THROW(Machine::make(R"({"fans": [], "changes": [{"after": 9, "set": {"/fans/x": 1}}]})"_json));
}

std::chrono::nanoseconds trueTime() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC_RAW, &now);
    return std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec);
}

TEST_F(MachineTest, RunsAllClocksAndSleepsFastWithAShortTick) {
    auto const machine = Machine::make({}, 1ms);
    std::mutex mutex;
    std::condition_variable condition;
    std::promise<void> never;
    pthread_cond_t plain = PTHREAD_COND_INITIALIZER;
    pthread_mutex_t plainMutex = PTHREAD_MUTEX_INITIALIZER;
    std::pair<char const*, std::function<void()>> const sleeps[] = {
        {"sleep", [] { sleep(60); }},
        {"usleep", [] { usleep(60'000'000); }},
        {"sleep_for", [] { std::this_thread::sleep_for(1min); }},
        {"sleep_until", [] { std::this_thread::sleep_until(std::chrono::system_clock::now() + 1min); }},
        {"wait_for",
         [&] {
             std::unique_lock lock(mutex);
             EXPECT_FALSE(condition.wait_for(lock, 1min, [] { return false; }));
         }},
        {"future", [&] { EXPECT_EQ(never.get_future().wait_for(1min), std::future_status::timeout); }},
        {"timedwait",
         [&] {
             timespec const deadline{time(nullptr) + 61, 0};
             pthread_mutex_lock(&plainMutex);
             EXPECT_EQ(pthread_cond_timedwait(&plain, &plainMutex, &deadline), ETIMEDOUT);
             pthread_mutex_unlock(&plainMutex);
         }},
    };
    for (auto const& [name, sleep] : sleeps) {
        auto const begin = trueTime();
        auto const steady = std::chrono::steady_clock::now();
        auto const ticks = machine->ticks();
        time_t const wall = time(nullptr);
        sleep();
        EXPECT_GE(std::chrono::steady_clock::now() - steady, 1min) << name;
        EXPECT_GE(machine->ticks() - ticks, 59U) << name;
        EXPECT_GE(time(nullptr) - wall, 59) << name;
        EXPECT_GE(trueTime() - begin, 59ms) << name;
        EXPECT_LT(trueTime() - begin, 10s) << name;
    }
    auto const before = std::chrono::steady_clock::now();
    Machine::unload();
    EXPECT_GE(std::chrono::steady_clock::now(), before);
    EXPECT_LT(std::chrono::steady_clock::now() - before, 5min);
}

TEST_F(MachineTest, ServesThreadsWhileItChanges) {
    auto machine = Machine::make(R"({"changes": [{"after": 5, "set": {"/n": 1}}]})"_json, 1ms);
    machine->setDevice("/dev/adder0", std::make_shared<sim::Device>());
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; i++) {
        threads.emplace_back([machine, i] {
            std::string const path = "/etc/cim/" + std::to_string(i);
            for (int n = 0; n < 100; n++) {
                std::ofstream(path) << n;
                EXPECT_EQ(readAll(path), std::to_string(n));
                int const device = open("/dev/adder0", O_RDWR);
                EXPECT_EQ(ioctl(device, 1, nullptr), -1);
                close(device);
                machine->set("/n" + std::to_string(i), n);
                usleep(1000);
            }
        });
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_EQ(machine->get("/n2"), 99);
    fs::path const copy = machine->locate("");
    machine.reset();
    Machine::unload();
    EXPECT_FALSE(fs::exists(copy));
}

TEST_F(MachineTest, RecordListStartsAnewAndLeavesTheLastRecordAtItsEnd) {
    auto const machine = Machine::make({{"leds", {{{"type", 4}}, {{"type", 1}}}}});
    sim::RecordList leds("/leds");
    sim::Record led;
    for (int round = 0; round < 2; round++) {
        int type = 0;
        EXPECT_EQ(0, leds.first(led));
        EXPECT_EQ(0, led.get("type", type));
        EXPECT_EQ(4, type);
        EXPECT_EQ(0, leds.next(led));
        EXPECT_EQ(2, leds.next(led));
        EXPECT_EQ(0, led.get("type", type));
        EXPECT_EQ(1, type);
    }
    machine->remove("/leds");
    EXPECT_EQ(2, leds.first(led));
}

}  // namespace
