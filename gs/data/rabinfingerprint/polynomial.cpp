/*
 * Writes a polynomial as its bits in hexadecimal or as a sum of its powers, where an empty one
 * gives an empty text.
 */
#include "gs/data/rabinfingerprint/polynomial.h"
#include "gs/data/format.h"

namespace gs::data::rabinfingerprint {

std::string Polynomial::ToHexString() const { return Format("{0:X}", _bits); }

std::string Polynomial::ToPolynomialString() const {
    std::string text;
    for (int power = Degree(); power >= 0; --power) {
        if (!HasDegree(power)) continue;
        if (!text.empty()) text += " + ";
        text += power ? "x^" + std::to_string(power) : "1";
    }
    return text;
}
}
