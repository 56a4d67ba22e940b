#include "ProviderFramework/provider/PerfmonDecorator.h"

#include <chrono>
#include <ratio>

namespace TRV {

/// Logs the life of a scope, whether it ends well or by an exception.
class PerfmonDecorator::Timing {
  public:
    Timing(Logger const& logger, char const* operation) : _logger(logger), _operation(operation) {}
    ~Timing() {
        using Hundredths = std::chrono::duration<int64_t, std::centi>;
        auto const taken = std::chrono::duration_cast<Hundredths>(Clock::now() - _start).count();
        _logger.info("%s completed in %d.%02ds", _operation, static_cast<int>(taken / 100),
                     static_cast<int>(taken % 100));
    }
    Timing(Timing const&) = delete;
    Timing& operator=(Timing const&) = delete;

  private:
    using Clock = std::chrono::steady_clock;
    Logger const& _logger;
    char const* _operation;
    Clock::time_point const _start = Clock::now();
};

PerfmonDecorator::PerfmonDecorator(CmpiCpp::CmpiBroker const& broker, Logger& logger, ProviderFactory factory)
    : _broker(broker), _logger(logger) {
    _logger.appendLogSource(":perfmon");
    Timing const timing(_logger, "constructor");
    _provider = makeProvider(factory, broker, logger);
}

PerfmonDecorator::~PerfmonDecorator() {
    Timing const timing(_logger, "destructor");
    _provider.reset();
}

void PerfmonDecorator::around(Call& call, std::function<void()> const& forward) {
    Timing const timing(_logger, call.operation);
    forward();
}

}  // namespace TRV
