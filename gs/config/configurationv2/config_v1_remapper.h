#pragma once
#include "gs/config/configuration/configuration.h"

namespace gs::configurationv2 {

// Shows the tree of the first generation in the shape of the second one's root "__gs". It always reads what the tree
// holds now, and never changes it.
class ConfigV1Remapper : public data::DictionaryView {
public:
    explicit ConfigV1Remapper(const configuration::Configuration& configV1) : _configV1(configV1) {}
    std::size_t Count() const override;
    const data::Value* Find(std::string_view key) const override;
    bool Next(std::size_t& position, std::string_view& key, const data::Value*& value) const override;

private:
    // Without a tree, reading is a NullReferenceError.
    data::Dictionary Root() const;
    const configuration::Configuration& _configV1;
};
}
