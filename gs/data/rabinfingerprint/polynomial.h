#pragma once
#include "gs/data/errors.h"
#include <bit>
#include <compare>

namespace gs::data::rabinfingerprint {

// A polynomial whose coefficients are 0 or 1, such as x^3 + x^1 + 1. The highest power is x^63. To add two of them is
// the same as to subtract them: ^ keeps the powers that only one of them has.
class Polynomial {
public:
    // Bit n of the number is the coefficient of x^n.
    constexpr explicit Polynomial(std::uint64_t bits = 0) : _bits(bits) {}
    constexpr std::uint64_t Bits() const { return _bits; }

    // The highest power, or -1 if there is none.
    constexpr int Degree() const { return 63 - std::countl_zero(_bits); }
    constexpr bool HasDegree(int power) const { return _bits >> power & 1; }

    constexpr Polynomial operator^(Polynomial other) const { return Polynomial(_bits ^ other._bits); }
    constexpr Polynomial operator&(Polynomial other) const { return Polynomial(_bits & other._bits); }
    constexpr Polynomial operator|(Polynomial other) const { return Polynomial(_bits | other._bits); }

    // Multiplies by a power of x. A result beyond x^63 is an OverflowError.
    constexpr Polynomial ShiftLeft(int powers) const {
        if (Degree() + powers > 63) throw OverflowError("A polynomial can't have powers beyond x^63");
        return Polynomial(_bits << powers);
    }
    constexpr Polynomial Multiply(Polynomial other) const {
        Polynomial product;
        for (int power = 0; power <= Degree(); ++power)
            if (HasDegree(power)) product = product ^ other.ShiftLeft(power);
        return product;
    }

    // The rest of a long division. The divisor must not be empty.
    constexpr Polynomial Mod(Polynomial divisor) const {
        Polynomial rest = *this;
        for (int step = Degree() - divisor.Degree(); step >= 0; --step)
            if (rest.HasDegree(step + divisor.Degree())) rest = rest ^ divisor.ShiftLeft(step);
        return rest;
    }

    // The greatest common divisor.
    constexpr Polynomial Gcd(Polynomial other) const { return _bits ? other.Mod(*this).Gcd(*this) : other; }

    // The one with the highest power that the other lacks is the greater.
    constexpr auto operator<=>(const Polynomial&) const = default;

    std::string ToHexString() const;

    // From the highest power down: x^3 + x^1 + 1.
    std::string ToPolynomialString() const;

private:
    std::uint64_t _bits;
};
}
