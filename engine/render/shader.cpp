#include "engine/render/shader.h"
#include "engine/base/text.h"

namespace engine {

namespace {

struct Built {
    const char* name;
    const char* text;
};
constexpr Built builtIn[] = {
    {"Sprite", "vec4 Paint() { return Picture(Uv) * Tint; }\n"},
    {"Solid", "vec4 Paint() { vec4 color = Picture(Uv) * Tint; return vec4(color.rgb, 1.0); }\n"},
    // Saturation runs from -1 (grey) over 0 (as drawn) to 1 (twice as strong), brightness from -1 (black) to 1 (twice as
    // bright), and the flash from 0 to 1 (white). Light says how much of a picture adds to what lies behind it instead of
    // covering it: 0 for solid things, 1 for pure light. With all of them at 0 it is a plain sprite, to the last bit.
    {"Piece", R"(
own float Saturation;
own float Brightness;
own float Flash;
own float Light;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    if (Own == vec4(0.0)) return color;
    float grey = dot(color.rgb, vec3(0.299, 0.587, 0.114));
    color.rgb += (color.rgb - grey) * Saturation;
    color.rgb = clamp(color.rgb * (1.0 + Brightness), 0.0, color.a);
    color.rgb += (color.a - color.rgb) * Flash;
    color.a *= 1.0 - Light;
    return color;
}
)"},
    // The mean of four points, each so many texels away in both directions.
    {"Blur", R"(
uniform float _Spread;
vec4 Paint() {
    highp vec2 away = _Spread / vec2(textureSize(Image, 0));
    vec4 sum = Picture(Uv - away) + Picture(Uv + away);
    sum += Picture(Uv + vec2(away.x, -away.y)) + Picture(Uv + vec2(-away.x, away.y));
    return sum * 0.25 * Tint;
}
)"},
    {"Mask", R"(
own float Cutoff;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    if (color.a < (Cutoff > 0.0 ? Cutoff : 0.5)) discard;
    return color;
}
)"}};

struct BuiltInShaders {
    std::vector<std::shared_ptr<const Shader>> all;
    BuiltInShaders() {
        for (auto& shader : builtIn) all.push_back(std::make_shared<Shader>(shader.name, shader.text));
    }
};
constinit Global<BuiltInShaders> BuiltIn;

std::shared_ptr<Asset> ReadShader(std::string bytes, std::string_view file) {
    // Its name is the path below that folder.
    constexpr std::string_view folder = "Shaders/";
    auto below = file.rfind(folder);
    file = file.substr(below == file.npos ? file.rfind('/') + 1 : below + folder.size());
    return std::make_shared<Shader>(std::string(file.substr(0, file.rfind('.'))), bytes);
}
const AssetLoader shaders(typeid(Shader), ".shader", ReadShader);

// "uniform vec4 _Color1; // the sky" is vec4 and _Color1.
bool ReadDeclaration(std::string_view line, std::string_view keyword, std::string& type, std::string& name) {
    if (!line.starts_with(keyword) || line.find(';') == line.npos) return false;
    std::vector<std::string> words;
    for (auto& word : Split(line.substr(0, line.find(';')), ' '))
        if (!word.empty()) words.emplace_back(word);
    if (words.size() < 3 || words[0] != keyword) return false;
    // A precision may stand before the type.
    type = words[words.size() - 2];
    name = words.back();
    return true;
}

}

std::shared_ptr<const Shader> Shader::Find(std::string_view name) {
    for (auto& shader : BuiltIn->all)
        if (shader->Name() == name) return shader;
    auto found = Resources->Load<Shader>("Shaders/" + std::string(name));
    return found ? found : BuiltIn->all[0];
}

Shader::Shader(std::string name, std::string_view text) : _name(std::move(name)) {
    std::string type, declared;
    for (auto& line : Split(text, '\n')) {
        if (ReadDeclaration(line, "own", type, declared) && _own.size() < 4) {
            _code += "#define " + declared + " Own." + "xyzw"[_own.size()] + "\n";
            _own.push_back(declared);
            continue;
        }
        if (ReadDeclaration(line, "uniform", type, declared)) _properties.push_back({type, declared});
        _showsPictureOnly |= line == "#pragma picture_only";
        _code += line;
        _code += '\n';
    }
    if (int x = OwnValue("PlaceX"); x >= 0 && OwnValue("PlaceY") == x + 1) _placeInPicture = x;
}

bool Shader::Has(std::string_view property) const {
    return property == "_MainTex" ||
           std::ranges::any_of(_properties, [&](const Property& known) { return known.name == property; });
}

int Shader::OwnValue(std::string_view name) const {
    auto found = std::ranges::find(_own, name);
    return found == _own.end() ? -1 : int(found - _own.begin());
}
}
