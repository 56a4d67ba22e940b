#pragma once

#include <cstdint>
#include <mutex>
#include <type_traits>

#include "Brivo/brivo.h"

/// The connection to the BMC that the users of one library share: the first reference opens it, the last
/// closes it. Each library has its own, as a `constinit` variable. Nothing of it is destroyed at exit, when
/// threads may still use it.
class SharedBmc {
  public:
    /// For `BMC_open`.
    enum Mode : int { VARIABLES_AND_LOG = 97, SENSORS_AND_FRUS = 98 };

    constexpr explicit SharedBmc(Mode mode) : _mode(mode) {}

    /// Takes a reference, also when the connection can't be opened: the next one tries again. 0, or the code
    /// of `BMC_open`. `opened` gets a connection that is new, before anybody else can use it.
    template <typename Opened>
    int acquire(Opened const& opened) {
        std::lock_guard const lock(_mutex);
        if (!_isOpen) {
            if (int const result = BMC_open(&_bmc, 0, _mode); result != 0) {
                ++_references;
                return result;
            }
            try {
                opened(_bmc);
            } catch (...) {
                BMC_close(&_bmc);
                throw;
            }
            _isOpen = true;
        }
        ++_references;
        return 0;
    }
    int acquire() {
        return acquire([](BMC_t&) {});
    }
    /// Without a reference nothing happens.
    void release() {
        std::lock_guard const lock(_mutex);
        if (_references > 0 && --_references == 0 && _isOpen) {
            BMC_close(&_bmc);
            _isOpen = false;
        }
    }

    /// A reference for the life of a scope or of a member's owner.
    class Reference {
      public:
        template <typename... Opened>
        explicit Reference(SharedBmc& shared, Opened const&... opened)
            : _shared(shared), _result(shared.acquire(opened...)) {}
        ~Reference() { _shared.release(); }
        Reference(Reference const&) = delete;
        Reference& operator=(Reference const&) = delete;

        /// That of `acquire`.
        int result() const { return _result; }

      private:
        SharedBmc& _shared;
        int const _result;
    };

    /// The connection for one thread alone, for the life of a scope. No reference is taken or dropped inside
    /// it.
    class Use {
      public:
        explicit Use(SharedBmc& shared)
            : _lock(shared._mutex), _bmc(shared._isOpen ? &shared._bmc : nullptr) {}

        /// Null when the connection isn't open.
        BMC_t* get() const { return _bmc; }

      private:
        std::lock_guard<std::mutex> const _lock;
        BMC_t* const _bmc;
    };

  private:
    Mode const _mode;
    std::mutex _mutex;
    BMC_t _bmc = {};
    int32_t _references = 0;
    bool _isOpen = false;
};

static_assert(std::is_trivially_destructible_v<SharedBmc>);
