#pragma once

#include <exception>
#include <functional>
#include <utility>
#include <vector>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiInstance.h"
#include "Logger/Logger.h"

namespace TRV {

/// Keeps the alerts and status posts of a worker until the provider's lock is released: sending them calls
/// other providers, and these may ask this one. It holds values only, no pointers into the collection.
class Outbox {
  public:
    explicit Outbox(Logger const& logger) : _logger(logger) {}

    using Message = std::function<void(CmpiCpp::CmpiContext const&)>;
    void add(Message message) { _messages.push_back(std::move(message)); }
    /// The sender must live as long as the provider.
    template <typename Sender, typename Alert>
    void alert(Sender const& sender, Alert alert) {
        add([&sender, alert = std::move(alert)](CmpiCpp::CmpiContext const& context) {
            sender.send(alert, context);
        });
    }
    /// Reports a collection's status, as the instance says it now, to the base server.
    void postStatus(CmpiCpp::CmpiInstance const& collection);

    /// Runs what fills the outbox, then sends everything in order. An exception of either loses nothing: the
    /// rest is sent, and the first exception passes on at the end.
    void fillAndSend(CmpiCpp::CmpiContext const& context, std::function<void()> const& fill);

  private:
    Logger _logger;
    std::vector<Message> _messages;
};

}  // namespace TRV
