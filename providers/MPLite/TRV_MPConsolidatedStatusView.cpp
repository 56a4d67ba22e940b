#include "TRV_MPConsolidatedStatusView.h"

#include "MPAlerts.h"

namespace TRV {

namespace {

struct Transition {
    operationalStatus to;
    MPEvent event;
};

constexpr Transition TRANSITIONS[] = {
    {OPSTATUS_OK, EVENT_MP_COLLECTION_OK},
    {OPSTATUS_DEGRADED, EVENT_MP_COLLECTION_DEGRADED},
    {OPSTATUS_ERROR, EVENT_MP_COLLECTION_ERROR},
};

}  // namespace

void TRV_MPConsolidatedStatusView::manageDynamic(AlertQueue const& alerts) {
    _logger.info("TRV_MPConsolidatedStatusView manageDynamic()");
    _logger.info("indicationsEnabled: %d", alerts.isEnabled());
    operationalStatus const status = _group->getStatus().code;
    if (status == _lastStatus) {
        return;
    }
    if (!_firstPass && alerts.isEnabled()) {
        reportChange(status, alerts);
    }
    _lastStatus = status;
    _firstPass = false;
}

void TRV_MPConsolidatedStatusView::reportChange(operationalStatus status, AlertQueue const& alerts) {
    _logger.info("Creating MPIndication object");
    std::string const message =
        "Collection status changed from " + std::to_string(_lastStatus) + " to " + std::to_string(status);
    for (Transition const& transition : TRANSITIONS) {
        if (transition.to == status) {
            alerts.add(makeCollectionAlert(transition.event, getPath().str(), message));
        }
    }
    _logger.info("Done MPIndication sending:%s", message.c_str());
}

void TRV_MPConsolidatedStatusView::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:TRV_MPConsolidatedStatusView:1");
}

void TRV_MPConsolidatedStatusView::properties(PropertyWriter& property) {
    std::vector<std::string> classNames;
    std::vector<std::string> paths;
    std::vector<uint16_t> statuses;
    std::vector<bool> included;
    for (auto const& member : _members) {
        classNames.emplace_back(member->className());
        paths.push_back(member->getPath().str());
        statuses.push_back(member->getOpStatus().code);
        included.push_back(member->isIncluded());
    }
    property.keys()
        .text({"ElementName", "Caption"}, "Consolidated Status View for " + std::string(_group->className()))
        .uint16("GroupOperationalStatus", _group->getStatus().code)
        .text("GroupCreationClassName", _group->className())
        .texts("MemberCreationClassNames", classNames)
        .texts("MemberObjectPaths", paths)
        .uint16s("MemberOperationalStatus", statuses)
        .booleans("MemberStatusIncluded", included);
}

}  // namespace TRV
