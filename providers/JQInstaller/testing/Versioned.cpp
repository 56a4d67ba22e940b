// A library of a test's package that tells its version. Tests make others of it by changing its texts.

#ifdef NEVER_UNLOADS
/// Its static is one for the whole process, so the loader never unloads the library.
inline int& calls() {
    static int count = 0;
    return count;
}

extern "C" int count_call() {
    return ++calls();
}
#endif

extern "C" char const* library_version() {
    return "library 1";
}
