#include "ProviderFramework/provider/IndicationSwitch.h"

#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiObjectPath;

IndicationSwitch::IndicationSwitch() : _heartBeats(TRVUtil::HeartBeatIndicationsEnabled()) {}

IndicationSwitch::~IndicationSwitch() = default;

void IndicationSwitch::authorizeFilter(CmpiContext const&, CMPISelectExp const*, std::string const&,
                                       CmpiObjectPath const&, std::string const&) {}

void IndicationSwitch::mustPoll(CmpiContext const&, CMPISelectExp const*, std::string const&,
                                CmpiObjectPath const&) {}

void IndicationSwitch::activateFilter(CmpiContext const&, CMPISelectExp const*, std::string const&,
                                      CmpiObjectPath const&, bool) {
    _enabled = true;
}

void IndicationSwitch::deactivateFilter(CmpiContext const&, CMPISelectExp const*, std::string const&,
                                        CmpiObjectPath const&, bool) {}

void IndicationSwitch::enableIndications(CmpiContext const&) {
    _enabled = true;
}

void IndicationSwitch::disableIndications(CmpiContext const&) {
    _enabled = false;
}

}  // namespace TRV
