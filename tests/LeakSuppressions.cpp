// Settings of the leak check, for the tests and for the client that they start.

/// Fontconfig keeps its settings behind pointers that the leak check cannot follow. D-Bus, which SDL uses on a desktop,
/// loses a buffer.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libdbus";
}
extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
/// The sanitizer misjudges the thread-local storage of libraries that are loaded at run time, such as the GL driver,
/// and the leak check then crashes now and then.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}
