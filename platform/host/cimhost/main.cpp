// The CIM object manager as a program: it runs the suite on a simulated server, or answers one request.

#include <getopt.h>

#include <charconv>
#include <iostream>
#include <optional>
#include <stdexcept>

#include "CmpiCpp/ObjectPathParser.h"
#include "DescriptionCheck.h"
#include "Job.h"
#include "Logger/Logger.h"
#include "Machine/Machine.h"
#include "ObjectManager/ObjectManager.h"
#include "Output.h"
#include "Plugins.h"
#include "UpdateServer/UpdateServer.h"
#include "Values.h"
#include "Watch.h"

namespace {

using namespace CmpiCpp;
using sim::ObjectManager;
using Words = std::vector<std::string>;

constexpr auto usage = R"( [OPTION…] [COMMAND]

Runs the provider suite on a simulated server.

  run [SECONDS]                         start the suite, show what it publishes, every alert and the server's
                                        health, until Ctrl-C or for that time; the command if none is given
  enumerate NAMESPACE CLASS             show the instances of a class and of its subclasses
  dump                                  show all instances of all plug-ins
  associators NAMESPACE CLASS           show what each instance of the class is associated with
  call NAMESPACE CLASS METHOD [NAME=VALUE…]
                                        call a method and show its answer; if that names a job, start the
                                        suite and follow the job to its end
  modify NAMESPACE PATH NAME=VALUE      change a property

CLASS may also be a path as "enumerate" prints it (in single quotes: it has double ones inside).
VALUE is a text, true, false or a uint32. NAME:uint16=3 has another type, NAME:uint16[]=1,2 a list.

  --machine FOLDER   the server to simulate, in place of the sample
  --tick MS          length of the suite's second in milliseconds; 10 shows 100 seconds in one
  --no-changes       the server stays as it is: its timed changes aren't made
  --updates PORT     serve http://127.0.0.1:PORT/sample.pkg and unsigned.pkg, and trust who signed the first
  --verbose          "run" shows a line for every object, and every alert whole
  --log-level LEVEL  info, warn, error or none, to standard error; warn if not given
  --help
)";

constexpr auto SAMPLE = SUITE_MACHINES "/sample";

// What the command line sets, with the defaults for what it leaves out. The log level has no
// field, because it takes effect while the options are still being read.
struct Options {
    std::filesystem::path machine = SAMPLE;
    std::chrono::milliseconds tick{1000};
    sim::Machine::Changes changes = sim::Machine::Changes::Made;
    bool verbose = false;
    // While this is empty, no update server is created and trustSampleKey() isn't called.
    std::optional<uint16_t> updatesPort;
};

// A mistake in the command line, which main() answers with exit code 2 instead of 1. An empty text
// means that the reason has already been printed.
struct UsageError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Takes the whole text or refuses it: "5s", "0", "-3" and a number too large for an int all end in
// a UsageError.
int positiveNumber(std::string const& text) {
    int value = 0;
    auto const [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || value <= 0) {
        throw UsageError("\"" + text + "\" is no positive number");
    }
    return value;
}

uint16_t portNumber(std::string const& text) {
    int const number = positiveNumber(text);
    // Zero and below are ruled out by positiveNumber(), so with this upper bound of 65535 the cast
    // can't change the number.
    if (number > UINT16_MAX) {
        throw UsageError("there is no port " + text);
    }
    return static_cast<uint16_t>(number);
}

Logger::Level logLevel(std::string const& text) {
    constexpr std::pair<char const*, Logger::Level> levels[] = {{"info", Logger::Level::Info},
                                                                {"warn", Logger::Level::Warn},
                                                                {"error", Logger::Level::Error},
                                                                {"none", Logger::Level::None}};
    // The comparison is exact, so "WARN" is refused.
    for (auto const& [name, level] : levels) {
        if (text == name) {
            return level;
        }
    }
    throw UsageError("there is no log level \"" + text + "\"");
}

/// The path that a CLASS on the command line stands for.
CmpiObjectPath target(ObjectManager const& manager, std::string const& nameSpace, std::string const& text) {
    // A leading slash marks a full path, which is parsed on its own; nameSpace isn't used then.
    return text.starts_with('/') ? parseObjectPath(text)
                                 : makeCmpiObjectPath(manager.broker(), nameSpace, text);
}

