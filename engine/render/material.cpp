/*
 * Keeps the values that a material hands to its shader, and reads .material files. Each name has
 * one entry that holds a vector, a texture and the texture's area together; setters make the entry
 * at need, getters answer a default without making one. Reading settles the shader first and then
 * goes through the file's keys in their order.
 */
#include "engine/render/material.h"
#include "engine/base/json.h"
#include "engine/render/shader.h"
#include "engine/scene/asset_reader.h"

namespace engine {

const MaterialValues::Value* MaterialValues::Find(std::string_view name) const {
    for (auto& value : _values)
        if (value.name == name) return &value;
    return nullptr;
}
// A new entry can move the whole list, so the reference holds only until the next new name.
MaterialValues::Value& MaterialValues::At(std::string_view name) {
    if (auto* found = Find(name)) return const_cast<Value&>(*found);
    _values.emplace_back().name = name;
    return _values.back();
}

void MaterialValues::SetVector(std::string_view name, Vector4 value) { At(name).vector = value; }
void MaterialValues::SetTexture(std::string_view name, std::shared_ptr<Texture> texture) {
    auto& value = At(name);
    // This comes before the move below, which empties `texture`. With _weak set, only `seen` knows
    // the texture, and TextureOf answers null once nobody else holds it.
    value.seen = texture;
    value.texture = _weak ? nullptr : std::move(texture);
}
void MaterialValues::SetTextureOffset(std::string_view name, Vector2 offset) {
    auto& area = At(name).area;
    area.x = offset.x;
    area.y = offset.y;
}
void MaterialValues::SetTextureScale(std::string_view name, Vector2 scale) {
    auto& area = At(name).area;
    area.z = scale.x;
    area.w = scale.y;
}
void MaterialValues::SetKeyword(std::string_view name, bool on) {
    // The list stays sorted and free of doubles, which Keyword's binary search needs. The place
    // found serves both for the test and as the spot to insert: "B" goes between "A" and "C".
    auto place = std::ranges::lower_bound(_keywords, name);
    bool isOn = place != _keywords.end() && *place == name;
    if (on && !isOn) _keywords.emplace(place, name);
    if (!on && isOn) _keywords.erase(place);
}

Vector4 MaterialValues::Vector(std::string_view name) const {
    auto* value = Find(name);
    return value ? value->vector : Vector4();
}
Color MaterialValues::ColorOf(std::string_view name) const {
    Vector4 value = Vector(name);
    return {value.x, value.y, value.z, value.w};
}
std::shared_ptr<Texture> MaterialValues::TextureOf(std::string_view name) const {
    auto* value = Find(name);
    return value ? value->seen.lock() : nullptr;
}
Vector2 MaterialValues::TextureOffset(std::string_view name) const {
    auto* value = Find(name);
    return value ? Vector2{value->area.x, value->area.y} : Vector2{0, 0};
}
Vector2 MaterialValues::TextureScale(std::string_view name) const {
    auto* value = Find(name);
    // The same as a new entry's area, so a texture that was never placed is neither moved nor
    // stretched.
    return value ? Vector2{value->area.z, value->area.w} : Vector2{1, 1};
}
bool MaterialValues::Keyword(std::string_view name) const { return std::ranges::binary_search(_keywords, name); }

Material::Material() : _shader(engine::Shader::Find("Sprite")) {}
std::shared_ptr<Material> Material::Make(std::string_view shader, Blend blend) {
    auto material = std::make_shared<Material>();
    material->_name = shader;
    // The method Shader() hides the class of that name inside Material, hence the prefix.
    material->_shader = engine::Shader::Find(shader);
    material->_blend = blend;
    return material;
}
const std::string& Material::Shader() const { return _shader->Name(); }
bool Material::Has(std::string_view property) const { return _shader->Has(property); }

std::shared_ptr<Material> Material::Copy() const {
    auto copy = std::make_shared<Material>();
    // Only the values are assigned through this base. The copy gets a list of its own but shares
    // the textures in it.
    static_cast<MaterialValues&>(*copy) = *this;
    copy->_name = _name + " (Instance)";
    copy->_shader = _shader;
    copy->_blend = _blend;
    return copy;
}

namespace {
struct PlacedTexture {
    std::string texture;
    Vector2 offset, scale{1, 1};
    void Describe(Fields& fields) { ENGINE_FIELDS(texture, offset, scale); }
};
}

// Stands outside the unnamed namespaces because Material names engine::MaterialReader as its
// friend.
struct MaterialReader : AssetReader {
    static std::shared_ptr<Asset> Read(std::string bytes, std::string_view file) {
        Json json = Json::Parse(bytes, file);
        // Has() asks the shader, so it must be known before values are read, wherever its key
        // stands in the file.
        auto* shader = json.Find("shader");
        auto material = Material::Make(shader ? shader->text : "Sprite");
        // Art/Glow.material becomes Glow. Without a slash, rfind gives npos, and adding 1 wraps to
        // 0, which takes the whole name.
        std::string_view name = file.substr(file.rfind('/') + 1);
        material->_name = name.substr(0, name.rfind('.'));
        MaterialReader reader{{file}};
        for (std::size_t i = 0; i < json.keys.size(); i++) reader.ReadPart(*material, json.keys[i], json.items[i]);
        return material;
    }

    void ReadPart(Material& material, const std::string& key, const Json& part) {
        if (key == "shader") return;
        if (key == "blend") {
            auto blend = EnumOf<Blend>(part.text);
            if (!blend) return Complain(part, "there is no blending '" + part.text + "'");
            material._blend = *blend;
            return;
        }
        if (key == "keywords") {
            for (auto& keyword : part.items) material.SetKeyword(keyword.text, true);
            return;
        }
        if (key != "values" && key != "textures") return Complain(part, "a material has no '" + key + "'");
        for (std::size_t i = 0; i < part.keys.size(); i++) {
            auto& name = part.keys[i];
            auto& value = part.items[i];
            if (!material.Has(name))
                Complain(value, "the shader " + material.Shader() + " has no property '" + name + "'");
            if (key == "values") {
                // A single number fills x alone; [1, 0.5] gives 1, 0.5, 0, 0, and items past the
                // fourth are ignored.
                float numbers[4] = {float(value.number)};
                for (std::size_t n = 0; n < std::min<std::size_t>(value.items.size(), 4); n++)
                    numbers[n] = float(value.items[n].number);
                material.SetVector(name, {numbers[0], numbers[1], numbers[2], numbers[3]});
            } else {
                ReadTexture(material, name, value);
            }
        }
    }

    void ReadTexture(Material& material, const std::string& name, const Json& value) {
        // A plain string names the texture and leaves the default area; the object form can set
        // offset and scale too.
        PlacedTexture placed{value.text};
        if (value.kind == Json::Object)
            ReadValue(&placed, KindOf<PlacedTexture>::kind, value, file, UnknownKeys::Report);
        std::string fault;
        auto texture = std::dynamic_pointer_cast<Texture>(Resources->Find(typeid(Texture), placed.texture, fault));
        if (!texture) return Complain(value, fault);
        material.SetTexture(name, texture);
        material.SetTextureOffset(name, placed.offset);
        material.SetTextureScale(name, placed.scale);
    }
};
static const AssetLoader materials(typeid(Material), ".material", MaterialReader::Read);
}
