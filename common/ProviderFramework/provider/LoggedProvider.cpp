#include "ProviderFramework/provider/LoggedProvider.h"

#include <string_view>

#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/provider/LoggedResults.h"
#include "ProviderFramework/util/UriMask.h"

namespace TRV {

namespace {

/// How a log line shows an argument.
struct ToText {
    std::string operator()(CmpiCpp::CmpiObjectPath const* path) const { return path->str(); }
    std::string operator()(CmpiCpp::CmpiName const* name) const {
        return name->empty() ? "(none)" : name->str();
    }
    std::string operator()(std::string const* text) const { return *text; }
    std::string operator()(bool flag) const { return flag ? "1" : "0"; }
    std::string operator()(CmpiCpp::CmpiArgs const* args) const {
        std::string text;
        for (uint32_t i = 0; i < args->getArgCount(); ++i) {
            auto const [name, value] = args->getArgAt(i);
            text += ", " + name.str() + "=" + maskUriCredentials(value.str());
        }
        return text;
    }
};

char const* unloadAnswerName(int answer) {
    constexpr char const* NAMES[] = {"okToUnload", "doNotUnloadNow", "neverUnload"};
    return answer >= 0 && answer < std::ssize(NAMES) ? NAMES[answer] : "";
}

}  // namespace

LoggedProvider::LoggedProvider(CmpiCpp::CmpiBroker const& broker, Logger& logger, ProviderFactory factory)
    : _logger(logger) {
    _logger.info("provider cxtor()");
    try {
        _provider = makeProvider(factory, broker, logger);
    } catch (CmpiCpp::CmpiStatus const& failure) {
        _logger.info("provider cxtor exception: %s", failure.str().c_str());
        throw;
    }
    _logger.info("returned from provider cxtor()");
}

LoggedProvider::~LoggedProvider() {
    _logger.info("provider dxtor()");
    _provider.reset();
    _logger.info("returned from provider dxtor()");
}

CMPIBroker* LoggedProvider::getBroker() {
    return _provider->getBroker();
}

void LoggedProvider::around(Call& call, std::function<void()> const& forward) {
    // The texts of paths are dear, and every line below is of this level.
    if (Logger::level() > Logger::Level::Info) {
        return forward();
    }
    std::string arguments;
    auto argument = call.arguments.begin();
    std::string_view format = call.format;
    for (size_t place = 0; (place = format.find("%s")) != std::string_view::npos;) {
        arguments.append(format, 0, place).append(std::visit(ToText(), *argument++));
        format.remove_prefix(place + 2);
    }
    arguments += format;
    _logger.info("%s(%s)", call.operation, arguments.c_str());

    std::optional<LoggedInstanceResult> instances;
    std::optional<LoggedObjectPathResult> paths;
    std::optional<LoggedMethodResult> values;
    if (call.instances != nullptr) {
        call.instances = &instances.emplace(_logger, *call.instances);
    }
    if (call.paths != nullptr) {
        call.paths = &paths.emplace(_logger, *call.paths);
    }
    if (call.values != nullptr) {
        call.values = &values.emplace(_logger, *call.values);
    }

    try {
        forward();
    } catch (CmpiCpp::CmpiStatus const& failure) {
        // The line of this one operation has always lacked its last letter.
        bool const lacksLetter = std::string_view(call.operation) == "enumInstances";
        _logger.info("%s() exception: %s", lacksLetter ? "enumInstance" : call.operation,
                     failure.str().c_str());
        throw;
    }

    if (instances || paths) {
        int const size = instances ? instances->size() : paths->size();
        _logger.info("returned %d object%s from %s()", size, size == 1 ? "" : "s", call.operation);
    } else if (call.unloadAnswer) {
        _logger.info("returned from unloadOK, %s", unloadAnswerName(*call.unloadAnswer));
    } else {
        _logger.info("returned from %s()", call.operation);
    }
}

}  // namespace TRV
