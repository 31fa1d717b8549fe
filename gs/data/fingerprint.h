#pragma once
#include "gs/data/rabinfingerprint/rabin_fingerprint_long.h"

namespace gs::data {

// The fingerprint by which servers and devices name documents:
//     std::int64_t name = Fingerprint(bytes).ToLong();
class Fingerprint : public rabinfingerprint::RabinFingerprintLong {
public:
    // The servers use the same.
    static constexpr rabinfingerprint::Polynomial Poly{0x25668C2632E6DD};

    explicit Fingerprint(std::string_view bytes = {}) : RabinFingerprintLong(Poly, Table) { PushBytes(bytes); }
    std::int64_t ToLong() const { return GetFingerprintLong(); }

private:
    static constexpr PushTable Table = PrecomputePushTable(Poly);
};
}
