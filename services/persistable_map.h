#pragma once
#include "gs/data/data.h"

// What belongs to this device alone and is never sent: a tree with the same paths as the player's state. The game reads
// and writes it through app/player/device/device_state.h.
class IPersistableMap {
public:
    virtual ~IPersistableMap() = default;

    // Null when nothing is there.
    virtual gs::data::Value Get(std::string_view key) const = 0;

    virtual void Set(std::string_view key, gs::data::Value value) = 0;
    virtual void Del(std::string_view key) = 0;
};

// Forgets everything at the end of the run.
class FakePersistableMap : public IPersistableMap {
public:
    explicit FakePersistableMap(gs::data::Dictionary tree = {})
        : _tree(tree ? std::move(tree) : gs::data::Dictionary::New()) {}
    gs::data::Value Get(std::string_view key) const override {
        return gs::data::Data::Opt<gs::data::Value>(_tree, key);
    }
    void Set(std::string_view key, gs::data::Value value) override {
        gs::data::Data::Set(_tree, key, std::move(value));
    }
    void Del(std::string_view key) override { gs::data::Data::Del(_tree, key); }

protected:
    gs::data::Dictionary _tree;
};
