#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>

#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelCTUArray.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelControllerData.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelEnclosure.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelLogicalDisk.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalDisk.h"

class KavrelControllerPrivateData;
class KavrelEventMonitor;

/// A controller's records as shared values that never change. None is null. Keep the pointer for as long as
/// you read what it points to: the next refresh lets go of it.
struct KavrelRecords {
    template <typename Value>
    using Shared = std::shared_ptr<Value const>;

    Shared<KavrelControllerData> data;
    Shared<KavrelPhysicalDisks> physicalDisks;
    Shared<KavrelLogicalDisks> logicalDisks;
    Shared<KavrelEnclosures> enclosures;
    Shared<KavrelCTUArrays> arrays;
};

/// One array controller: what its latest refresh found, and what the provider saw last. One thread at a time
/// may refresh it; all else is for any thread.
class KavrelController {
  public:
    template <typename Value>
    using Shared = KavrelRecords::Shared<Value>;

    enum RefreshResult { Refreshed = 0, RefreshFailed = 3 };

    KavrelController();
    explicit KavrelController(Logger const&);
    virtual ~KavrelController();
    KavrelController(KavrelController const&) = delete;
    KavrelController& operator=(KavrelController const&) = delete;

    /// Reads the controller at the seed's address; all of it when the monitor has counted significant events.
    /// After a failure the seed is the current record, and vectors and counters are as they were.
    int updateAll(KavrelEventMonitor* monitor, KavrelControllerData const& seed);

    /// The records of one refresh, without a copy.
    KavrelRecords current() const;
    KavrelControllerData getKQData() const { return *current().data; }
    KavrelPhysicalDisks getAllPhysicalDisks() const { return *current().physicalDisks; }
    KavrelLogicalDisks getAllLogicalDisks() const { return *current().logicalDisks; }
    KavrelEnclosures getAllEnclosures() const { return *current().enclosures; }
    void getCTUArrays(KavrelCTUArrays& out) const { out = *current().arrays; }
    /// The data disks, then the spares.
    static KavrelPhysicalDisks CTUArrayToPhysicals(KavrelCTUArray const&);
    bool getSupportsGlimCarrierAuthentication() const;
    /// Whether the current records lack a logical or physical disk because it didn't answer.
    bool missesDisks() const;

    /// What the provider stored, without a copy.
    KavrelRecords lastSeen() const;
    void getLastKQData(KavrelControllerData& out) const { out = *lastSeen().data; }
    KavrelPhysicalDisks getLastAllPhysicalDisks() const { return *lastSeen().physicalDisks; }
    void getLastLogicalDisks(KavrelLogicalDisks& out) const { out = *lastSeen().logicalDisks; }
    KavrelEnclosures getLastAllEnclosures() const { return *lastSeen().enclosures; }
    void getLastCTUArrays(KavrelCTUArrays& out) const { out = *lastSeen().arrays; }

    /// Each takes a value, or a shared one (not null) as `current` gives it.
    template <typename Value>
    void setLastKQData(Value value) {
        _setLast(_lastSeen.data, std::move(value));
    }
    template <typename Value>
    void setLastAllPhysicalDisks(Value value) {
        _setLast(_lastSeen.physicalDisks, std::move(value));
    }
    template <typename Value>
    void setLastLogicalDisks(Value value) {
        _setLast(_lastSeen.logicalDisks, std::move(value));
    }
    template <typename Value>
    void setLastAllEnclosures(Value value) {
        _setLast(_lastSeen.enclosures, std::move(value));
    }
    template <typename Value>
    void setLastCTUArrays(Value value) {
        _setLast(_lastSeen.arrays, std::move(value));
    }

    /// A counter rises after the records are in place: read it first, then the records, and store the value
    /// that you acted on as consumed.
    uint32_t getDiskVectorCount() const { return _diskVector.raised; }
    uint32_t getConsumedDiskVectorCount() const { return _diskVector.consumed; }
    void setConsumedDiskVectorCount(uint32_t count) { _diskVector.consumed = count; }
    uint32_t getControllerDataCount() const { return _controllerData.raised; }
    uint32_t getConsumedControllerDataCount() const { return _controllerData.consumed; }
    void setConsumedControllerDataCount(uint32_t count) { _controllerData.consumed = count; }
    /// Never rises.
    uint32_t getCTUArrayVectorCount() const { return _ctuArrayVector.raised; }
    uint32_t getConsumedCTUArrayVectorCount() const { return _ctuArrayVector.consumed; }
    void setConsumedCTUArrayVectorCount(uint32_t count) { _ctuArrayVector.consumed = count; }
    /// Rises with the refreshes that follow significant events, and with those in which a disk comes or goes.
    uint32_t getPossibleSignificantDiskVectorChangeCount() const { return _significantChange.raised; }
    uint32_t getConsumedPossibleSignificantDiskVectorChangeCount() const {
        return _significantChange.consumed;
    }
    void setConsumedPossibleSignificantDiskVectorChangeCount(uint32_t count) {
        _significantChange.consumed = count;
    }

    /// These make the lights of the drives blink, and those of no others. 0, or -1.
    int identifyAllPhysicalDisks(uint32_t duration) const;
    int identifyPhysicalDisks(KavrelPhysicalDisks const&, uint32_t duration) const;
    int identifyLogicalDisks(KavrelLogicalDisks const&, uint32_t duration) const;

  private:
    struct Counter {
        std::atomic<uint32_t> raised = 0;
        /// Differs from the counter at first, so that the first look finds a change.
        std::atomic<uint32_t> consumed = UINT32_MAX;
    };

    template <typename Value>
    void _setLast(Shared<Value>& last, std::type_identity_t<Shared<Value>> value) {
        std::lock_guard const lock(_lastValueMutex);
        last.swap(value);
    }
    template <typename Value>
    void _setLast(Shared<Value>& last, Value value) {
        _setLast(last, std::make_shared<Value const>(std::move(value)));
    }

    KavrelControllerPrivateData& _background_page() { return *_background; }
    /// For the holder of the page mutex, and for the refresher, who alone replaces it.
    KavrelControllerPrivateData const& _foreground_page() const { return *_foreground; }
    void _setKQData(KavrelControllerData const&);
    /// Makes the background page, the record and the page's vectors current, all at once.
    void _flip_private_data(KavrelControllerData record);
    template <typename Blink>
    int _identify(Blink const&) const;

    kavrel::ClassLog _log;
    /// The refresher's own.
    std::unique_ptr<KavrelControllerPrivateData> const _background;

    /// Guards the foreground page and the current records.
    std::mutex mutable _pageMutex;
    Shared<KavrelControllerPrivateData> _foreground;
    KavrelRecords _current;

    std::mutex mutable _lastValueMutex;
    KavrelRecords _lastSeen;

    Counter _diskVector;
    Counter _controllerData;
    Counter _ctuArrayVector;
    Counter _significantChange;
};
