#pragma once
#include "gs/data/jxform/unpacker.h"

namespace gs::data::jxform {

// Raised when a delta doesn't fit its document.
class TransformException : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "TransformException"; }
};

// Reads a delta and writes the new document that it makes of the old one. Neither is ever in memory as a whole. The
// delta must compute a fingerprint, in case that its header has one.
void Transform(JXformUnpacker& source, JXformUnpacker& delta, std::unique_ptr<msgpack::Output> output);
}
