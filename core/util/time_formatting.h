#pragma once
#include "gs/data/value.h"
#include <string>

// Short texts for lengths of time, with the two largest units: "1 wk 2 d". The moments are those of the device's clock.
namespace TimeFormatting {

// How old a message is. Empty below a minute.
std::string MessageDisplayTime(gs::data::DateTime sent);

// How long it is until then. Empty once the moment has come.
std::string CountdownDisplayTime(gs::data::DateTime end);
}
