#pragma once
#include "engine/base/global.h"
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The named layers, read from content/Layers.json. Object layers choose what cameras and picks see, sorting layers what
// is drawn over what.
class LayerNames {
public:
    LayerNames();

    // Answers -1 when there is no such layer.
    int Object(std::string_view name) const;

    const std::string& ObjectName(int layer) const;

    // The place of a sorting layer, counted from back to front. Unknown names answer 0, which is "Default".
    int Sorting(std::string_view name) const;

    const std::string& SortingName(int layer) const;
    const std::vector<std::string>& SortingNames() const { return _sorting; }

private:
    std::vector<std::string> _object, _sorting;
};
inline constinit Global<LayerNames> Layers;

// A set of object layers, one bit each.
using LayerMask = std::uint32_t;
constexpr LayerMask AllLayers = ~0u;
LayerMask MaskOf(std::initializer_list<std::string_view> names);
}
