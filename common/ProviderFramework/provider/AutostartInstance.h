#pragma once

#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/provider/Plugin.h"

namespace TRV {

/// The one instance of a plug-in's autostart class: tells the executive whom to poll and how often.
class AutostartInstance : public ManagedInstance {
  public:
    /// `plugin` must live as long as the instance.
    AutostartInstance(Logger const& logger, Plugin const& plugin)
        : ManagedInstance(logger, plugin.autostart), _plugin(plugin) {}

  private:
    void keys(KeyWriter& key) override { key.text("ProviderName", _plugin.provider); }
    void properties(PropertyWriter& property) override {
        property.keys()
            .text("WorkerMethodNameSpace", nameSpace())
            .uint16("WorkerPollInterval", _plugin.interval)
            .uint16("WorkerPollIntervalStagger", _plugin.stagger);
    }

    Plugin const& _plugin;
};

}  // namespace TRV