std::vector<CmpiInstance> instancesOf(ObjectManager& manager, CmpiObjectPath const& path) {
    // Keys single out one instance, so the list has one element. Without keys the path stands for
    // a class, and its instances are enumerated.
    if (path.getKeyCount() > 0) {
        return {manager.getInstance(path)};
    }
    return manager.enumInstances(path.getNameSpace(), path.getClassName().str());
}

void run(ObjectManager& manager, Words const& words, Options const& options) {
    // A missing time becomes 0, which watch() takes as "until a signal". A 0 typed by the user is
    // refused by positiveNumber().
    watch(manager, words.empty() ? 0 : positiveNumber(words[0]), options.verbose);
}

void showWhole(std::vector<CmpiInstance> const& instances) {
    for (auto const& instance : instances) {
        show(block(instance.getPath().str(), instance));
    }
}

void enumerate(ObjectManager& manager, Words const& words, Options const&) {
    showWhole(instancesOf(manager, target(manager, words[0], words[1])));
}

// Asks the manager directly and not through published(), so the first class that fails ends the
// dump with its error instead of being passed over.
void dump(ObjectManager& manager, Words const&, Options const&) {
    for (auto const& entry : topClasses(manager)) {
        showWhole(manager.enumInstances(entry.nameSpace, entry.name));
    }
}

// An instance without associations still gets its own line; the indented ones below it are what
// the manager finds for its path.
void associators(ObjectManager& manager, Words const& words, Options const&) {
    for (auto const& instance : instancesOf(manager, target(manager, words[0], words[1]))) {
        show(summary(instance));
        for (auto const& other : manager.associators(instance.getPath())) {
            show("    " + summary(other));
        }
    }
}

void call(ObjectManager& manager, Words const& words, Options const&) {
    auto arguments = makeCmpiArgs(manager.broker());
    // The first three words are namespace, class and method; the arguments start behind them.
    for (size_t i = 3; i < words.size(); ++i) {
        auto const [name, value] = parseValue(words[i]);
        arguments.addArg(name, value);
    }
    auto const answer = manager.invokeMethod(target(manager, words[0], words[1]), words[2], arguments);
    show(valueLine("Return value", answer.returnValue));
    std::optional<CmpiObjectPath> job;
    for (uint32_t i = 0; i < answer.out.getArgCount(); ++i) {
        auto const [name, value] = answer.out.getArgAt(i);
        show(valueLine(name.str(), value));
        // The type is checked before the conversion below, so a "Job" that is null, an array or no
        // reference is shown like the other values but not followed.
        if (name == "Job" && value.getType() == CMPI_ref && !value.isArray() && !value.isNull()) {
            job = value.as<CmpiObjectPath>();
        }
    }
    // Waits until the loop is done, so that all output arguments are shown before the job is
    // followed to its end.
    if (job) {
        followJob(manager, *job);
    }
}

void modify(ObjectManager& manager, Words const& words, Options const&) {
    auto const path = target(manager, words[0], words[1]);
    auto const [name, value] = parseValue(words[2]);
    // The change is made on a full copy of the instance, and the property list then limits the
    // request to the one name.
    auto instance = manager.getInstance(path);
    instance.addProperty(name, value);
    // The list ends with a null pointer. Its first entry points into name, which therefore has to
    // live until modifyInstance() returns.
    char const* properties[] = {name.c_str(), nullptr};
    manager.modifyInstance(path, instance, properties);
    // Reads the instance again, so the output shows what the provider now reports and not merely
    // what was asked for.
    show(block(path.str(), manager.getInstance(path)));
}

// A row of the command table. The limits count the words behind the command's name, and serve()
// calls the function only after findCommand() has checked them, so the functions index their words
// without looking at the size.
struct Command {
    char const* name;
    size_t fewest;
    size_t most;
    void (*run)(ObjectManager&, Words const&, Options const&);
};

constexpr Command commands[] = {{"run", 0, 1, run},          {"enumerate", 2, 2, enumerate},
                                {"dump", 0, 0, dump},        {"associators", 2, 2, associators},
                                {"call", 3, SIZE_MAX, call}, {"modify", 3, 3, modify}};

