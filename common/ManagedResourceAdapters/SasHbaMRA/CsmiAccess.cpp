/*
 * Turns typed requests into ioctl calls on the control devices of SAS adapters, and finds and
 * opens those adapters. A request passes from its public function through send, which checks its
 * size against a table and fills in the header, to SasDeviceIoControl, which adds the handle's
 * adapter number and folds the driver's return code into the result. Handles come from
 * OpenSasHandle, directly or through SasGetNextHba, and end in CloseSasHandle. The enumeration is
 * shared by the whole process, so SasRestartEnumeration has to come before a second walk over the
 * adapters.
 */
#include "ManagedResourceAdapters/SasHbaMRA/CsmiAccess.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <charconv>
#include <cstdlib>
#include <optional>
#include <string>
#include <vector>

#include "ManagedResourceAdapters/SasHbaMRA/Support.h"
#include "OwnedFile.h"

using namespace sas;

// ---- Memory

int SasGetMemory(size_t size, void** memory) {
    *memory = std::calloc(1, size);
    return *memory ? 0 : sasFailed;
}

void* SasFreeMemory(void* memory) {
    std::free(memory);
    return nullptr;
}

// ---- Handles

namespace {

constexpr char const* controlDevices[] = {"/dev/mptctl_sas", "/dev/mpt2ctl"};
/// The driver behind the first control device lists its adapters here. The other's are numbered from 0.
constexpr char adapterFolder[] = "/proc/mpt";
constexpr std::string_view adapterPrefix = "ioc";

// One walk over the adapters. Indices below the size of the list belong to the first control
// device, the rest up to the total to the second.
struct Enumeration {
    uint32_t total;
    std::vector<std::string> listed;
    uint32_t next = 0;
};
// Never destroyed: a request may be at work while the process ends.
auto& enumeration = *new std::optional<Enumeration>;

// Without the folder the list stays empty, and every index then goes to the second control device.
std::vector<std::string> listedAdapters() {
    std::vector<std::string> names;
    OwnedFolder const folder(opendir(adapterFolder));
    while (dirent const* entry = folder ? readdir(folder.get()) : nullptr) {
        if (std::string_view(entry->d_name).starts_with(adapterPrefix)) {
            names.emplace_back(entry->d_name);
        }
    }
    // The folder is read in no promised order; sorting gives the same names the same indices each
    // time.
    std::ranges::sort(names);
    return names;
}

// With two adapters listed, index 1 opens the second name, and index 2 becomes adapter 0 of the
// second control device.
int openAdapter(std::vector<std::string> const& listed, uint32_t index, SasHandle** handle) {
    if (index >= listed.size()) {
        return OpenSasHandle(1, index - static_cast<uint32_t>(listed.size()), handle);
    }
    std::string const& name = listed[index];
    uint32_t number = 0;
    // The number comes from the name and not from the index, as the listed numbers may have gaps:
    // ioc3 gives 3 wherever it stands. A name without a digit after the prefix fails.
    if (std::from_chars(name.data() + adapterPrefix.size(), name.data() + name.size(), number).ec !=
        std::errc()) {
        return sasFailed;
    }
    return OpenSasHandle(0, number, handle);
}

}  // namespace

int OpenSasHandle(uint32_t controlDevice, uint32_t adapterNumber, SasHandle** handle) {
    *handle = nullptr;
    auto* const opened = controlDevice < std::size(controlDevices) ? allocate<SasHandle>() : nullptr;
    if (!opened) {
        return sasFailed;
    }
    // Must be set before the first request, since SasDeviceIoControl copies it into the header.
    opened->adapterNumber = adapterNumber;
    opened->descriptor = open(controlDevices[controlDevice], O_RDONLY | O_CLOEXEC);
    CsmiControllerConfig config{};
    // Opening the shared control device proves nothing about a single adapter, so a configuration
    // request checks that this number answers. After a failed open the descriptor is negative, and
    // CloseSasHandle only frees the block.
    if (opened->descriptor < 0 || CsmiSasGetControllerConfig(opened, &config) != 0) {
        CloseSasHandle(opened);
        return sasFailed;
    }
    *handle = opened;
    return 0;
}

