/*
 * Turns layer names into numbers and back. The constructor fills both lists once, and a layer's
 * number is its place in its list, so the order in the file decides the numbers. MaskOf goes
 * through the global Layers and turns object layers into bits.
 */
#include "engine/render/layers.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/scene/resources.h"

namespace engine {

namespace {

struct LayerFile {
    std::vector<std::string> objectLayers, sortingLayers;
    void Describe(Fields& fields) { ENGINE_FIELDS(objectLayers, sortingLayers); }
};

int Find(const std::vector<std::string>& names, std::string_view name) {
    auto found = std::ranges::find(names, name);
    return found == names.end() ? -1 : int(found - names.begin());
}
// The empty name is static because callers get a reference, which must outlive the call.
const std::string& At(const std::vector<std::string>& names, int layer) {
    static const std::string none;
    return layer >= 0 && layer < int(names.size()) ? names[std::size_t(layer)] : none;
}

}

LayerNames::LayerNames() {
    LayerFile file;
    if (auto text = Resources->Peek<Text>("Layers"))
        Guard("reading the layers", [&] {
            ReadValue(&file, KindOf<LayerFile>::kind, Json::Parse(text->Content, "content/Layers.json"),
                      "content/Layers.json", UnknownKeys::Report);
        });
    _object = std::move(file.objectLayers);
    _sorting = std::move(file.sortingLayers);
    // A LayerMask has 32 bits, so only places 0 to 31 can be shifted into it.
    if (_object.size() > 32) {
        Log->Error("content/Layers.json: there is room for 32 object layers");
        _object.resize(32);
    }
    if (_object.empty()) _object = {"Default"};
    if (_sorting.empty()) _sorting = {"Default"};
}

int LayerNames::Object(std::string_view name) const { return Find(_object, name); }
const std::string& LayerNames::ObjectName(int layer) const { return At(_object, layer); }
int LayerNames::Sorting(std::string_view name) const { return std::max(Find(_sorting, name), 0); }
const std::string& LayerNames::SortingName(int layer) const { return At(_sorting, layer); }

// Names that are no layer add no bit. Layers at places 0 and 3 give 1 | 8 = 9.
LayerMask MaskOf(std::initializer_list<std::string_view> names) {
    LayerMask mask = 0;
    for (auto name : names)
        if (int layer = Layers->Object(name); layer >= 0) mask |= 1u << layer;
    return mask;
}
}
