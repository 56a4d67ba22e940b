#include "GroupStatus.h"

#include <vector>

#include "ProviderFramework/model/InstanceWriter.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

void GroupStatus::post(std::string const& className, uint16_t status) {
    _logger.info("Received status update from %s -> %d", className.c_str(), status);
    AutoMutex const lock(&_mutex);
    _statuses[className] = status;
    std::string all;
    for (auto const& [name, value] : _statuses) {
        all += "(" + name + ", " + std::to_string(value) + ") ";
    }
    _logger.info("Group status now %s", all.c_str());
}

void GroupStatus::addTo(CmpiCpp::CmpiInstance& computerSystem) const {
    // The server itself stands in front.
    std::vector<uint16_t> statuses(1);
    std::vector<std::string> classNames = {CLASS_COMPUTER_SYSTEM};
    std::vector<std::string> descriptions(1);
    operationalStatus worst = OPSTATUS_OK;
    {
        AutoMutex const lock(&_mutex);
        for (auto const& [className, value] : _statuses) {
            operationalStatus const status = opstatusFromUint16(value);
            worst = updateWorst(worst, status);
            statuses.push_back(value);
            classNames.push_back(className);
            descriptions.push_back(opstatusToString(status));
        }
    }
    // A part that has stopped or is beyond repair says less of the whole server.
    if (worst == OPSTATUS_STOPPED) {
        worst = OPSTATUS_DEGRADED;
    } else if (worst == OPSTATUS_NON_RECOVERABLE_ERROR) {
        worst = OPSTATUS_ERROR;
    }
    std::string const status = opstatusToString(worst);
    statuses[0] = static_cast<uint16_t>(worst);
    descriptions[0] = worst == OPSTATUS_OK
                          ? status
                          : "One or more of the subsystems that make up this computer system have an "
                            "Operational status value of " +
                                status;

    bool const isKnown = statuses.size() > 1;
    PropertyWriter(computerSystem)
        .uint16s("OperationalStatus", statuses)
        .texts("OperationalStatusClassNames", classNames)
        .texts("StatusDescriptions", descriptions)
        .uint16("HealthState", isKnown ? TRVUtil::opstatusToHealthState(worst) : 0)
        .text("Status", status)
        .dateTime("TimeOfLastStateChange", 0);
}

void AddOpStatusInstanceResult::deliver(CmpiCpp::CmpiInstance const& instance) {
    auto delivered = instance;
    if (instance.getClassName() == CLASS_COMPUTER_SYSTEM) {
        _groupStatus.addTo(delivered);
    }
    _inner.deliver(delivered);
}

}  // namespace TRV
