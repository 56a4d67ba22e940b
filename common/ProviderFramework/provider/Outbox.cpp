#include "ProviderFramework/provider/Outbox.h"

#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

std::string describe(std::exception_ptr const& exception) {
    try {
        std::rethrow_exception(exception);
    } catch (CmpiCpp::CmpiStatus const& status) {
        return status.str();
    } catch (std::exception const& failure) {
        return failure.what();
    } catch (...) {
        return "unknown exception";
    }
}

}  // namespace

void Outbox::postStatus(CmpiCpp::CmpiInstance const& collection) {
    add([this, collection](CmpiCpp::CmpiContext const& context) {
        TRVUtil::postStatus(_logger, context, collection);
    });
}

void Outbox::fillAndSend(CmpiCpp::CmpiContext const& context, std::function<void()> const& fill) {
    std::exception_ptr first;
    try {
        fill();
    } catch (...) {
        first = std::current_exception();
    }
    for (Message const& message : _messages) {
        try {
            message(context);
        } catch (...) {
            auto const failure = std::current_exception();
            _logger.error("sending failed: %s", describe(failure).c_str());
            if (first == nullptr) {
                first = failure;
            }
        }
    }
    _messages.clear();
    if (first != nullptr) {
        std::rethrow_exception(first);
    }
}

}  // namespace TRV
