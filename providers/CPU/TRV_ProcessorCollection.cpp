#include "TRV_ProcessorCollection.h"

#include <algorithm>
#include <iterator>

namespace TRV {

namespace {

/// From the best to the worst.
constexpr operationalStatus RANKS[] = {OPSTATUS_OK,       OPSTATUS_UNKNOWN,           OPSTATUS_STOPPED,
                                       OPSTATUS_DEGRADED, OPSTATUS_PREDICTED_FAILURE, OPSTATUS_ERROR};

/// A status without a rank replaces all but an error, and is replaced by whatever follows it.
operationalStatus combine(operationalStatus worst, operationalStatus next) {
    auto const rank = [](operationalStatus status) {
        return std::find(std::begin(RANKS), std::end(RANKS), status);
    };
    bool const stays =
        worst == OPSTATUS_ERROR || (rank(worst) != std::end(RANKS) && rank(next) < rank(worst));
    return stays ? worst : next;
}

}  // namespace

void TRV_ProcessorCollection::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_ProcessorCollection-1");
}

void TRV_ProcessorCollection::properties(PropertyWriter& property) {
    // The worst stands in front of the processors' own.
    std::vector<operationalStatus> statuses = {OPSTATUS_OK};
    eachProcessor(_logger, [&](CPUMRADataObject const& data) {
        statuses.push_back(ask(data, &CPUMRADataObject::getOperationalStatus).value_or(OPSTATUS_UNKNOWN));
        statuses.front() = combine(statuses.front(), statuses.back());
    });
    std::vector<std::string> texts;
    std::transform(statuses.begin(), statuses.end(), std::back_inserter(texts), opstatusToString);

    property.keys()
        .text("Caption", "Processor Package Collection")
        .text("ElementName", className())
        .text("Description", "A collection of processor packages with group aggregate status")
        .uint16s("GroupOperationalStatus", std::vector<uint16_t>(statuses.begin(), statuses.end()))
        .texts("GroupStatusDescriptions", texts);
}

}  // namespace TRV
