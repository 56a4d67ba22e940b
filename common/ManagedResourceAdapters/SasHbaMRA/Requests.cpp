/*
 * Turns short descriptions of SCSI, ATA and SMP requests into CSMI pass-through calls.
 * destinationOf addresses the device from a phy entry or a record, and the ask overload for the
 * kind of request fills the structure and sends it. The Reply holds either an error code or the
 * buffer together with a view into it.
 */
#include "ManagedResourceAdapters/SasHbaMRA/Requests.h"

namespace sas {
namespace {

/// Sends a request whose data follow it in one buffer.
template <typename PassThru>
Reply exchange(SasHbaRecord* hba, PassThru const& request, int (*send)(SasHandle*, void*, PassThru*)) {
    Owned<PassThru> buffer(allocate<PassThru>(csmiSizeWithData<PassThru>(request.dataLength)));
    if (!buffer) {
        return Reply(sasFailed);
    }
    *buffer = request;
    if (int const result = send(hba->handle, nullptr, buffer.get())) {
        return Reply(result);
    }
    // The data start right behind the structure. The view covers the length asked for, not the
    // number of bytes the device returned.
    std::span const data(reinterpret_cast<uint8_t const*>(buffer.get() + 1), request.dataLength);
    // Moving the owner leaves the block where it is, so the view stays valid as long as the Reply
    // keeps the buffer.
    return {std::move(buffer), data};
}

}  // namespace

CsmiDestination destinationOf(CsmiPhyEntry const* entry) {
    return {entry->identify.phyIdentifier, entry->portIdentifier, 0, 0, entry->attached.sasAddress};
}

CsmiDestination destinationOf(SasPhyDrvRecord const* drive) {
    // A drive's record holds no port, so the choice is left to the driver.
    return {drive->phyIdentifier, CsmiDestination::anyPort, 0, 0, drive->sasAddress};
}

CsmiDestination destinationOf(SasExpanderRecord const* expander) {
    return {expander->phyIdentifier, expander->portIdentifier, 0, 0, expander->sasAddress};
}

Reply ask(SasHbaRecord* hba, CsmiDestination const& destination, SspRequest const& request) {
    CsmiSspPassThru passThru{};
    passThru.destination = destination;
    passThru.cdbLength = request.cdbLength;
    passThru.cdb = request.cdb;
    passThru.flags = CsmiSspPassThru::read;
    passThru.dataLength = request.dataLength;
    return exchange(hba, passThru, CsmiSasSspPassThru);
}

Reply ask(SasHbaRecord* hba, CsmiDestination const& destination, StpRequest const& request) {
    constexpr uint8_t hostToDevice = 0x27;
    constexpr uint8_t isCommand = 0x80;
    constexpr size_t sectorsAt = 12;
    CsmiStpPassThru passThru{};
    passThru.destination = destination;
    // A register FIS from host to device: its type, the command bit, the command, no features and
    // the low LBA byte. The remaining bytes become zero, which is why the sector count at byte 12
    // is set afterwards.
    passThru.commandFis = {hostToDevice, isCommand, request.command, 0, request.lbaLow};
    passThru.commandFis[sectorsAt] = request.sectors;
    passThru.flags = CsmiStpPassThru::readByPio;
    passThru.dataLength = request.dataLength;
    return exchange(hba, passThru, CsmiSasStpPassThru);
}

// Doesn't use exchange, because request and response have their place inside the structure and no
// data follow it.
Reply ask(SasHbaRecord* hba, CsmiDestination const& destination, SmpRequest const& request) {
    constexpr uint8_t requestFrame = 0x40;
    constexpr size_t phyAt = 9;
    Owned<CsmiSmpPassThru> buffer(allocate<CsmiSmpPassThru>());
    if (!buffer) {
        return Reply(sasFailed);
    }
    buffer->destination = destination;
    buffer->requestLength = request.length;
    buffer->request[0] = requestFrame;
    buffer->request[CsmiSmpPassThru::functionAt] = request.function;
    buffer->request[phyAt] = request.phy;
    if (int const result = CsmiSasSmpPassThru(hba->handle, buffer.get())) {
        return Reply(result);
    }
    // For REPORT GENERAL, a call that succeeds with no response bytes counts as a failure; other
    // functions are passed on as they are.
    if (request.function == request::reportGeneral.function && buffer->responseBytes == 0) {
        return Reply(sasFailed);
    }
    std::span<uint8_t const> const response(buffer->response);
    return {std::move(buffer), response};
}

}  // namespace sas
