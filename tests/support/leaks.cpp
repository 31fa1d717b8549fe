// Graphics drivers keep some memory for good. Once a driver is unloaded, the leak check takes that for lost, so under
// the sanitizers all libraries stay.
#ifdef __SANITIZE_ADDRESS__
extern "C" int dlclose(void*) { return 0; }
#endif
