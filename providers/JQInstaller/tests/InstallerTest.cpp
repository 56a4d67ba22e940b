// The installer as a client meets it.

#include <dlfcn.h>
#include <gmock/gmock.h>

#include <future>
#include <nlohmann/json.hpp>

#include "../CallerCheck.h"
#include "Machine/Host.h"
#include "ObjectManager/Context.h"
#include "Packages.h"
#include "ProviderFramework/testing/PluginTest.h"
#include "ProviderFramework/util/Arrays.h"

namespace TRV {
namespace {

namespace fs = std::filesystem;
using namespace CmpiCpp;
using namespace std::chrono_literals;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

constexpr char SERVICE[] = "TRV_JQInstallationService";
constexpr char JOB[] = "TRV_JQInstallerConcreteJob";
constexpr char PERMISSION[] = "/cim/VMware_UserAuthorizationService/0/CheckPermissions()";
constexpr char const* MARKERS[] = {"/tmp/threadAttached", "/tmp/downloadDone", "/tmp/executionDone",
                                   "/tmp/cancelRequested"};

/// Holds a flash library in the middle of its work.
class Gate {
  public:
    ~Gate() { open(); }
    int pass() {
        _reached = true;
        EXPECT_TRUE(sim::waitFor([this] { return _open.load(); }));
        return 0;
    }
    bool isReached() const {
        return sim::waitFor([this] { return _reached.load(); });
    }
    void open() { _open = true; }

  private:
    std::atomic<bool> _reached = false;
    std::atomic<bool> _open = false;
};

class InstallerTest : public PluginTest {
  protected:
    using Options = std::vector<std::pair<uint16_t, char const*>>;

    InstallerTest() {
        sim::trustSampleKey(*machine);
        server.serve("test.pkg", testPackage());
    }
    ~InstallerTest() override {
        gate.open();
        stop();
    }

    /// The method's result, or the failure; its output is in `out`.
    std::string invoke(CmpiObjectPath const& path, std::string const& method,
                       Arguments const& arguments = {}) {
        auto in = makeCmpiArgs(nullptr);
        for (auto const& [name, value] : arguments) {
            in.addArg(name, value);
        }
        try {
            auto const answer = manager.invokeMethod(path, method, in);
            out = answer.out;
            return answer.returnValue.str();
        } catch (CmpiStatus const& status) {
            return "failure " + std::to_string(status.getRC()) + " " + status.getMsg();
        }
    }

    std::string uri(std::string const& name) { return "http://" + server.address() + "/" + name; }
    static Arguments request(std::string const& uri, Options const& options = {{4, ""}}) {
        auto codes = makeCmpiArray(nullptr, options.size(), CMPI_uint16);
        auto values = makeCmpiArray(nullptr, options.size(), CMPI_string);
        for (uint32_t i = 0; i < options.size(); ++i) {
            codes.setElementAt(i, options[i].first);
            values.setElementAt(i, options[i].second);
        }
        return {{"URI", uri}, {"InstallOptions", codes}, {"InstallOptionValues", values}, {"Target", "none"}};
    }
    std::string install(Arguments const& arguments) {
        return invoke(only(SERVICE).getPath(), "InstallFromURI", arguments);
    }
    CmpiObjectPath start(std::string const& name, Options const& options = {{4, ""}}) {
        EXPECT_EQ("4096", install(request(uri(name), options)));
        return out.getArg("Job").as<CmpiObjectPath>();
    }
    /// Returns when the download is connected, and waits for data.
    CmpiObjectPath startStalled(std::string const& name, Options const& options = {{4, ""}}) {
        server.stall(true);
        size_t const before = server.requests().size();
        auto job = start(name, options);
        EXPECT_TRUE(sim::waitFor([&] { return server.requests().size() > before; }));
        return job;
    }

    std::string show(CmpiObjectPath const& path, Texts const& properties) {
        auto const instance = manager.getInstance(path);
        std::string shown;
        for (auto const& property : properties) {
            shown += (shown.empty() ? "" : "|") + text(instance, property);
        }
        return shown;
    }
    std::string status(CmpiObjectPath const& job) {
        return show(job, {"PercentComplete", "Status", "OperationalStatus", "StatusDescriptions"});
    }
    /// Polls until the job has ended.
    std::string finish(CmpiObjectPath const& job) {
        EXPECT_TRUE(sim::waitFor([&] {
            poll();
            return show(job, {"JobState"}) != "4";
        }));
        return show(job, {"JobState", "ErrorCode", "ErrorDescription"});
    }
    Texts lines(CmpiObjectPath const& job, std::string const& argument = "DetailedStatus") {
        EXPECT_EQ("0", invoke(job, "Get" + argument));
        auto const array = out.getArg(argument).as<CmpiArray>();
        Texts pieces;
        for (uint32_t i = 0; i < array.getSize(); ++i) {
            pieces.push_back(array.getElementAt(i).as<std::string>());
        }
        return pieces;
    }
    std::string requestState(CmpiObjectPath const& job, uint16_t state) {
        return invoke(job, "RequestStateChange", {{"RequestedState", state}});
    }

