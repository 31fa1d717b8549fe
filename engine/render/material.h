#pragma once
#include "engine/base/global.h"
#include "engine/base/math.h"
#include "engine/render/texture.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Values by name, as shaders read them.
class MaterialValues {
public:
    void SetFloat(std::string_view name, float value) { SetVector(name, {value, 0, 0, 0}); }
    void SetColor(std::string_view name, Color value) { SetVector(name, {value.r, value.g, value.b, value.a}); }
    void SetVector(std::string_view name, Vector4 value);
    void SetMatrix(std::string_view name, const Matrix4& value);
    void SetTexture(std::string_view name, std::shared_ptr<Texture> texture);
    void SetTextureOffset(std::string_view name, Vector2 offset);
    void SetTextureScale(std::string_view name, Vector2 scale);
    void SetKeyword(std::string_view name, bool on);

    float Float(std::string_view name) const { return Vector(name).x; }
    Color ColorOf(std::string_view name) const;
    Vector4 Vector(std::string_view name) const;
    Matrix4 Matrix(std::string_view name) const;
    std::shared_ptr<Texture> TextureOf(std::string_view name) const;
    Vector2 TextureOffset(std::string_view name) const;
    Vector2 TextureScale(std::string_view name) const;
    bool Keyword(std::string_view name) const;

private:
    friend class Graphics;
    struct Value {
        std::string name;
        Vector4 vector{0, 0, 1, 1}; // of a texture: offset and scale
        std::shared_ptr<Texture> texture;
        std::shared_ptr<Matrix4> matrix;
    };
    std::vector<Value> _values;
    std::uint32_t _change = 0; // counts changes, so that a frame uploads only what changed
};

// How something is drawn: a shader by name, how it blends, and its values. A .material file is a record of these. Shared unless copied.
class Material : public Asset, public MaterialValues {
public:
    const std::string& Name() const { return _name; }
    const std::string& Shader() const { return _shader; }
    bool Has(std::string_view property) const; // the shader has such a property
    std::shared_ptr<Material> Copy() const;    // its name ends in " (Instance)"

private:
    friend struct MaterialReader;
    std::string _name, _shader;
};

// Values that every material can read. A texture is held weakly and falls back to a default.
inline constinit Global<MaterialValues> GlobalValues;
}
