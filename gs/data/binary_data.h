#pragma once
#include "gs/data/value.h"

namespace gs::data {

// A document in its stored form, with the fingerprint that names it.
class BinaryData {
public:
    explicit BinaryData(std::string bytes) : _data(std::move(bytes)) {}

    // Encodes the tree as MessagePack, sorted by key.
    explicit BinaryData(const Dictionary& tree);

    const std::string& Data() const { return _data; }

    // Decodes the bytes. None for nil. What is no dictionary is an InvalidCastError.
    Dictionary Obj() const;

    // Computed once.
    std::int64_t Fingerprint() const;

    // The fingerprint as twelve characters that links and file names can hold.
    std::string Base64URLSafe() const;

private:
    std::string _data;
    mutable std::optional<std::int64_t> _fingerprint;
};
}
