// A flash library that tells the test program its own version and that of the library which it was given.

#include <string>

extern "C" char const* library_version();
extern "C" int test_flash(int argc, char** argv);

extern "C" int esxi_flash(int, char** argv) {
    // Tests change this text in the file, so the compiler mustn't fold it into instructions.
    char const* volatile const own = "flash 1";
    std::string versions = std::string(library_version()) + ", " + own;
    char* told[] = {versions.data(), argv[2]};
    return test_flash(2, told);
}

/// The loader keeps the library while the calling thread has this to destroy.
extern "C" void leave_thread_local() {
    thread_local std::string const text;
}
