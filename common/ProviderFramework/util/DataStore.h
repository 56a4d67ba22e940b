#pragma once

#include <cstdint>
#include <ctime>
#include <memory>
#include <string>

namespace TRV {

/// Small settings that outlive a restart: single words by keys that are single words, 1 to 1023 characters
/// each.
class DataStore {
  public:
    virtual ~DataStore();

    /// 0 when the value is on disk, 1 when it couldn't be stored; the store then keeps what it had.
    virtual int storeString(std::string const& key, std::string const& value) = 0;
    /// Empty when there is no such key.
    virtual std::string fetchString(std::string const& key) = 0;
    /// False when the key is gone, or never was; true on failure.
    virtual bool remove(std::string const& key) = 0;
    virtual bool exists(std::string const& key) = 0;

    virtual int storeUint64(std::string const& key, uint64_t value) = 0;
    /// 0 when there is no such number.
    virtual uint64_t fetchUint64(std::string const& key) = 0;
    virtual int storeTimeT(std::string const& key, time_t value) = 0;
    /// -1 when there is no such time.
    virtual time_t fetchTimeT(std::string const& key) = 0;
    virtual int storeBool(std::string const& key, bool value) = 0;
    /// False when there is no such flag.
    virtual bool fetchBool(std::string const& key) = 0;
};

/// Why a store can't be opened.
struct DataStoreError {
    std::string message;
};

/// Opens the store of that name, and creates it when there is none. Throws DataStoreError.
std::unique_ptr<DataStore> makeDataStore(std::string const& name);

}  // namespace TRV
