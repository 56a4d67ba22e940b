/*
 * Forks a child for each part, and the parent turns the child's end into the test's verdict: a
 * signal, SIGALRM among them, or a nonzero exit code fails it.
 */
#include "OwnProcess.h"

#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>

#include "CmpiCpp/CmpiStatus.h"
#include "Machine/Machine.h"

namespace TRV {

namespace {

/// True seconds, and many times what the longest part takes under a sanitizer.
constexpr unsigned HANGS_AFTER = 280;

[[noreturn]] void runAndExit(std::function<void()> const& part) {
    // Sent when the parent dies, so that an aborted run leaves no child behind.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    alarm(HANGS_AFTER);
    try {
        part();
    } catch (CmpiCpp::CmpiStatus const& status) {
        ADD_FAILURE() << status.str();
    } catch (std::exception const& failure) {
        ADD_FAILURE() << failure.what();
    }
    // `exit` runs the exit handlers and static destructors, which `_exit` would skip.
    std::exit(testing::Test::HasFailure() ? EXIT_FAILURE : EXIT_SUCCESS);
}

}  // namespace

void inOwnProcess(std::function<void()> const& part) {
    // Else the child inherits buffered output and prints it a second time at its `exit`.
    std::fflush(nullptr);
    pid_t const child = fork();
    ASSERT_GE(child, 0);
    if (child == 0) {
        runAndExit(part);
    }
    int status = 0;
    ASSERT_EQ(child, waitpid(child, &status, 0));
    ASSERT_FALSE(WIFSIGNALED(status))
        << (WTERMSIG(status) == SIGALRM ? "It hangs" : strsignal(WTERMSIG(status)));
    ASSERT_EQ(EXIT_SUCCESS, WEXITSTATUS(status));
}

void await(std::function<bool()> const& condition) {
    while (!sim::waitFor(condition)) {
    }
}

}  // namespace TRV