// The list must not be empty, as front() is read at once; serve() puts "run" into an empty one
// beforehand.
Command const& findCommand(Words const& words) {
    for (auto const& command : commands) {
        if (words.front() == command.name) {
            // The words still include the command's name, hence the 1 taken off: "modify" with its
            // three words arrives here with a size of 4.
            if (words.size() - 1 < command.fewest || words.size() - 1 > command.most) {
                throw UsageError("wrong number of words after \"" + words.front() + "\"");
            }
            return command;
        }
    }
    throw UsageError("there is no command \"" + words.front() + "\"");
}

// Settles the command line first, so that a typing mistake is reported before a machine is loaded.
// The locals are destroyed in reverse order: the manager goes first, while the update server and
// the simulated machine are still held here.
void serve(int argc, char** argv) {
    // The letters mostly serve as case labels: only -h also works as a short option, since
    // getopt_long() is given just "h". The empty entry marks the end of the table.
    constexpr option known[] = {
        {"machine", required_argument, nullptr, 'm'}, {"tick", required_argument, nullptr, 't'},
        {"no-changes", no_argument, nullptr, 'n'},    {"updates", required_argument, nullptr, 'u'},
        {"verbose", no_argument, nullptr, 'v'},       {"log-level", required_argument, nullptr, 'l'},
        {"help", no_argument, nullptr, 'h'},          {}};
    Options options;
    for (int option = 0; (option = getopt_long(argc, argv, "h", known, nullptr)) != -1;) {
        switch (option) {
            case 'm':
                options.machine = optarg;
                break;
            case 't':
                options.tick = std::chrono::milliseconds(positiveNumber(optarg));
                break;
            case 'n':
                options.changes = sim::Machine::Changes::Ignored;
                break;
            case 'u':
                options.updatesPort = portNumber(optarg);
                break;
            case 'v':
                options.verbose = true;
                break;
            case 'l':
                Logger::setLevel(logLevel(optarg));
                break;
            case 'h':
                // Leaves before any command is looked up, and main() then returns 0. Options
                // behind this one aren't read.
                return show(std::string("Usage: ") + argv[0] + usage);
            default:
                throw UsageError("");  // getopt has said why
        }
    }
    // GNU getopt_long() moves the plain words behind the options while it reads, so "run 10
    // --verbose" leaves "run" and "10" here.
    Words words(argv + optind, argv + argc);
    if (words.empty()) {
        words = {"run"};
    }
    auto const& command = findCommand(words);
    // From here on words[0] is the first argument of the command. The reference to the command
    // stays valid, as it points into the constant table and not into words.
    words.erase(words.begin());

    // The plug-ins are looked for in the folder of the executable itself, so neither the current
    // directory nor the way the program was called matters.
    auto const plugins = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    checkDescription(options.machine, SAMPLE);
    auto const server = sim::Machine::load(options.machine, options.tick, options.changes);
    std::optional<sim::UpdateServer> updates;
    if (options.updatesPort) {
        updates.emplace(*options.updatesPort);
        // The key goes to the loaded machine, so this can't come before load().
        sim::trustSampleKey(*server);
    }
    ObjectManager manager(plugins);
    command.run(manager, words, options);
}

}  // namespace

// Exit codes are 0 for success, 2 for a wrong command line and 1 for whatever else fails.
// Complaints go to standard error, which keeps them out of a command's output.
int main(int argc, char** argv) {
    auto const complain = [&](std::string const& text) { std::cerr << argv[0] << ": " << text << "\n"; };
    try {
        serve(argc, argv);
        return 0;
    } catch (UsageError const& error) {
        // UsageError is a std::exception too, so its handler has to stand before the general one,
        // or the code would be 1.
        if (*error.what() != '\0') {
            complain(error.what() + std::string("; --help shows what there is"));
        }
        return 2;
    } catch (CmpiStatus const& status) {
        // A status without a message is still reported, in the form that str() gives it.
        complain(status.getMsg().empty() ? status.str() : status.getMsg());
    } catch (std::exception const& error) {
        complain(error.what());
    }
    return 1;
}
