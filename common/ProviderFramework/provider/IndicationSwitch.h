#pragma once

#include <atomic>

#include "CmpiCpp/CmpiProvider.h"

namespace TRV {

/// The indication operations of a provider: the object manager switches its alerts on and off, and every
/// filter is accepted.
class IndicationSwitch : public CmpiCpp::CmpiIndicationProvider {
  public:
    void authorizeFilter(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                         CmpiCpp::CmpiObjectPath const& classPath, std::string const& owner) override;
    void mustPoll(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                  CmpiCpp::CmpiObjectPath const& classPath) override;
    void activateFilter(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                        CmpiCpp::CmpiObjectPath const& classPath, bool firstActivation) override;
    void deactivateFilter(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                          CmpiCpp::CmpiObjectPath const& classPath, bool lastActivation) override;
    void enableIndications(CmpiCpp::CmpiContext const&) override;
    void disableIndications(CmpiCpp::CmpiContext const&) override;

  protected:
    IndicationSwitch();
    ~IndicationSwitch() override;

    bool indicationsEnabled() const { return _enabled; }
    /// Whether the heartbeats' flag file was there when the provider was made.
    bool heartBeatsEnabled() const { return _heartBeats; }

  private:
    std::atomic<bool> _enabled{false};
    bool const _heartBeats;
};

}  // namespace TRV
