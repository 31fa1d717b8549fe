#pragma once

// Loads templates by name from the bundles that hold them.
class IAssetManager {
public:
    virtual ~IAssetManager() = default;
};
