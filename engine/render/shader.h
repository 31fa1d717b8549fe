#pragma once
#include "engine/scene/resources.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// How the graphics chip colours a pixel: a .shader file below content/Shaders, or one of the engine's own: "Sprite"
// (picture × tint), "Piece", "Solid" and "Blur". It is GLSL with a function `vec4 Paint()` that answers a colour multiplied by
// its alpha. At hand are Picture(Uv), Tint, and World, the place in the scene. `uniform` lines are the properties that
// materials and the global values set. Up to four lines like `own float Flash;` are values of each renderer. To those called
// PlaceX and PlaceY, one after the other, sprites add where in the picture the pixel lies: in units, from its pivot. So do
// images that have a PlaceX of their own. Where a picture is empty, a shader may show something all the same; one with the
// line `#pragma picture_only` promises that it doesn't, so nothing is painted there.
class Shader : public Asset {
public:
    // An unknown name answers "Sprite", with a line in the log.
    static std::shared_ptr<const Shader> Find(std::string_view name);

    struct Property {
        // As written in the shader, for example "vec4" and "_Color1".
        std::string type, name;
    };
    const std::string& Name() const { return _name; }
    const std::string& Code() const { return _code; }
    const std::vector<Property>& Properties() const { return _properties; }
    bool Has(std::string_view property) const;

    // Which of the renderer's four own values it is; -1 for none of them.
    int OwnValue(std::string_view name) const;

    // The first of the two in which it gets the place; -1 when it doesn't ask for it.
    int PlaceInPicture() const { return _placeInPicture; }

    bool ShowsPictureOnly() const { return _showsPictureOnly; }

    Shader(std::string name, std::string_view text);

private:
    std::string _name, _code;
    std::vector<Property> _properties;
    std::vector<std::string> _own;
    int _placeInPicture = -1;
    bool _showsPictureOnly = false;
};
}