    bool has(std::string const& path) { return fs::exists(machine->locate(path)); }
    Texts workFiles() { return filesIn(*machine, "/tmp/tdy/TRVJQInstaller"); }
    Texts markers() {
        Texts found;
        std::copy_if(std::begin(MARKERS), std::end(MARKERS), std::back_inserter(found),
                     [&](char const* marker) { return has(marker); });
        return found;
    }

    sim::UpdateServer server;
    Gate gate;
    CmpiArgs out = makeCmpiArgs(nullptr);
};

TEST_F(InstallerTest, PublishesTheServiceAndSendsHeartbeats) {
    auto const service = only(SERVICE).getPath();
    EXPECT_EQ("rack1-server7|Orvane Updex Installer|5|12|OK|5|{2}|{Service is operating properly}",
              show(service, {"SystemName", "Caption", "EnabledState", "RequestedState", "Status",
                             "HealthState", "OperationalStatus", "StatusDescriptions"}));
    auto const capabilities =
        manager.associatorNames(service, {"TRV_JQInstallerElementCapabilities", "", "", ""});
    EXPECT_EQ("QZT:1|{2, 3, 4, 7, 6, 32768, 32769, 32770, 32771, 32772, 32773}|{5}",
              show(capabilities.at(0), {"InstanceID", "SupportedInstallOptions", "SupportedURISchemes"}));
    EXPECT_EQ("{2, 3}", text(only("TRV_JQInstallerElementCapabilities"), "Characteristics"));
    EXPECT_THAT(text(only("TRV_JQInstallerHostedService"), "Antecedent"), HasSubstr(":TRV_ComputerSystem."));
    EXPECT_EQ(0u, count(JOB));

    machine->writeFile("/tmp/TRV.heartbeats", "");
    subscribe();
    EXPECT_THAT(poll(), IsEmpty());
    restart();
    EXPECT_THAT(poll(), IsEmpty());
    subscribe();
    auto const heartbeat = poll().at(0);
    EXPECT_EQ("100", text(heartbeat, "EventID"));
    EXPECT_EQ("", text(heartbeat, "AlertingManagedElement"));
    EXPECT_EQ("2", text(heartbeat, "AlertingElementFormat"));
}

TEST_F(InstallerTest, InstallsTheSamplePackageAndForgetsTheJobLater) {
    auto const job = startStalled("sample.pkg", {{4, ""}, {32769, "use this"}});
    poll();
    EXPECT_EQ("QZT:0|Job for execution of Updex " + uri("sample.pkg") + "|4|absent|00000000001500.000000:000",
              show(job, {"InstanceID", "Name", "JobState", "ErrorCode", "TimeBeforeRemoval"}));
    EXPECT_EQ("0|OK|{2}|{Job is running}", status(job));
    EXPECT_THAT(lines(job), ElementsAre(""));
    EXPECT_EQ("use this", machine->readFile("/tmp/tdy/TRVJQInstaller/QZTDiscoveryUse_0"));
    EXPECT_EQ("6", install(request(uri("sample.pkg"))));
    EXPECT_EQ(0u, out.getArgCount());

    server.stall(false);
    EXPECT_EQ("7|0|OK", finish(job));
    EXPECT_EQ("100|OK|{2, 17}|{Job has completed normally, Job has completed}", status(job));
    EXPECT_THAT(lines(job),
                ElementsAre("Sample firmware 2.40\n", "Argument 0: /tmp/tdy/TRVJQInstaller/sample.pkg\n",
                            "Argument 1: -y\n", "Argument 2: /tmp/tdy/TRVJQInstaller/UnpackDir_0\n",
                            "Argument 3: -u\n", "Argument 4: /tmp/tdy/TRVJQInstaller/QZTDiscoveryUse_0\n"));
    EXPECT_THAT(lines(job, "DiscoveryData"), ElementsAre(""));
    EXPECT_THAT(workFiles(), ElementsAre("QZTDiscoveryUse_0"));
    EXPECT_THAT(filesIn(*machine, "/var/tdy"),
                ElementsAre("TRVJQInstaller", "TRVJQInstaller/QZTStatus_0", "lib"));
    EXPECT_THAT(markers(), IsEmpty());
    EXPECT_EQ("4097", requestState(job, 4));
    EXPECT_EQ(
        SERVICE,
        manager.associatorNames(job, {"TRV_JQInstallerOwningJobElement", "", "", ""}).at(0).getClassName());

    sim::host::stepClock(600s);
    auto const discovery = start("sample.pkg", {{32770, ""}});
    EXPECT_EQ("7|0|OK", finish(discovery));
    EXPECT_THAT(lines(discovery, "DiscoveryData"), testing::Contains("  <available version=\"2.40\"/>\n"));
    EXPECT_EQ(2u, manager.referenceNames(job).size());

    sim::host::stepClock(301s);
    poll();
    EXPECT_EQ("QZT:1", text(only(JOB), "InstanceID"));
    EXPECT_THAT(text(only("TRV_JQInstallerJobHostedDependency"), "Dependent"), HasSubstr("QZT:1"));
    EXPECT_THAT(text(only("TRV_JQInstallerOwningJobElement"), "OwnedElement"), HasSubstr("QZT:1"));
    EXPECT_EQ("failure 6 Not Installation Job instance for GetDetailedStatus",
              invoke(job, "GetDetailedStatus"));
    EXPECT_THAT(workFiles(), IsEmpty());
    EXPECT_THAT(filesIn(*machine, "/var/tdy/TRVJQInstaller"), ElementsAre("QZTDiscovery_1", "QZTStatus_1"));
}

TEST_F(InstallerTest, DeliversTheFilesOfAFailedFlashInPieces) {
    std::string const line = std::string(300, 'x') + "\n";
    flashing = [&](int argc, char** argv) {
        machine->writeFile("/var/tdy/Component.log", line + "end");
        machine->writeFile(argv[argc - 1], line);
        return 3;
    };
    auto const job = start("test.pkg", {{32770, ""}});
    EXPECT_EQ("10|3|Flasher returned error code: 3", finish(job));
    EXPECT_EQ(
        "100|Error|{6, 17}|{The job did not complete normally and an error has occured, Job has completed}",
        status(job));
    EXPECT_THAT(lines(job), ElementsAre(line.substr(0, 255), line.substr(255), "end"));
    EXPECT_THAT(lines(job, "DiscoveryData"),
                ElementsAre(line.substr(0, 127), line.substr(127, 127), line.substr(254)));

    machine->writeFile("/var/tdy/TRVJQInstaller/QZTStatus_0", "");
    EXPECT_THAT(lines(job), IsEmpty());
    machine->set("/devices/~1var~1tdy~1TRVJQInstaller~1QZTStatus_0", {{"driver", "none that opens"}});
    EXPECT_EQ("4", invoke(job, "GetDetailedStatus"));
}

TEST_F(InstallerTest, AnswersOnlyCallersThatTheHostAccepts) {
    struct {
        std::function<void()> prepare;
        char const* answer;
    } const cases[] = {
        {[&] { machine->set(PERMISSION, 4); }, "failure 2 "},
        {[&] { machine->set(PERMISSION, 65541); }, "failure 2 "},
        {[&] { machine->set(PERMISSION, "5"); }, "failure 2 "},
        {[&] { manager.failCalls(sim::ObjectManager::Call::Invoke, 1); }, "failure 2 "},
        {[&] { manager.setPrincipal(""); }, "failure 1 Error determining caller user name."},
    };
    auto const forEachCase = [&](auto const& check) {
        for (auto const& c : cases) {
            c.prepare();
            check(c.answer);
            machine->set(PERMISSION, 5);
            manager.failCalls(sim::ObjectManager::Call::Invoke, 0);
            manager.setPrincipal("root");
        }
    };
    forEachCase([&](char const* answer) { EXPECT_EQ(answer, install(request(uri("sample.pkg")))); });
    EXPECT_EQ(0u, count(JOB));
    EXPECT_FALSE(has("/tmp/tdy") || has("/var/tdy"));

    auto const job = startStalled("sample.pkg");
    forEachCase([&](char const* answer) {
        EXPECT_EQ(answer, invoke(job, "GetDetailedStatus"));
        EXPECT_EQ(answer, invoke(job, "GetDiscoveryData"));
        EXPECT_EQ(answer, requestState(job, 5));
    });
    server.stall(false);
    EXPECT_EQ("7|0|OK", finish(job));

    for (CmpiData const& principal : {CmpiData::null(CMPI_string), CmpiData(uint32_t{0})}) {
        sim::Context context;
        context.add("CMPIPrincipal", principal);
        EXPECT_THAT([&] { checkCaller(logger, CmpiContext(context.raw())); },
                    testing::Throws<CmpiStatus>(testing::Property(&CmpiStatus::getRC, 1)));
    }
}

TEST_F(InstallerTest, TurnsOptionsIntoTheFlashersOrRefusesThem) {
    auto const refusal = [](std::string const& text) { return "failure 4 " + text + " InstallFromURI(): "; };
    std::string const unsupported = refusal("Invalid or unsupported value for InstallOptions parameter in");
    std::string const badTime = refusal("Invalid InstallOptionValues value for ExecTime in");
    std::vector<std::pair<Options, std::string>> cases = {
        {{{32772, ""}, {32771, ""}, {32769, "x"}, {6, ""}, {7, ""}, {11, ""}, {3, ""}, {4, ""}},
         " -f -s -r -e -u /tmp/tdy/TRVJQInstaller/QZTDiscoveryUse_0 -g -m"},
        {{{4, ""}, {32768, ""}}, unsupported},
        {{{32770, ""}, {32773, "-5"}, {11, ""}}, " -s -d /var/tdy/TRVJQInstaller/QZTDiscovery_1"},
        {{{4, nullptr}, {2, nullptr}, {32773, " 600s"}}, ""},
        {{{4, ""}, {7, ""}, {7, ""}}, " -r"},
        {{{4, ""}, {32771, ""}}, " -g"},
        {{{4, ""}, {32772, ""}}, " -m"},
        {{}, refusal("Missing install discovery option in")},
        {{{3, ""}}, refusal("Missing install discovery option in")},
        {{{4, ""}, {2, ""}, {7, ""}},
         refusal("mutually exclusive install option reboot and defer reset found")},
        {{{4, ""}, {32769, nullptr}}, refusal("Missing InstallOptionValues value in")},
        {{{4, ""}, {32773, ""}}, refusal("Missing InstallOptionValues value for ExecTime in")},
        {{{4, ""}, {32773, "abc"}}, badTime},
        {{{4, ""}, {32773, "2147483648"}}, badTime},
        {{{4, ""}, {32773, "-4294967295"}}, badTime},
    };
    for (uint16_t const code : {4, 32769, 7, 2, 3, 6, 32771, 32772}) {
        cases.push_back({{{32770, ""}, {code, "x"}}, refusal("install option found in discovery request")});
    }
    std::string seen;
    flashing = [&](int argc, char** argv) {
        for (int i = 3; i < argc; ++i) {
            (seen += " ") += argv[i];
        }
        return 0;
    };
    for (auto const& [options, expected] : cases) {
        seen.clear();
        if (std::string const answer = install(request(uri("test.pkg"), options)); answer != "4096") {
            EXPECT_EQ(expected, answer);
        } else {
            EXPECT_EQ("7|0|OK", finish(out.getArg("Job").as<CmpiObjectPath>()));
            EXPECT_EQ(expected, seen);
        }
    }
    EXPECT_EQ(6u, count(JOB));

    auto const withUseFile = request(uri("test.pkg"), {{4, ""}, {32769, "x"}});
    machine->set("/diskFull", true);
    EXPECT_EQ(refusal("Cannot write use file data for Use File option value in "), install(withUseFile));
    fs::path const useFile = machine->locate("/tmp/tdy/TRVJQInstaller/QZTDiscoveryUse_6");
    fs::remove(useFile);
    fs::create_directory(useFile);
    EXPECT_EQ(refusal("Cannot create file for Use File option value in "), install(withUseFile));
}

TEST_F(InstallerTest, RefusesMalformedCalls) {
    auto const with = [&](size_t index, char const* name, CmpiData const& value) {
        Arguments arguments = request(uri("sample.pkg"));
        arguments.resize(std::max(arguments.size(), index + 1), {name, value});
        arguments[index] = {name, value};
        return arguments;
    };
    std::pair<Arguments, char const*> const cases[] = {
        {with(4, "Fifth", ""), ""},
        {with(0, "URL", ""), "URI parameter not found in InstallFromURI()"},
        {with(0, "URI", true), "Invalid type for URI parameter in InstallFromURI(): "},
        {with(1, "Options", ""), "InstallOptions parameter not found in InstallFromURI()"},
        {with(1, "InstallOptions", uint16_t{4}), ""},
        {with(1, "InstallOptions", toArray<uint32_t>({4})), ""},
        {with(2, "InstallOptionValues", CmpiData::null(CMPI_string | CMPI_ARRAY)), ""},
        {with(1, "InstallOptions", toArray<uint16_t>({4, 3})),
         "Mismatched InstallOptions and InstallOptionValues parameters in InstallFromURI(): "},
    };
    for (auto const& [arguments, message] : cases) {
        EXPECT_EQ(std::string("failure 4 ") + message, install(arguments));
    }
    EXPECT_FALSE(has("/tmp/tdy"));
    EXPECT_THAT(install(with(1, "InstallOptions", makeCmpiArray(nullptr, 1, CMPI_uint16))),
                StartsWith("failure 4 Invalid or unsupported value"));
    for (char const* const address : {"HTTP://127.0.0.1/pkg", "https://127.0.0.1/pkg", "file:///pkg"}) {
        EXPECT_EQ("failure 4 Invalid URI scheme in URI parameter in InstallFromURI(): ",
                  install(request(address)));
    }
    EXPECT_EQ("failure 17 ", call(SERVICE, "Install"));
    EXPECT_EQ("failure 6 Not Installation Service instance for installFromURI()",
              call(SERVICE, "InstallFromURI"));
    EXPECT_EQ("failure 6 Installation Service classname not used for installFromURI()",
              call(JOB, "InstallFromURI"));
    EXPECT_EQ("failure 6 Installation Job classname not used for GetDiscoveryData",
              call(SERVICE, "GetDiscoveryData"));

    auto const job = start("missing");
    EXPECT_EQ("failure 4 ", invoke(job, "GetDetailedStatus", {{"Any", ""}}));
    EXPECT_EQ("failure 4 ", invoke(job, "RequestStateChange"));
    EXPECT_EQ("failure 4 Invalid type for RequestedState parameter in RequestStateChange()",
              invoke(job, "RequestStateChange", {{"RequestedState", "4"}}));
    EXPECT_EQ("failure 4 Invalid value for RequestedState parameter in RequestStaetChange()",
              requestState(job, 3));
}

TEST_F(InstallerTest, StartsOneOfTwoInstallationsThatComeTogether) {
    auto const service = only(SERVICE).getPath();
    auto const attempt = [&] {
        auto in = makeCmpiArgs(nullptr);
        for (auto const& [name, value] : request(uri("sample.pkg"))) {
            in.addArg(name, value);
        }
        return manager.invokeMethod(service, "InstallFromURI", in).returnValue.str();
    };
    auto other = std::async(std::launch::async, attempt);
    EXPECT_THAT((Texts{attempt(), other.get()}), testing::UnorderedElementsAre("4096", "6"));
    EXPECT_EQ("7|0|OK", finish(only(JOB).getPath()));
}

TEST_F(InstallerTest, StopsAStalledDownload) {
    for (auto const& [request, state] : {std::pair<uint16_t, std::string>{4, "8"}, {5, "9"}}) {
        auto const job = startStalled("sample.pkg");
        EXPECT_EQ("4096", requestState(job, request));
        EXPECT_EQ(state + "|5|Canceled by user", finish(job));
        EXPECT_EQ(
            "100|Error|{6, 17}|{The job did not complete normally and job was canceled, Job has completed}",
            status(job));
        EXPECT_THAT(lines(job), ElementsAre(""));
        EXPECT_THAT(workFiles(), IsEmpty());
        EXPECT_THAT(markers(), IsEmpty());
    }
    startStalled("sample.pkg");
    stop();
    EXPECT_THAT(workFiles(), IsEmpty());
    EXPECT_FALSE(log.contains("installFromURI unpack"));
}

TEST_F(InstallerTest, AStopEitherWinsOrIsRefused) {
    std::atomic<bool> flashed;
    flashing = [&](int, char**) {
        flashed = true;
        return 0;
    };
    // The request comes as the data does.
    for (int round = 0; round < 10; ++round) {
        flashed = false;
        auto const job = startStalled("test.pkg");
        server.stall(false);
        for (int i = 0; i < round; ++i) {
            status(job);
        }
        bool const won = requestState(job, 4) == "4096";
        EXPECT_EQ(won ? "8|5|Canceled by user" : "7|0|OK", finish(job));
        EXPECT_NE(won, flashed);
        EXPECT_THAT(workFiles(), IsEmpty());
    }

    // No poll has shown the job that the download is over.
    flashing = [&](int, char**) { return gate.pass(); };
    auto const job = start("test.pkg");
    ASSERT_TRUE(gate.isReached());
    EXPECT_EQ("2", requestState(job, 5));
    EXPECT_THAT(markers(), ElementsAre("/tmp/downloadDone"));
    gate.open();
    EXPECT_EQ("7|0|OK", finish(job));
}

TEST_F(InstallerTest, EstimatesProgressFromTheExpectedTime) {
    auto const job = startStalled("sample.pkg", {{4, ""}, {32773, "50000000"}});
    std::pair<std::chrono::seconds, char const*> const steps[] = {
        {0s, "0"}, {-1'000'000s, "0"}, {1'000'000s, "0"}, {25'100'000s, "50"}, {25'000'000s, "99"}};
    for (auto const& [step, percent] : steps) {
        sim::host::stepClock(step);
        poll();
        EXPECT_EQ(percent, show(job, {"PercentComplete"}));
    }
}

TEST_F(InstallerTest, AFailedJobExpiresAndTakesNothingOfItsRetryAlong) {
    auto const failed = start("retry.pkg");
    EXPECT_THAT(finish(failed), testing::MatchesRegex(R"(10\|500\|Failed to download file\. .*\(404\))"));

    flashing = [&](int, char**) {
        machine->writeFile("/var/tdy/Component.log", "the retry's");
        return gate.pass();
    };
    server.serve("retry.pkg", testPackage());
    auto const retry = start("retry.pkg");
    ASSERT_TRUE(gate.isReached());
    EXPECT_THAT(lines(failed), ElementsAre(""));
    sim::host::stepClock(901s);
    poll();
    EXPECT_EQ("QZT:1", text(only(JOB), "InstanceID"));
    EXPECT_TRUE(has("/tmp/tdy/TRVJQInstaller/retry.pkg"));
    EXPECT_EQ("6", install(request(uri("retry.pkg"))));

    gate.open();
    EXPECT_EQ("7|0|OK", finish(retry));
    EXPECT_THAT(lines(retry), ElementsAre("the retry's"));
}

TEST_F(InstallerTest, APackagesNameHarmsNoFileOrFolderOfAJob) {
    std::string use;
    flashing = [&](int argc, char** argv) {
        use = machine->readFile(argv[argc - 1]);
        return 0;
    };
    // The first job's own use file, the second's own folder, and an earlier job's use file.
    for (char const* const name : {"QZTDiscoveryUse_0", "UnpackDir_1", "QZTDiscoveryUse_0"}) {
        use.clear();
        server.serve(name, testPackage());
        EXPECT_EQ("7|0|OK", finish(start(name, {{4, ""}, {32769, "use this"}}))) << name;
        EXPECT_TRUE(use == "use this") << name;
    }
    for (char const* const name : {"", ".", ".."}) {
        EXPECT_EQ("10|500|Failed to save downloaded file.", finish(start(name))) << name;
    }
    EXPECT_THAT(workFiles(), ElementsAre("QZTDiscoveryUse_0", "QZTDiscoveryUse_1", "QZTDiscoveryUse_2"));
}

TEST_F(InstallerTest, RefusesWorkingFoldersThatAreNotRootsAlone) {
    for (std::string const folder : {"/tmp/tdy", "/tmp/tdy/TRVJQInstaller"}) {
        SCOPED_TRACE(folder);
        fs::path const real = machine->locate(folder);
        auto const expectRefusal = [&] {
            log.clear();
            EXPECT_EQ("failure 100 _invokeMethod InstallFromURI() failed to create directory!",
                      install(request(uri("sample.pkg"))));
            EXPECT_TRUE(log.contains("failed to create directory: 1!"));
            EXPECT_THAT(filesIn(*machine, folder), IsEmpty());
        };
        fs::create_directory(machine->locate("/etc/cim/elsewhere"));
        fs::create_directory_symlink(machine->locate("/etc/cim/elsewhere"), real);
        expectRefusal();
        fs::remove(real);

        fs::create_directory(real);
        fs::permissions(real, fs::perms{0757});
        expectRefusal();
        fs::permissions(real, fs::perms{0770});
        machine->set("/owners", {{folder, 1000}});
        expectRefusal();
        machine->remove("/owners");
    }
    EXPECT_EQ("7|0|OK", finish(start("sample.pkg")));
}

TEST_F(InstallerTest, MarkersSteerNothing) {
    machine->writeFile("/etc/cim/victim", "precious");
    fs::create_directory(machine->locate("/tmp/threadAttached"));
    auto const job = startStalled("sample.pkg");
    for (char const* const marker : {"/tmp/downloadDone", "/tmp/executionDone", "/tmp/cancelRequested"}) {
        fs::create_symlink(machine->locate("/etc/cim/victim"), machine->locate(marker));
    }
    poll();
    EXPECT_EQ("4", show(job, {"JobState"}));
    server.stall(false);
    EXPECT_EQ("7|0|OK", finish(job));
    EXPECT_EQ("precious", machine->readFile("/etc/cim/victim"));
}

TEST_F(InstallerTest, OnlyTheWebServerLearnsThePassword) {
    for (char const* const path : {"/sample.pkg", ""}) {
        EXPECT_EQ("4096", install(request("http://admin:s3cret@" + server.address() + path)));
        auto const job = out.getArg("Job").as<CmpiObjectPath>();
        EXPECT_THAT(finish(job), StartsWith(*path != '\0' ? "7|0" : "10|500"));
        EXPECT_THAT(show(job, {"Name", "ElementName", "Description", "Caption", "ErrorDescription"}),
                    Not(HasSubstr("s3cret")));
        EXPECT_THAT(server.requests().back(), HasSubstr("Authorization: Basic YWRtaW46czNjcmV0\r\n"));
    }
    // An unescaped slash, for which libcurl refuses the URI.
    EXPECT_EQ("4096", install(request("http://127.0.0.1:s3cret/s3cret@" + server.address())));
    EXPECT_THAT(finish(out.getArg("Job").as<CmpiObjectPath>()), StartsWith("10|500"));
    for (char const* const mistyped : {"admin:s3cret@host/p", "http:/admin:s3cret@host/p"}) {
        EXPECT_THAT(install(request(mistyped)), StartsWith("failure 4 Invalid URI scheme"));
    }
    EXPECT_THAT(log.texts(), Each(Not(HasSubstr("s3cret"))));
}

/// Packages that follow each other in one process.
class LaterPackageTest : public InstallerTest {
  protected:
    using Package = std::vector<TarEntry>;
    using Handle = std::unique_ptr<void, int (*)(void*)>;