int CloseSasHandle(SasHandle* handle) {
    if (handle && handle->descriptor >= 0) {
        close(handle->descriptor);
    }
    SasFreeMemory(handle);
    return 0;
}

void SasRestartEnumeration() {
    enumeration.reset();
}

// An adapter that fails to open is passed over but uses up its index: if 0 fails and 1 opens, the
// caller gets 1. If all that remain fail, the handle is null and the result is that of the last
// attempt; with none left to try it is 0.
int SasGetNextHba(SasHandle* /*previous*/, SasHandle** handle, uint32_t* hbaIndex, int hostCount) {
    *handle = nullptr;
    *hbaIndex = 0;
    if (!enumeration) {
        enumeration = Enumeration{static_cast<uint32_t>(std::max(hostCount, 0)), listedAdapters()};
    }
    int result = 0;
    while (hostCount > 0 && enumeration->next < enumeration->total) {
        // Advanced before the attempt, so the next call doesn't try a failing adapter again.
        uint32_t const index = enumeration->next++;
        result = openAdapter(enumeration->listed, index, handle);
        if (result == 0) {
            *hbaIndex = index;
            break;
        }
    }
    return result;
}

// ---- Requests

int SasDeviceIoControl(SasHandle* handle, uint32_t code, CsmiHeader* buffer, uint32_t /*size*/,
                       uint32_t* /*bytesReturned*/) {
    buffer->controllerNumber = handle->adapterNumber;
    buffer->direction = 0;
    int const result = ioctl(handle->descriptor, code, buffer);
    // The ioctl can succeed while the driver reports a failure in the header, so both are checked.
    // The code is cleared in send; whoever calls this directly has to clear it first.
    return result == 0 && buffer->returnCode != 0 ? sasFailed : result;
}

namespace {

constexpr uint32_t timeoutSeconds = 60;

/// With the size that a request has before any drives, identifiers or data.
constexpr std::pair<CsmiCode, uint32_t> requests[] = {
    {csmiGetDriverInfo, 196},     {csmiGetControllerConfig, 200}, {csmiGetControllerStatus, 56},
    {csmiGetRaidInfo, 120},       {csmiGetRaidConfig, 56},        {csmiGetPhyInfo, 2072},
    {csmiSmpPassThru, 2084},      {csmiSspPassThru, 364},         {csmiStpPassThru, 160},
    {csmiGetSataSignature, 44},   {csmiGetScsiAddress, 40},       {csmiGetDeviceAddress, 40},
    {csmiGetConnectorInfo, 1172}, {csmiGetLocation, 28},          {csmiGetCarrierInfo, 56},
    {csmiReadI2C, 540},
};

template <CsmiCode code>
constexpr uint32_t sizeOf = lookUp(requests, code, 0);

template <CsmiCode code, typename Buffer>
int send(SasHandle* handle, Buffer* buffer, uint32_t size) {
    if (size < sizeOf<code>) {
        return sasFailed;
    }
    buffer->header.timeout = timeoutSeconds;
    buffer->header.returnCode = 0;
    // The length leaves out the 20 bytes of the header: a controller status request of 56 bytes
    // says 36.
    buffer->header.length = size - sizeof(CsmiHeader);
    return SasDeviceIoControl(handle, code, &buffer->header, size, nullptr);
}

template <CsmiCode code, typename Buffer>
int send(SasHandle* handle, Buffer* buffer) {
    // Stops the build if a structure's layout drifts from the size in the table.
    static_assert(sizeof(Buffer) == sizeOf<code>);
    return send<code>(handle, buffer, sizeOf<code>);
}

// The size follows from dataLength, which the caller sets first: an SSP request with 512 bytes of
// data goes out as 364 + 512 = 876, and the buffer needs that much room.
template <CsmiCode code, typename PassThru>
int sendWithData(SasHandle* handle, PassThru* buffer) {
    static_assert(csmiSizeWithData<PassThru>(0) == sizeOf<code>);
    return send<code>(handle, buffer, sizeOf<code> + buffer->dataLength);
}

}  // namespace

