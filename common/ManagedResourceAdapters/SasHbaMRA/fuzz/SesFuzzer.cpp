// Reads whatever an enclosure and the devices in it may answer. Run by hand, in this folder:
//   clang++ -std=c++20 -g -O1 -fsanitize=fuzzer,address,undefined -fno-sanitize-recover=all -I../../.. \
//       $(ls ../*.cpp | grep -v HostDevices) SesFuzzer.cpp -o /tmp/sesfuzzer
//   /tmp/sesfuzzer -runs=300000 -max_len=6400 -len_control=20 -close_fd_mask=2

#include <algorithm>
#include <cstdarg>
#include <span>

#include "ManagedResourceAdapters/SasHbaMRA/CsmiAccess.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasHbaMRA.h"

namespace {

constexpr int descriptor = -1;
std::span<uint8_t const> input;

}  // namespace

// In place of the driver. A third of the input is each SES page; every other SCSI request gets its start.
extern "C" int ioctl(int, unsigned long code, ...) {
    if (code != csmiSspPassThru) {
        return -1;
    }
    va_list arguments;
    va_start(arguments, code);
    auto* const request = va_arg(arguments, CsmiSspPassThru*);
    va_end(arguments);
    std::span reply = input;
    if (request->cdb[0] == 0x1C) {
        size_t const third = input.size() / 3;
        reply = input.subspan(third * std::min(request->cdb[2] - 1, 2), third);
    }
    std::copy_n(reply.begin(), std::min<size_t>(reply.size(), request->dataLength),
                reinterpret_cast<uint8_t*>(request + 1));
    return 0;
}

// In place of those that ask the host.
int GetSasHostCount() {
    return 0;
}
int SasGetLogicalDriveMapping(SasHbaRecord*) {
    return 0;
}
char* GetDriveName(SasHbaRecord*, SasPhyDrvRecord* drive) {
    return drive->osDeviceName;
}
void GetHBASlot(SasHbaRecord*, CsmiControllerConfig const*) {}
void TRVPhyslocInit() {}
void TRVPhyslocClose() {}

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size) {
    input = {data, size};
    SasHandle handle{descriptor, 0, {}};
    void* memory = nullptr;
    SasGetMemory(sizeof(SasHbaRecord), &memory);
    auto* const hba = static_cast<SasHbaRecord*>(memory);
    hba->handle = &handle;
    CsmiPhyEntry const entry{};
    SasBoxRecord* const box = NewBox(hba, &entry, {});
    box->carrierSupported = true;
    // The second time it finds the drives of the first.
    for (int update = 0; update < 2; update++) {
        UpdateHba(hba);
        box->explored = true;
        ProcessSes(hba, &entry, box);
        CreateSasLogDrvList(hba, true);
    }
    hba->handle = nullptr;
    FreeHbaData(hba);
    return 0;
}
