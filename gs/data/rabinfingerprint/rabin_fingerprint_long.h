#pragma once
#include "gs/data/rabinfingerprint/polynomial.h"
#include <array>

namespace gs::data::rabinfingerprint {

// Computes the fingerprint of bytes as they come. They are read as one long polynomial, whose remainder by a fixed one
// is the fingerprint. It depends on all bytes but zeros at the start, and tells damage, not forgery.
class RabinFingerprintLong {
public:
    // What the bits that leave the remainder at the top change in it.
    using PushTable = std::array<std::uint64_t, 512>;
    static constexpr PushTable PrecomputePushTable(Polynomial poly) {
        PushTable table{};
        for (std::size_t top = 0; top < table.size(); ++top) {
            Polynomial leaving = Polynomial(top).ShiftLeft(poly.Degree());
            table[top] = (leaving ^ leaving.Mod(poly)).Bits();
        }
        return table;
    }

    // The table belongs to the polynomial and must outlive this object.
    RabinFingerprintLong(Polynomial poly, const PushTable& table) : _table(&table), _shift(poly.Degree() - 8) {}

    void PushByte(std::uint8_t byte) {
        std::uint64_t top = _fingerprint >> _shift & 0x1FF;
        _fingerprint = (_fingerprint << 8 | byte) ^ (*_table)[top];
    }
    void PushBytes(std::string_view bytes) {
        for (char byte : bytes) PushByte(std::uint8_t(byte));
    }
    void Reset() { _fingerprint = 0; }
    std::int64_t GetFingerprintLong() const { return std::int64_t(_fingerprint); }

private:
    const PushTable* _table;
    int _shift;
    std::uint64_t _fingerprint = 0;
};
}
