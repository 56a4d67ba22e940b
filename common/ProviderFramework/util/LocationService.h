#pragma once

#include "Physloc/TRVPhysloc.h"

namespace TRV {

/// Keeps the location service open while it lives. As a member it closes the service also when its owner's
/// constructor throws. It needs libTRVPhysloc only, so adapters can hold one too.
class LocationService {
  public:
    /// What the service is opened with.
    enum Mode : int { PROCESSORS_AND_MEMORY = 2, DEVICES = 255 };

    explicit LocationService(Mode mode = DEVICES) : _mode(mode) { TRVPhysloc::init(_mode); }
    ~LocationService() { TRVPhysloc::close(_mode); }
    LocationService(LocationService const&) = delete;
    LocationService& operator=(LocationService const&) = delete;

  private:
    int const _mode;
};

}  // namespace TRV
