// Graphics drivers keep some memory for good. Once a driver is unloaded, the leak check takes that for lost, so under
// the sanitizers all libraries stay.
#ifdef __SANITIZE_ADDRESS__
extern "C" int dlclose(void*) { return 0; }

// The leak check can crash on the thread-local memory of a worker that ends at the same moment.
extern "C" const char* __lsan_default_options() { return "use_tls=0"; }
#endif
