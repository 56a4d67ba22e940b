// All plug-ins on the sample server, as an administrator meets them.

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "CmpiCpp/ObjectPathParser.h"
#include "Host.h"
#include "KavrelEventBroker/Controls.h"
#include "Logger/LogCapture.h"
#include "OwnProcess.h"
#include "ProviderFramework/testing/PluginCheck.h"
#include "ProviderFramework/util/Names.h"

namespace TRV {
namespace {

using namespace CmpiCpp;
using nlohmann::json;
using testing::Each;
using testing::IsEmpty;

// Twice `ROUND`, so that the executive has called every worker before a test looks at the result.
constexpr uint64_t BOOT = 60;

/// "Fan 3/6036": the class, the event and its trap.
std::string brief(CmpiInstance const& alert) {
    std::string const name = alert.getClassName().str();
    // The second argument is a length, so it takes off the prefix and the suffix together:
    // "TRV_FanIndication" has 17 characters, less 14 leaves the 3 of "Fan". A class name must have
    // both ends, because a shorter one would make the unsigned difference wrap.
    std::string text = name.substr(std::strlen("TRV_"), name.size() - std::strlen("TRV_Indication")) + " " +
                       alert.getProperty("EventID").str();
    // Looks through the properties instead of asking for "TrapID", because not every alert has
    // one: "BaseServer 1" stays without a slash.
    for (uint32_t i = 0; i < alert.getPropertyCount(); ++i) {
        if (auto const [property, value] = alert.getPropertyAt(i); property == "TrapID") {
            text += "/" + value.str();
        }
    }
    return text;
}

TEST(Sample, BootsHealthy) {
    inOwnProcess([] {
        // Made before the host, so that it also catches what is logged while the plug-ins load and
        // boot.
        LogCapture const log;
        Host host;
        host.boot(BOOT);

        auto const executive = host.manager.enumInstances(NAMESPACE, "TRV_ExecutiveStatus").at(0);
        // The executive's running time is counted in ticks, so it equals `BOOT` however short a
        // tick truly is.
        EXPECT_EQ(std::to_string(BOOT), executive.getProperty("ElapsedTimeRunning").str());
        EXPECT_EQ(16u, host.plugins().size());
        EXPECT_EQ(14u, host.workers().size()) << "all but the executive and the event log";
        // A superset, because the executive's list may name more workers than `workers` gives.
        EXPECT_THAT(elements(executive, "WorkerClassName"), testing::IsSupersetOf(host.workers()));
        // Every worker has passed at least once, and the next two checks rule out that it also
        // failed or threw in between.
        EXPECT_THAT(elements(executive, "WorkerPassStatusCount"), Each(testing::Ne("0")));
        EXPECT_THAT(elements(executive, "WorkerFailStatusCount"), Each("0"));
        EXPECT_THAT(elements(executive, "WorkerExceptionCount"), Each("0"));

        auto const server = host.manager.enumInstances(NAMESPACE, CLASS_COMPUTER_SYSTEM).at(0);
        EXPECT_THAT(
            elements(server, "OperationalStatusClassNames"),
            testing::UnorderedElementsAre(
                CLASS_COMPUTER_SYSTEM, "TRV_EthernetCollection", "TRV_FCHBAGroupSystemSpecificCollection",
                "TRV_FanCollection", "TRV_KQStorageSpecificCollection", "TRV_MPCollection",
                "TRV_MemoryCollection", "TRV_PowerCollection", "TRV_ProcessorCollection",
                "TRV_SASStorageSpecificCollection", "TRV_SensorCollection"));
        // The server's own status alone: a collection that isn't OK would follow it after a space.
        EXPECT_EQ("2", host.health());

        Texts alerts;
        for (auto const& indication : host.manager.takeIndications()) {
            alerts.push_back(brief(indication.instance));
        }
        // The boot raises exactly this one alert, and an alert about sound hardware would show up
        // here as an extra element.
        EXPECT_EQ(Texts{"BaseServer 1"}, alerts);
        EXPECT_THAT(log.texts(Logger::Level::Error), IsEmpty());
    });
}

// The host is never booted here, so each call reaches its plug-in without the executive having
// started.
TEST(Sample, AWorkerAnswersOnAnyClassOfItsPlugin) {
    inOwnProcess([] {
        Host host;
        for (char const* const plugin : {"TRVBaseServer", "TRVCPU", "TRVEnclavoLite", "TRVEthernetPort",
                                         "TRVFCHBA", "TRVFan", "TRVJQInstaller", "TRVKavrel", "TRVMPLite",
                                         "TRVMemory", "TRVPCI", "TRVPowerSupply", "TRVSASHBA", "TRVSensor"}) {
            auto const classes = host.classes(plugin);
            // With a single class the loop below would prove nothing about the plug-in's other
            // classes.
            EXPECT_GT(classes.size(), 1u) << plugin;
            for (auto const& entry : classes) {
                auto const path = makeCmpiObjectPath(nullptr, entry.nameSpace, entry.name);
                std::string result;
                // After an exception `result` is still empty, so the next check fails too and
                // names the class.
                EXPECT_NO_THROW(
                    result = host.manager.invokeMethod(path, METHOD_PERFORM_WORK, makeCmpiArgs(nullptr))
                                 .returnValue.str());
                EXPECT_EQ("0", result) << entry.name;
            }
        }
    });
}

void expectSoundLinks(Host& host) {
    for (auto const& plugin : host.plugins()) {
        EXPECT_THAT(PluginCheck(host.manager, plugin).problems(), IsEmpty()) << plugin;
    }
}

/// `PluginCheck` passes over the ends that nobody serves.
void expectAllEndsServed(Host& host) {
    for (auto const& entry : host.classes()) {
        for (auto const& path : host.manager.enumInstanceNames(entry.nameSpace, entry.name)) {
            for (uint32_t i = 0; i < path.getKeyCount(); ++i) {
                // Only keys that are references are followed, which are the ends of an
                // association. Paths with plain keys pass through the loop unchecked.
                if (auto const key = path.getKeyAt(i).second; key.getType() == CMPI_ref) {
                    EXPECT_NO_THROW(host.manager.getInstance(key.as<CmpiObjectPath>()))
                        << key.str() << " of " << entry.name;
                }
            }
        }
    }
}

TEST(Sample, EveryAssociationLeadsToItsEnds) {
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "thousands of requests on one thread: minutes for nothing";
#endif
    inOwnProcess([] {
        // Ticks of 20 ms instead of 2 ms, for one `ROUND` only: the checks that follow need each
        // worker to have run once, and no more ticks come while they read.
        Host host(loadSample(10 * SHORT_TICK));
        host.boot(ROUND);
        expectSoundLinks(host);
        expectAllEndsServed(host);
    });
}

// One step of the story. `TellsItsStory` pairs it by its index with an entry of `sampleChanges`,
// so both lists must have the same length and order, and `after` guards against a shift between
// them.
struct Chapter {
    /// The change's time in the sample.
    int after;
    char const* what;
    Texts alerts;
    /// The server's status, and the collections that aren't OK.
    std::string health;
    /// Whether the alerts name hardware that is no longer there.
    bool gone = false;
};

// What is expected after each change. The health adds up over the chapters: a collection stays in
// the text until a later chapter mends it. The collections stand in the byte order of their class
// names, which puts "MP" before "Memory". The server shows the highest status among them, except
// that a collection at 5 makes it 6, as in the chapter at 400.
std::vector<Chapter> story() {
    std::string const fans = " TRV_FanCollection=3";
    std::string const array = " TRV_KQStorageSpecificCollection=3";
    std::string const memory = " TRV_MemoryCollection=3";
    std::string const sas = " TRV_SASStorageSpecificCollection=3";
    std::string const mp = " TRV_MPCollection=3";
    std::string const port = " TRV_EthernetCollection=6";
    std::string const heat = " TRV_SensorCollection=6";
    std::string const power = " TRV_PowerCollection=3";
    std::string const processor = " TRV_ProcessorCollection=5";
    std::string const diskIsOk = "KavrelDiskDrive 201/3046";
    std::string const volumeIsOk = "KavrelStorageVolume 101/3034";
    // Named twice in its chapter, once for each of the two volumes on the failed disk. Alerts are
    // compared as a list, so the repetition counts.
    std::string const volumeDegrades = "KavrelStorageVolume 103/3034";
    return {
        {60, "a new owner", {}, "2"},
        {70, "a fan of a set fails", {"Fan 3/6036", "Fan 6/6037"}, "3" + fans},
        {80,
         "a disk of two volumes fails, and the spare rebuilds",
         {"KavrelDiskDrive 202/3046", "KavrelDiskDrive 203", volumeDegrades, volumeDegrades},
         "3" + fans + array},
        {100, "a DIMM degrades", {"Memory 3/2005", "Memory 2", "Memory 1/6056"}, "3" + fans + array + memory},
        {110, "the fan is pulled", {"Fan 1/6039"}, "3" + fans + array + memory, true},
        {135, "a SAS disk predicts its failure", {"SAS 204"}, "3" + fans + array + memory + sas},
        {140, "the rebuild is done", {diskIsOk, volumeIsOk, volumeIsOk}, "3" + fans + array + memory + sas},
        {150, "a slow fan is put in", {"Fan 2/6038", "Fan 9"}, "3" + fans + array + memory + sas},
        {190, "it comes up to speed", {"Fan 8"}, "3" + array + memory + sas},
        {200, "the disk works again", {diskIsOk}, "3" + memory + sas},
        {230, "a fan without a set fails", {"Fan 3/6020"}, "6 TRV_FanCollection=6" + memory + sas},
        {255, "the SAS disk is pulled", {"SAS 202"}, "6 TRV_FanCollection=6" + memory, true},
        {270, "the fan is repaired", {"Fan 4/6022"}, "3" + memory},
        {280, "the management processor loses its link", {"MP 3"}, "3" + mp + memory},
        {310, "a port loses its link", {"Ethernet 2/18006"}, "6" + port + mp + memory},
        {310, "a processor gets hot", {"Sensor 1/6041"}, "6" + port + mp + memory + heat},
        {325, "the management processor has its link again", {"MP 2"}, "6" + port + memory + heat},
        {350, "the processor cools", {"Sensor 2/6042"}, "6" + port + memory},
        {365,
         "a supply loses its input",
         {"PowerSupply 9/6050", "PowerSupply 6/6032"},
         "6" + port + memory + power},
        {375, "a new SAS disk is put in", {}, "6" + port + memory + power},
        {390, "the port has its link again", {"Ethernet 3/18005"}, "3" + memory + power},
        {400, "a processor is logged as failing", {}, "6" + memory + power + processor},
        {410, "the supply recovers", {"PowerSupply 4/6048", "PowerSupply 8/6054"}, "6" + memory + processor},
    };
}

// Checks what holds for every alert, whichever plug-in raised it. `gone` leaves out the lookup of
// the element, since pulled hardware has no instance left to fetch.
void expectSoundAlert(Host& host, sim::Indication const& indication, bool gone) {
    auto const& alert = indication.instance;
    SCOPED_TRACE(brief(alert));
    EXPECT_TRUE(indication.subscribed);
    EXPECT_EQ("{192.0.2.7, 2001:db8::7}", alert.getProperty("NetworkAddresses").str());
    std::string const element = alert.getProperty("AlertingManagedElement").str();
    if (!gone) {
        EXPECT_NO_THROW(host.manager.getInstance(parseObjectPath(element))) << element;
    }
}

TEST(Sample, TellsItsStory) {
    inOwnProcess([] {
        Host host;
        host.boot(BOOT);
        // Drops the boot's own alerts, which would otherwise be counted in the first chapter.
        host.manager.takeIndications();

        json const changes = sampleChanges();
        auto const chapters = story();
        // Fatal, because the loop uses one index for both lists. An `ASSERT` leaves only this
        // lambda, but the child's exit code still carries the failure to the parent.
        ASSERT_EQ(chapters.size(), changes.size());
        for (size_t i = 0; i < chapters.size(); ++i) {
            Chapter const& chapter = chapters[i];
            SCOPED_TRACE(chapter.what);
            ASSERT_EQ(chapter.after, changes[i].at("after"));
            // Who read half of the hardware before and half after would tell of it in another order.
            await([&] {
                // `await` repeats this until `whileIdle` returns true, and the chapter's values
                // are set inside the call, all in one `change`.
                return sim::eventbroker::whileIdle([&] { change(*host.machine, changes[i].at("set")); });
            });
            await(sim::eventbroker::lookNow);

            Texts alerts;
            // Each call adds to the same list, so alerts that come in different rounds are
            // compared together and in the order of their arrival.
            auto const round = [&] {
                host.run(ROUND);
                for (auto const& indication : host.manager.takeIndications()) {
                    alerts.push_back(brief(indication.instance));
                    expectSoundAlert(host, indication, chapter.gone);
                }
                // At least as many, not exactly as many, so that a surplus alert ends the waiting
                // and shows in the comparison below. A chapter without alerts is content after its
                // first round. If the wait runs out, the comparison tells which alert is missing.
                return alerts.size() >= chapter.alerts.size();
            };
            // The memory's thread looks in its own time.
            sim::waitFor(round);
            // Nothing comes twice, and what has gone is forgotten.
            round();
            EXPECT_EQ(chapter.alerts, alerts);
            EXPECT_EQ(chapter.health, host.health());
        }
        // Looks once more at the end, because hardware has been pulled, put in and repaired since
        // the boot, and no association may still point to a part that has gone.
        expectAllEndsServed(host);
    });
}

}  // namespace
}  // namespace TRV
