// Unpacks whatever a package may hold: an input with an even first byte is the package, any other the archive
// in it. Everything is written into the working copy of a simulated machine. Run by hand, in this folder:
//   S=../../../platform/simulation
//   clang++ -std=c++20 -g -O1 -fsanitize=fuzzer,address,undefined -fno-sanitize-recover=all -D_GNU_SOURCE \
//       -I../../../common -I$S $S/Machine/*.cpp $S/posix/{Paths,Folders,Descriptors}.cpp \
//       ../Common/String.cpp ../Files.cpp ../job/Unpacker.cpp UnpackFuzzer.cpp -lz -o /tmp/unpackfuzzer
//   U=../../../build/dev/updates seeds=$(mktemp -d)
//   (printf 0; cat $U/sample.pkg) >$seeds/package
//   (printf 1; tail -n +4 $U/unsigned.pkg | gzip -d) >$seeds/archive
//   /tmp/unpackfuzzer -max_total_time=120 -close_fd_mask=1 $seeds

#include <zlib.h>

#include <cstdlib>
#include <nlohmann/json.hpp>

#include "../job/Unpacker.h"
#include "Machine/Machine.h"

namespace fs = std::filesystem;

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size) {
    if (size == 0) {
        return 0;
    }
    // Deeper than the dots of one name can lead: a way out would show, and stay in the working copy.
    static std::string const above = [] {
        std::string path = "/tmp/tdy";
        for (int depth = 0; depth < 90; ++depth) {
            path += "/d";
        }
        return path;
    }();
    static auto const machine = sim::Machine::make(nlohmann::json::object());
    std::string const package = "/var/tdy/package";
    machine->writeFile(package, {data + 1, data + size});
    if (data[0] % 2 != 0) {
        gzFile const file = gzopen(machine->locate(package).c_str(), "wb0");
        gzwrite(file, data + 1, static_cast<unsigned>(size - 1));
        gzclose(file);
    }
    fs::create_directories(machine->locate(above + "/d"));

    TRV::_unpackPackage(package, above + "/d");

    fs::remove_all(machine->locate(above + "/d"));
    if (!fs::is_empty(machine->locate(above)) || fs::exists(machine->locate("/tmp/tgzFile"))) {
        abort();
    }
    return 0;
}