    static constexpr char SONAME[] = "libTestA.so";
    static constexpr char HOSTS[] = "libTestH.so";
    static constexpr char REFUSED[] =
        "10|7|A library of an earlier package is still loaded; restart the object manager|";

    static std::string replaced(std::string bytes, std::string const& text, std::string other) {
        other.resize(text.size());
        for (size_t at = bytes.find(text); at != std::string::npos; at = bytes.find(text, at + 1)) {
            bytes.replace(at, text.size(), other);
        }
        return bytes;
    }
    static TarEntry library(std::string const& name, char version, std::string const& soname = SONAME,
                            char const* file = VERSIONED) {
        return {name, replaced(replaced(contentOf(file), "library 1", std::string("library ") + version),
                               SONAME, soname)};
    }
    static TarEntry flash(char version = '1', std::string const& needed = SONAME) {
        return {"flash.so",
                replaced(replaced(contentOf(VERSIONED_FLASH), "flash 1", std::string("flash ") + version),
                         SONAME, needed)};
    }
    static Handle loaded(std::string const& name) {
        return {dlopen(name.c_str(), RTLD_LAZY | RTLD_NOLOAD), dlclose};
    }
    Handle loadHostsLibrary() {
        machine->writeFile("/etc/cim/host.so", library("", '0', HOSTS).data);
        return {dlopen("/etc/cim/host.so", RTLD_LAZY), dlclose};
    }