int CsmiSasGetDriverInfo(SasHandle* handle, CsmiDriverInfo* buffer) {
    return send<csmiGetDriverInfo>(handle, buffer);
}
int CsmiSasGetControllerConfig(SasHandle* handle, CsmiControllerConfig* buffer) {
    return send<csmiGetControllerConfig>(handle, buffer);
}
int CsmiSasGetControllerStatus(SasHandle* handle, CsmiControllerStatus* buffer) {
    return send<csmiGetControllerStatus>(handle, buffer);
}
int CsmiSasGetRaidInfo(SasHandle* handle, CsmiRaidInfo* buffer) {
    return send<csmiGetRaidInfo>(handle, buffer);
}
// The size, from CsmiRaidConfig::sizeFor, tells the driver how many drives fit: two need 56 + 2 *
// 136 = 328 bytes. Below 56 the request fails without reaching the driver.
int CsmiSasGetRaidConfig(SasHandle* handle, CsmiRaidConfig* buffer, uint32_t size) {
    return send<csmiGetRaidConfig>(handle, buffer, size);
}
int CsmiSasGetPhyInfo(SasHandle* handle, CsmiPhyInfo* buffer) {
    return send<csmiGetPhyInfo>(handle, buffer);
}
int CsmiSasGetSataSignature(SasHandle* handle, CsmiSataSignature* buffer) {
    return send<csmiGetSataSignature>(handle, buffer);
}
int CsmiSasGetScsiAddress(SasHandle* handle, CsmiAddress* buffer) {
    return send<csmiGetScsiAddress>(handle, buffer);
}
int CsmiSasGetDeviceAddress(SasHandle* handle, CsmiAddress* buffer) {
    return send<csmiGetDeviceAddress>(handle, buffer);
}
int CsmiSasGetConnectorInfo(SasHandle* handle, CsmiConnectorInfo* buffer) {
    return send<csmiGetConnectorInfo>(handle, buffer);
}
int CsmiSasGetLocation(SasHandle* handle, CsmiLocation* buffer, uint32_t size) {
    return send<csmiGetLocation>(handle, buffer, size);
}
int CsmiSasGetGlimCarrierInfo(SasHandle* handle, CsmiCarrierInfo* buffer) {
    return send<csmiGetCarrierInfo>(handle, buffer);
}
int CsmiSasReadI2C(SasHandle* handle, CsmiReadI2C* buffer) {
    return send<csmiReadI2C>(handle, buffer);
}

// A failure of the driver takes precedence; sasRejected means that the request got through but the
// connection or the SMP function result reports an error.
int CsmiSasSmpPassThru(SasHandle* handle, CsmiSmpPassThru* buffer) {
    int const result = send<csmiSmpPassThru>(handle, buffer);
    bool const rejected = buffer->connectionStatus != 0 || buffer->response[CsmiSmpPassThru::resultAt] != 0;
    return result == 0 && rejected ? sasRejected : result;
}

int CsmiSasSspPassThru(SasHandle* handle, void* /*reserved*/, CsmiSspPassThru* buffer) {
    int const result = sendWithData<csmiSspPassThru>(handle, buffer);
    bool const rejected = buffer->connectionStatus != 0 || buffer->scsiStatus != 0;
    return result == 0 && rejected ? sasRejected : result;
}

// Unlike the SSP request, this one doesn't turn a connection status into sasRejected; that status
// and the status FIS stay in the buffer for the caller.
int CsmiSasStpPassThru(SasHandle* handle, void* /*reserved*/, CsmiStpPassThru* buffer) {
    return sendWithData<csmiStpPassThru>(handle, buffer);
}
