#pragma once
#include "engine/base/enum.h"
#include "engine/base/global.h"
#include "engine/base/math.h"
#include "engine/render/texture.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Shader;

ENGINE_ENUM(Blend, Normal, Add, Multiply, Opaque)

// Values by name, as shaders read them.
class MaterialValues {
public:
    void SetFloat(std::string_view name, float value) { SetVector(name, {value, 0, 0, 0}); }
    void SetColor(std::string_view name, Color value) { SetVector(name, {value.r, value.g, value.b, value.a}); }
    void SetVector(std::string_view name, Vector4 value);
    void SetTexture(std::string_view name, std::shared_ptr<Texture> texture);
    void SetTextureOffset(std::string_view name, Vector2 offset);
    void SetTextureScale(std::string_view name, Vector2 scale);
    void SetKeyword(std::string_view name, bool on);

    float Float(std::string_view name) const { return Vector(name).x; }
    Color ColorOf(std::string_view name) const;
    Vector4 Vector(std::string_view name) const;
    std::shared_ptr<Texture> TextureOf(std::string_view name) const;
    Vector2 TextureOffset(std::string_view name) const;
    Vector2 TextureScale(std::string_view name) const;
    bool Keyword(std::string_view name) const;

protected:
    // Set when textures are held weakly, so that a value keeps none of them alive.
    bool _weak = false;

private:
    friend class Graphics;
    struct Value {
        std::string name;
        Vector4 vector;

        // Offset and scale of a texture.
        Vector4 area{0, 0, 1, 1};

        std::shared_ptr<Texture> texture;
        std::weak_ptr<Texture> seen;
    };
    const Value* Find(std::string_view name) const;
    Value& At(std::string_view name);
    std::vector<Value> _values;

    // The keywords that are on, in order.
    std::vector<std::string> _keywords;
};

// How something is drawn: a shader by name, how it blends with what is behind it, and its values. Shared unless copied.
// A .material file reads
//     { "shader": "Piece", "blend": "Add", "keywords": ["SOFT"],
//       "values": { "_Alpha": 1, "_Color1": [1, 0.5, 0, 1] }, "textures": { "_AltTex": "Art/Clouds" } }
// A texture with offset and scale is { "texture": "Art/Clouds", "offset": [0, 0.5], "scale": [2, 2] }.
// The picture that a renderer shows is not among them; what draws without one shows the texture "_MainTex".
class Material : public Asset, public MaterialValues {
public:
    // A new material draws like a sprite.
    Material();

    static std::shared_ptr<Material> Make(std::string_view shader, Blend blend = Blend::Normal);
    const std::string& Name() const { return _name; }
    const std::string& Shader() const;
    Blend Blending() const { return _blend; }

    // Whether its shader has such a property.
    bool Has(std::string_view property) const;

    // The copy's name ends in " (Instance)".
    std::shared_ptr<Material> Copy() const;

private:
    friend struct MaterialReader;
    friend class Graphics;
    friend class Renderer;
    friend class Sprite;
    std::string _name;
    std::shared_ptr<const class Shader> _shader;
    Blend _blend = Blend::Normal;
};

// Values that every material can read. A texture is held weakly and falls back to a default.
class SharedValues : public MaterialValues {
public:
    SharedValues() { _weak = true; }
};
inline constinit Global<SharedValues> GlobalValues;
}