    /// How the job ends, and the versions that ran. `meanwhile` gets the unpack folder.
    std::string run(
        Package const& package, std::function<void(std::string const&)> const& meanwhile = [](auto&) {}) {
        std::string versions;
        flashing = [&](int, char** argv) {
            versions = argv[0];
            meanwhile(argv[1]);
            return 0;
        };
        server.serve("later.pkg", sign(gzip(tar(package))));
        std::string const end = finish(start("later.pkg"));
        EXPECT_THAT(filesIn(*machine, "/var/tdy/lib"), IsEmpty());
        EXPECT_THAT(workFiles(), IsEmpty());
        return end + "|" + versions;
    }
};

TEST_F(LaterPackageTest, IsRefusedBeforeItIsLoadedWhenALibraryNeverUnloads) {
    auto const package = [](char version) {
        return Package{flash('1', "libTestK.so"),
                       library("lib/libTestK.so", version, SONAME, VERSIONED_KEPT)};
    };
    EXPECT_EQ("7|0|OK|library 1, flash 1", run(package('1')));

    log.clear();
    EXPECT_EQ(REFUSED, run(package('2')));
    EXPECT_FALSE(log.contains("call dlopen"));

    restart();
    EXPECT_EQ(REFUSED, run(package('2')));
    EXPECT_EQ("7|0|OK|library 1, flash 1", run(package('1')));
}

TEST_F(LaterPackageTest, IsRefusedOnlyWhereTheLoaderWouldMistakeALibrary) {
    Package const first = {flash(), library("lib/libTestA.so.1", '1')};
    constexpr char OTHER[] = "libTestB.so";
    constexpr char FLASH[] = "/flash.so";
    struct {
        char const* what;
        Package earlier;
        std::string stays;  // a name, or a path in the unpack folder
        Package later;
        char const* versions;  // null for a refusal
        bool sameUnpackFolder = false;
    } const cases[] = {
        {"nothing stays",
         first,
         "none",
         {flash('2'), library("lib/libTestA.so.1", '2')},
         "library 2, flash 2",
         true},
        {"the soname in another file", first, SONAME, {flash(), library("lib/libTestA.so.2", '2')}, nullptr},
        {"equal bytes in another file",
         first,
         SONAME,
         {flash('2'), library("lib/libTestA.so.2", '1')},
         "library 1, flash 2"},
        {"another soname in the file",
         first,
         SONAME,
         {flash('1', OTHER), library("lib/libTestA.so.1", '2', OTHER)},
         nullptr},
        {"needed by its file's name", first, SONAME, {flash(), library(SONAME, '2', OTHER)}, nullptr},
        {"no library in the file", first, SONAME, {flash(), {"lib/libTestA.so.1", "\177ELF"}}, nullptr},
        {"another soname and file",
         first,
         SONAME,
         {flash('1', OTHER), library("lib/libTestB.so", '2', OTHER)},
         "library 2, flash 1"},
        {"no soname, beside the flash library",
         {flash(), library(SONAME, '1', "")},
         SONAME,
         {flash(), library(SONAME, '2', "")},
         nullptr},
        {"a retry with an overwritten library",
         {flash(), library("libTestA.so.1", '2'), first[1]},
         SONAME,
         {flash(), library("libTestA.so.1", '2'), first[1]},
         "library 1, flash 1"},
        {"the flash library's path", first, FLASH, {flash('2'), first[1]}, nullptr, true},
        {"the flash library's path and bytes", first, FLASH, first, "library 1, flash 1", true},
        {"the flash library at another path", first, FLASH, {flash('2'), first[1]}, "library 1, flash 2"},
        {"a library that needs the flash library",
         first,
         FLASH,
         {flash('2'),
          first[1],
          {"libModule.so",
           replaced(replaced(contentOf(VERSIONED_FLASH), "libTestF.so", OTHER), SONAME, "libTestF.so")}},
         nullptr},
        {"what the flash library keeps", first, FLASH, {flash(), library("lib/libTestA.so.2", '2')}, nullptr},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        restart();
        Handle kept(nullptr, dlclose);
        EXPECT_EQ("7|0|OK|library 1, flash 1", run(c.earlier, [&](std::string const& folder) {
                      kept = loaded(c.stays.starts_with('/') ? folder + c.stays : c.stays);
                  }));
        if (c.sameUnpackFolder) {
            restart();
        }
        EXPECT_EQ(c.versions != nullptr ? std::string("7|0|OK|") + c.versions : REFUSED, run(c.later));
    }
}

TEST_F(LaterPackageTest, IsRefusedAlsoWhenTheLibraryLiesInAFolderThatIsNotCopied) {
    auto const package = [](char version) {
        return Package{flash(), library("own/so/libTestA.so", version)};
    };
    Handle kept(nullptr, dlclose);
    EXPECT_EQ("7|0|OK|library 1, flash 1", run(package('1'), [&](auto&) { kept = loaded(SONAME); }));
    EXPECT_EQ(REFUSED, run(package('2')));
    EXPECT_EQ("7|0|OK|library 1, flash 1", run(package('1')));
}

TEST_F(LaterPackageTest, RunsWhenALibraryStayedOnlyForTheEarlierJobsThread) {
    Handle const hosts = loadHostsLibrary();
    run({flash('1', HOSTS)}, [](std::string const& folder) {
        reinterpret_cast<void (*)()>(dlsym(loaded(folder + "/flash.so").get(), "leave_thread_local"))();
    });
    restart();
    EXPECT_EQ("7|0|OK|library 0, flash 2", run({flash('2', HOSTS)}));
}

TEST_F(LaterPackageTest, RunsWhenTheLibraryIsTheHostsOwn) {
    Handle const hosts = loadHostsLibrary();
    // The package's copy of it stays, but nothing is ever bound to that.
    Handle copy(nullptr, dlclose);
    run({flash(), library("lib/libTestA.so", '1'), library(HOSTS, '1', HOSTS)},
        [&](auto&) { copy = loaded(std::string("/var/tdy/lib/") + HOSTS); });
    ASSERT_TRUE(copy);
    EXPECT_EQ("7|0|OK|library 0, flash 2", run({flash('2', HOSTS), library(HOSTS, '2', HOSTS)}));
}

}  // namespace
}  // namespace TRV
