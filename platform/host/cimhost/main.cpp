// The CIM object manager as a program: it runs the suite on a simulated server, or answers one request.

#include <getopt.h>
#include <signal.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <iostream>
#include <set>
#include <stdexcept>

#include "CmpiCpp/ObjectPathParser.h"
#include "Logger/Logger.h"
#include "Machine/Machine.h"
#include "ObjectManager/ObjectManager.h"
#include "Output.h"
#include "Values.h"

namespace {

using namespace CmpiCpp;
using sim::ObjectManager;
using Words = std::vector<std::string>;

constexpr auto usage = R"( [OPTION…] COMMAND

Runs the provider suite on a simulated server.

  run [SECONDS]                         start the suite, show what it publishes and every alert that is
                                        delivered, until Ctrl-C or for that time
  enumerate NAMESPACE CLASS             show the instances of a class and of its subclasses
  associators NAMESPACE CLASS           show what each instance of the class is associated with
  call NAMESPACE CLASS METHOD [NAME=VALUE…]
                                        call a method and show its answer
  modify NAMESPACE PATH NAME=VALUE      change a property

CLASS may also be a path as "enumerate" prints it (in single quotes: it has double ones inside).
VALUE is a text, true, false or a uint32. NAME:uint16=3 has another type, NAME:uint16[]=1,2 a list.

  --machine FOLDER   the server to simulate, in place of the sample
  --tick MS          length of the suite's second in milliseconds; 10 shows 100 seconds in one
  --log-level LEVEL  info, warn, error or none, to standard error; warn if not given
  --help
)";

struct UsageError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

int positiveNumber(std::string const& text) {
    int value = 0;
    auto const [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || value <= 0) {
        throw UsageError("\"" + text + "\" is no positive number");
    }
    return value;
}

Logger::Level logLevel(std::string const& text) {
    constexpr std::pair<char const*, Logger::Level> levels[] = {{"info", Logger::Level::Info},
                                                                {"warn", Logger::Level::Warn},
                                                                {"error", Logger::Level::Error},
                                                                {"none", Logger::Level::None}};
    for (auto const& [name, level] : levels) {
        if (text == name) {
            return level;
        }
    }
    throw UsageError("there is no log level \"" + text + "\"");
}

/// The path that a CLASS on the command line stands for.
CmpiObjectPath target(ObjectManager const& manager, std::string const& nameSpace, std::string const& text) {
    return text.starts_with('/') ? parseObjectPath(text)
                                 : makeCmpiObjectPath(manager.broker(), nameSpace, text);
}

std::vector<CmpiInstance> instancesOf(ObjectManager& manager, CmpiObjectPath const& path) {
    if (path.getKeyCount() > 0) {
        return {manager.getInstance(path)};
    }
    return manager.enumInstances(path.getNameSpace(), path.getClassName().str());
}

void show(std::string const& text) {
    std::cout << text << std::flush;
}

/// The instances of a class as far as the plug-ins can tell; the object manager logs what fails.
std::vector<CmpiInstance> published(ObjectManager& manager, sim::ClassEntry const& entry) {
    try {
        return manager.enumInstances(entry.nameSpace, entry.name);
    } catch (CmpiStatus const&) {
        return {};
    }
}

/// As the host does it: a request for this class starts what polls the others.
void boot(ObjectManager& manager, std::vector<sim::ClassEntry> const& classes) {
    for (auto const& entry : classes) {
        if (entry.name == "TRV_AutoStartPrimoraInterop") {
            published(manager, entry);
        }
    }
}

void showPublished(ObjectManager& manager, std::vector<sim::ClassEntry> const& classes) {
    size_t associations = 0;
    for (auto const& entry : classes) {
        bool const comesWithSuperclass = std::any_of(classes.begin(), classes.end(), [&](auto const& other) {
            return other.name == entry.superclass && other.nameSpace == entry.nameSpace;
        });
        if (!entry.instances || comesWithSuperclass) {
            continue;
        }
        auto const instances = published(manager, entry);
        if (entry.associations) {
            associations += instances.size();
            continue;
        }
        for (auto const& instance : instances) {
            show(summary(instance));
        }
    }
    show(std::to_string(associations) + " associations connect these objects.\n");
}

/// What the server's parts say of their state; empty while nobody tells.
std::string health(ObjectManager& manager) {
    std::string text;
    for (auto const& server : published(manager, {.name = "TRV_ComputerSystem"})) {
        auto const parts = server.getProperty("OperationalStatusClassNames").as<CmpiArray>();
        auto const states = server.getProperty("StatusDescriptions").as<CmpiArray>();
        text += valueLine("Health of the server", server.getProperty("Status"));
        for (uint32_t i = 1; i < parts.getSize(); ++i) {
            text += "    " + valueLine(parts.getElementAt(i).str(), states.getElementAt(i));
        }
    }
    return text;
}

