// A library of a test's package that needs another one, and hands the call on to the test program.

extern "C" char const* sample_firmware_version();
extern "C" int test_flash(int argc, char** argv);

extern "C" int relay_flash(int argc, char** argv) {
    return sample_firmware_version() != nullptr ? test_flash(argc, argv) : 1;
}
