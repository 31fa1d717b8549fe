#pragma once
#include "gs/data/jxform/unpacker.h"

namespace gs::data::jxform {

// Shows a delta as JSON, on one line or indented. The header is left out unless details are wanted.
std::string Show(JXformUnpacker& delta, bool pretty, bool detailed);
}