void run(ObjectManager& manager, Words const& words) {
    int const seconds = words.empty() ? 0 : positiveNumber(words[0]);
    // Blocked before any thread starts, so that the signals wait for this one.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    // Static, because the plug-ins may still send alerts while they are stopped.
    static std::atomic<bool> alerted;
    manager.setListener([&manager](sim::Indication const& indication) {
        alerted = true;
        if (indication.subscribed) {
            show(block("Alert " + indication.instance.getClassName().str(), indication.instance));
        }
        manager.takeIndications();  // nobody else asks for them
    });

    auto classes = manager.classes();
    std::erase_if(classes, [](auto const& entry) { return entry.provider == "host"; });
    if (classes.empty()) {
        show("There are no plug-ins yet.\n");
    } else {
        boot(manager, classes);
        showPublished(manager, classes);
    }
    show("Waiting for alerts; Ctrl-C stops.\n");
    constexpr int STEPS_PER_SECOND = 10;
    constexpr timespec STEP{0, 1'000'000'000 / STEPS_PER_SECOND};
    std::string shown;
    for (int64_t step = 0; seconds == 0 || step < int64_t{seconds} * STEPS_PER_SECOND; ++step) {
        if (sigtimedwait(&signals, nullptr, &STEP) >= 0) {
            break;
        }
        // The parts post their state right after their alerts.
        if (alerted.exchange(false)) {
            if (std::string const now = health(manager); now != shown) {
                show(now);
                shown = now;
            }
        }
    }
    pthread_sigmask(SIG_UNBLOCK, &signals, nullptr);  // a second Ctrl-C doesn't wait
    show("Stopping.\n");
}

void enumerate(ObjectManager& manager, Words const& words) {
    for (auto const& instance : instancesOf(manager, target(manager, words[0], words[1]))) {
        show(block(instance.getPath().str(), instance));
    }
}

void associators(ObjectManager& manager, Words const& words) {
    for (auto const& instance : instancesOf(manager, target(manager, words[0], words[1]))) {
        show(summary(instance));
        for (auto const& other : manager.associators(instance.getPath())) {
            show("    " + summary(other));
        }
    }
}

void call(ObjectManager& manager, Words const& words) {
    auto arguments = makeCmpiArgs(manager.broker());
    for (size_t i = 3; i < words.size(); ++i) {
        auto const [name, value] = parseValue(words[i]);
        arguments.addArg(name, value);
    }
    auto const answer = manager.invokeMethod(target(manager, words[0], words[1]), words[2], arguments);
    show(valueLine("Return value", answer.returnValue));
    for (uint32_t i = 0; i < answer.out.getArgCount(); ++i) {
        auto const [name, value] = answer.out.getArgAt(i);
        show(valueLine(name.str(), value));
    }
}

void modify(ObjectManager& manager, Words const& words) {
    auto const path = target(manager, words[0], words[1]);
    auto const [name, value] = parseValue(words[2]);
    auto instance = manager.getInstance(path);
    instance.addProperty(name, value);
    char const* properties[] = {name.c_str(), nullptr};
    manager.modifyInstance(path, instance, properties);
    show(block(path.str(), manager.getInstance(path)));
}

struct Command {
    char const* name;
    size_t fewest;
    size_t most;
    void (*run)(ObjectManager&, Words const&);
};

constexpr Command commands[] = {{"run", 0, 1, run},
                                {"enumerate", 2, 2, enumerate},
                                {"associators", 2, 2, associators},
                                {"call", 3, SIZE_MAX, call},
                                {"modify", 3, 3, modify}};

Command const& findCommand(Words const& words) {
    for (auto const& command : commands) {
        if (words.front() == command.name) {
            if (words.size() - 1 < command.fewest || words.size() - 1 > command.most) {
                throw UsageError("wrong number of words after \"" + words.front() + "\"");
            }
            return command;
        }
    }
    throw UsageError("there is no command \"" + words.front() + "\"");
}

void serve(int argc, char** argv) {
    constexpr option options[] = {{"machine", required_argument, nullptr, 'm'},
                                  {"tick", required_argument, nullptr, 't'},
                                  {"log-level", required_argument, nullptr, 'l'},
                                  {"help", no_argument, nullptr, 'h'},
                                  {}};
    std::filesystem::path machine = SUITE_MACHINES "/sample";
    std::chrono::milliseconds tick{1000};
    for (int option = 0; (option = getopt_long(argc, argv, "h", options, nullptr)) != -1;) {
        switch (option) {
            case 'm':
                machine = optarg;
                break;
            case 't':
                tick = std::chrono::milliseconds(positiveNumber(optarg));
                break;
            case 'l':
                Logger::setLevel(logLevel(optarg));
                break;
            case 'h':
                return show(std::string("Usage: ") + argv[0] + usage);
            default:
                throw UsageError("");  // getopt has said why
        }
    }
    Words words(argv + optind, argv + argc);
    if (words.empty()) {
        throw UsageError("no command");
    }
    auto const& command = findCommand(words);
    words.erase(words.begin());

    auto const plugins = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    auto const server = sim::Machine::load(machine, tick, sim::Machine::Changes::Made);
    ObjectManager manager(plugins);
    command.run(manager, words);
}

}  // namespace

int main(int argc, char** argv) {
    auto const complain = [&](std::string const& text) { std::cerr << argv[0] << ": " << text << "\n"; };
    try {
        serve(argc, argv);
        return 0;
    } catch (UsageError const& error) {
        if (*error.what() != '\0') {
            complain(error.what() + std::string("; --help shows what there is"));
        }
        return 2;
    } catch (CmpiStatus const& status) {
        complain(status.getMsg().empty() ? status.str() : status.getMsg());
    } catch (std::exception const& error) {
        complain(error.what());
    }
    return 1;
}
