#pragma once

#include "Containers.h"
#include "OutputStream.h"

namespace Common {

/// While reports are suppressed, a failed check lets the process go on.
void disableCheckx();
void enableCheckx();

/// Reports go to the streams in the order in which they were added.
void addCheckxStream(SharedPtr<OutputStream> const& stream);
void clearCheckxStreams();

/// Reports and aborts the process. Returns, with false, only while reports are suppressed.
bool checkxFailed(char const* expression, char const* message, char const* file, int line);

}  // namespace Common

#define CHECKX(expression, message) \
    static_cast<void>((expression) || ::Common::checkxFailed(#expression, (message), __FILE__, __LINE__))
