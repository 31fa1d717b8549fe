#include <cstdlib>

// Tests expect the game's texts in English, also when a maker starts one by hand on a machine in another language.
static const int isEnglish = setenv("LC_ALL", "C", 1);
