#pragma once

#include "ChangeDetector.h"
#include "elements/Element.h"

namespace TRV {

/// A controller with its cache and its battery. All changes of its hardware are noticed through it.
class TRV_KQArrayController : public ControllerElement {
  public:
    TRV_KQArrayController(Logger const& logger, int controllerNumber, KavrelController* controller);

    /// Brings the controller's last-seen records up to date and alerts what has changed; the first call also
    /// what was wrong before.
    ArrayChanges manageDynamic(ArrayAlerts const& alerts);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    bool _firstCall = true;
};

}  // namespace TRV
