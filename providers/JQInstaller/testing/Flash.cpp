// A flash library for tests: it hands the call on through a library of its package.

extern "C" int relay_flash(int argc, char** argv);

extern "C" int esxi_flash(int argc, char** argv) {
    return relay_flash(argc, argv);
}
