#pragma once
#include "gs/data/jxform/fingerprinting.h"
#include "gs/data/jxform/format.h"
#include "gs/data/msgpack/output.h"
#include "gs/data/msgpack/unpacker.h"

namespace gs::data::jxform {

// Reads binary deltas, and copies values of documents as they stand.
class JXformUnpacker : public msgpack::Unpacker {
public:
    // The bytes and the stream must outlive this object.
    explicit JXformUnpacker(std::string_view bytes, bool computeFingerprint = false);
    explicit JXformUnpacker(std::istream& stream, bool computeFingerprint = false);

    // Bytes that are no delta are a JXformFormatException.
    JXformHeader ReadHeader();
    JXformNodeHeader ReadNodeHeader();
    JXformObjectOpcode ReadObjectOpcode();
    JXformArrayOpcode ReadArrayOpcode();

    // Shows the bytes of the next value, or only the header if it is a container.
    std::string_view PeekBytes();

    // Copies one value with all that is in it.
    void CopyRaw(msgpack::Output& to);

    // Copies the value that was read last once more. `from` is what GetReadByteCount answered before it.
    void CopyAgain(std::size_t from, msgpack::Output& to);

    // Bytes that are taken while it is off don't count.
    void EnableFingerprinting(bool isOn);

    // None if it was not asked for.
    std::optional<std::int64_t> GetFingerprint();

private:
    // Reads a number with a sign.
    std::int64_t ReadRaw(std::size_t width);

    // Null if no fingerprint was asked for.
    FingerprintingInput* _fingerprint = nullptr;
};
}
