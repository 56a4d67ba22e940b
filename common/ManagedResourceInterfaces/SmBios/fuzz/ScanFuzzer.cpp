// Scans whatever the device may deliver. Run by hand, in this folder:
//   clang++ -std=c++20 -g -O1 -fsanitize=fuzzer,address,undefined -fno-sanitize-recover=all \
//       -I../../.. -I../../../../platform/libraries ../Dmi*.cpp ../SmBios.cpp ScanFuzzer.cpp \
//       ../../../../platform/libraries/Logger/Logger.cpp -o /tmp/scanfuzzer
//   mkdir -p /tmp/corpus
//   /tmp/scanfuzzer -runs=1000000 -max_len=4096 -close_fd_mask=1 /tmp/corpus \
//       ../../../../platform/machines/sample/files/vmfs/devices/char/mem

#include "ManagedResourceInterfaces/SmBios/SmBios.h"
#include "ManagedResourceInterfaces/SmBios/SmBiosDevice.h"
#include "ManagedResourceInterfaces/SmBios/testing/SmBiosTable.h"

namespace {

std::string content;

void scan() {
    Logger const logger("fuzz");
    SmBios reader(logger);
    reader.scan();
    reader.print();
}

}  // namespace

// In place of the one that reads the host's device.
std::vector<uint8_t> readSmbiosDevice(char const*, size_t skip) {
    return {content.begin() + static_cast<std::ptrdiff_t>(std::min(skip, content.size())), content.end()};
}

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size) {
    Logger::setLevel(Logger::Level::None);
    content.assign(data, data + size);
    scan();
    // Once more behind a sound entry point: few inputs have the checksums right.
    constexpr size_t entryPointLength = 31;
    std::string const table = content.substr(std::min(size, entryPointLength));
    content = smbios::entryPoint(table.size(), 1) + table;
    scan();
    return 0;
}
