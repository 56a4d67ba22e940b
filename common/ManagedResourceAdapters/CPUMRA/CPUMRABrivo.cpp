/*
 * Builds the list of processors once from the SMBIOS table and hands it out as copies, while
 * keeping their health up to date from the BMC's event log. The constructor fills the list, so a
 * walk afterwards never touches the table. A walk starts with `getFirstData`, which first polls
 * the log and marks processors that new entries name; `getNextData` merely moves on. The list and
 * the last log entry read are shared between calls, so marks and the reading position last as long
 * as the adapter.
 */
#include <algorithm>
#include <optional>

#include "Announced.h"
#include "ManagedResourceAdapters/CPUMRA/CPUMRA.h"
#include "ManagedResourceAdapters/CPUMRA/WithBmc.h"
#include "ManagedResourceAdapters/DataList.h"
#include "ManagedResourceInterfaces/SmBios/SmBios.h"
#include "ZMLtext/ZMLtext.h"

namespace {

/// The first structure that has the handle in this member, or null.
template <typename Structure, typename Member>
Structure const* withHandle(std::vector<Structure*> const& structures, Member member, uint16_t handle) {
    // A linear search is enough for a handful of structures. A handle that no structure carries
    // gives null, which callers take as "no such record".
    auto const found = std::find_if(structures.begin(), structures.end(),
                                    [&](Structure const* structure) { return structure->*member == handle; });
    return found != structures.end() ? *found : nullptr;
}

/// Nothing past the end of the log, and when it can't be read.
std::optional<BMC_ZML_entry> readEntry(BMC_t& bmc, int32_t number) {
    // The log's end is told by the number that comes back in the entry, not by the return code, so
    // both are checked.
    constexpr int32_t PAST_THE_END = -1;
    BMC_ZML_entry entry = {};
    entry.number = number;
    if (BMC_ZML_get_entry(&bmc, &entry, 0) != 0 || entry.number == PAST_THE_END) {
        return std::nullopt;
    }
    return entry;
}

bool isSame(BMC_ZML_entry const& one, BMC_ZML_entry const& other) {
    return one.severity == other.severity && one.eventClass == other.eventClass && one.code == other.code &&
           std::equal(std::begin(one.data), std::end(one.data), std::begin(other.data));
}

/// Only such an entry has a socket and a slot as its first data bytes.
bool namesFailingProcessor(BMC_ZML_entry const& entry) {
    // Severity 9 is the lowest that counts: 8 is passed over, as are other classes and codes,
    // whose data bytes may mean something else.
    constexpr uint16_t CLASS_PROCESSOR = 5;
    constexpr uint8_t HIGHEST_HARMLESS_SEVERITY = 8;
    return entry.eventClass == CLASS_PROCESSOR && entry.severity > HIGHEST_HARMLESS_SEVERITY &&
           (entry.code == 1 || entry.code == 2);
}

class CPUMRABrivo final : public CPUMRA {
  public:
    explicit CPUMRABrivo(Logger const& logger) : _logger(announced(logger, "CPUMRA")) { buildList(); }

    int getFirstData(bool, CPUMRADataObject& data) override {
        _logger.info("getFirstData()");
        // The result is ignored on purpose: without a connection the walk still runs, with the
        // statuses found earlier.
        withBmc([this](BMC_t& bmc) { checkLog(bmc); });
        return _cpus.first(data);
    }
    int getNextData(bool, CPUMRADataObject& data) override {
        _logger.info("getNextData()");
        return _cpus.next(data);
    }
    int commitSet(CPUMRADataObject&) override { return 0; }

  private:
    void buildList();
    void checkLog(BMC_t& bmc);
    void markFailing(uint8_t socket, uint8_t slot);

    DataList<CPUMRADataObject> _cpus;
    Logger _logger;
    std::optional<BMC_ZML_entry> _lastEntry;
};

void CPUMRABrivo::buildList() {
    // When the scan fails the list stays empty, and the first call of a walk reports the end.
    SmBios table(_logger);
    if (table.scan() != 0) {
        return;
    }
    std::vector<DmiProcessor*> processors;
    table.getProcessors(processors);
    _logger.info("processor # %zu", processors.size());
    std::vector<DmiQZTCPUInfo*> oemRecords;
    table.getOrvaneCPUInfo(oemRecords);
    _logger.info("cpuinfo # %zu", oemRecords.size());
    std::vector<DmiCache*> caches;
    table.getCaches(caches);

    uint32_t number = 0;
    for (DmiProcessor const* const processor : processors) {
        if (!processor->socketPopulated) {
            continue;
        }
        // The number grows for populated sockets alone: with sockets 2 and 4 filled, they become 1
        // and 2. The reference holds until the next record is added, so the caches are added
        // within the same turn.
        CPUMRADataObject& cpu = _cpus.records.emplace_back(
            _logger, ++number, *processor,
            withHandle(oemRecords, &DmiQZTCPUInfo::type4Handle, processor->_handle));
        for (uint16_t const handle :
             {processor->l1CacheHandle, processor->l2CacheHandle, processor->l3CacheHandle}) {
            DmiCache const* const cache = withHandle(caches, &DmiCache::_handle, handle);
            if (cache != nullptr && cache->installedSize != 0) {
                cpu._caches.emplace_back(*cache, static_cast<uint32_t>(processor->cpuStatus));
            }
        }
    }
    _logger.info("_cpus # %zu", _cpus.records.size());
}

void CPUMRABrivo::checkLog(BMC_t& bmc) {
    // The log grows for years and is checked at every poll, so only what is new is read. When the last entry
    // isn't there as it was, the log has been cleared, and all of it is new.
    if (_lastEntry) {
        auto const again = readEntry(bmc, _lastEntry->number);
        if (!again || !isSame(*again, *_lastEntry)) {
            _lastEntry.reset();
        }
    }
    // With entry 1 as the last one read, this asks for 2 next; with none, it starts at 0. A
    // cleared log takes no mark back, and reading an entry twice merely sets the same status
    // again.
    while (auto const entry = readEntry(bmc, _lastEntry ? _lastEntry->number + 1 : 0)) {
        char text[300];
        ZML_parse_entry(&*entry, text, sizeof text);
        if (namesFailingProcessor(*entry)) {
            markFailing(entry->data[0], entry->data[1]);
        }
        _lastEntry = entry;
    }
}

void CPUMRABrivo::markFailing(uint8_t socket, uint8_t slot) {
    for (CPUMRADataObject& cpu : _cpus.records) {
        // An unknown number is 255 here as in the log.
        uint32_t ownSocket = 0;
        // The getters' results can be ignored, since they write 255 even when they return 1.
        uint32_t ownSlot = 0;
        cpu.getSocketId(ownSocket);
        cpu.getSlotId(ownSlot);
        if (ownSocket == socket && ownSlot == slot) {
            cpu.setOperationalStatus(TRV::OPSTATUS_PREDICTED_FAILURE);
            return;
        }
    }
}

}  // namespace

CPUMRA::~CPUMRA() = default;

CPUMRA* cpuMRAFactory(Logger& logger) {
    return new CPUMRABrivo(logger);
}
