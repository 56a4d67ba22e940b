// A check ends the process in every kind of build.
#undef NDEBUG

#include "Checkx.h"

#include <cassert>
#include <cstdio>

namespace Common {
namespace {

constexpr size_t REPORT_SIZE = 512;

bool suppressed = false;
List<SharedPtr<OutputStream>> streams;

}  // namespace

void disableCheckx() {
    suppressed = true;
}

void enableCheckx() {
    suppressed = false;
}

void addCheckxStream(SharedPtr<OutputStream> const& stream) {
    streams.pushBack(stream);
}

void clearCheckxStreams() {
    streams.clear();
}

bool checkxFailed(char const* expression, char const* message, char const* file, int line) {
    if (suppressed) {
        return false;
    }
    char report[REPORT_SIZE] = {};
    snprintf(report, sizeof report, "CHECKX: Expression %s, %s failed in file %s line number %d\n",
             expression, message, file, line);
    for (auto const& stream : streams) {
        if (stream.get()) {
            stream->writeText(report);
        }
    }
    snprintf(report, sizeof report, "%s, %s", expression, message);
    __assert(report, file, line);
}

}  // namespace Common
