#pragma once

#include <cstdint>

#include "Logger/Logger.h"

/// Carries requests to the server's management processor and brings back its responses. Both begin with an
/// 8-byte header; numbers are little-endian.
class MPIFMRI {
  public:
    explicit MPIFMRI(Logger&) {}

    bool openMP();
    /// True when the response buffer was filled.
    bool getResponse(unsigned short command, void* request, unsigned int requestSize, void* response,
                     unsigned int responseSize);
    void closeMP();

  private:
    bool _open = false;
};
