// What the leak check must know. It runs at the end of each test under the sanitizers.
#ifdef SANITIZE

// Graphics drivers keep some memory for good. Once a driver is unloaded, the leak check takes that for lost, so all
// libraries stay.
extern "C" int dlclose(void*) { return 0; }

// The sanitizer guesses where the threads' own variables of such libraries lie, from what an older C library wrote before
// them. When they happen to begin a page, it reads at a wild address and fails. Their memory is found without this, too.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
#endif
