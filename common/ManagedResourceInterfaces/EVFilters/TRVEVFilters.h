#pragma once

#include <vector>

#include "Logger/Logger.h"

namespace TRV {

/// The include flags of three collections, as the BMC keeps them in ROM environment variables. All callers in
/// the process share one connection.
class TRVEVFilters {
  public:
    enum Result : int { DONE = 0, INIT_FAILED = 1, NO_CONTROLLER = 2, READ_FAILED = 3, WRITE_FAILED = 4 };

    /// Takes a reference that keeps the connection open. After a failure there is none to drop.
    static int init();
    /// Drops a reference.
    static int close();
    static bool isBMCInit();

    // 16 flags for power supplies, 8 for management processors, 256 for Ethernet ports. All work without a
    // reference. A variable that was never written reads as all set; a failed read empties the vector.
    static int getPSEVFilter(std::vector<bool>* flags);
    static int getMPEVFilter(std::vector<bool>* flags);
    static int getEthEVFilter(std::vector<bool>* flags);
    static int setPSEVFilter(std::vector<bool> const& flags);
    static int setMPEVFilter(std::vector<bool> const& flags);
    static int setEthEVFilter(std::vector<bool> const& flags);

    // What `init` and `close` do.
    static int _bmc_common_initialize();
    static int _bmc_common_destructor();

    /// A reference for the life of a scope or of a member's owner, if there is a usable controller.
    class Reference {
      public:
        Reference() : _result(init()) {}
        /// Logs a failure.
        explicit Reference(Logger const& logger);
        ~Reference();
        Reference(Reference const&) = delete;
        Reference& operator=(Reference const&) = delete;

        bool isHeld() const { return _result == DONE; }

      private:
        int const _result;
    };
};

}  // namespace TRV
