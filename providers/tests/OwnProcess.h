#pragma once

#include <functional>

namespace TRV {

/// Runs a part of a test in a process of its own, which ends by `exit`. A failure in it, a crash, a
/// sanitizer's finding and a hang each fail the test. The process of the tests itself never loads a plug-in
/// or starts a thread.
void inOwnProcess(std::function<void()> const& part);

/// Waits as long as it takes: `inOwnProcess` tells a hang.
void await(std::function<bool()> const& condition);

}  // namespace TRV
