// Settings of the leak check, for the tests and for the client that they start.

/// Fontconfig keeps its settings behind pointers that the leak check cannot follow.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}
extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
