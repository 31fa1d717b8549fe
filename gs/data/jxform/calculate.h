#pragma once
#include "gs/data/jxform/unpacker.h"

namespace gs::data::jxform {

// Reads two documents to their ends and answers the delta between them, with its header. Equal documents give an empty
// text, and keys that are not sorted are an error.
std::string Calculate(JXformUnpacker& base, JXformUnpacker& output, const JXformOptions& options);
}
