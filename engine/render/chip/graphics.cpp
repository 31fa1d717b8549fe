/*
 * Owns the drawing context and turns draw lists into calls to the chip. IsOpen makes the context
 * on first use, and Close sets the names kept in textures and triangles to zero, so that they are
 * made again when next needed. A list is drawn at once by Draw or put off by DrawLater;
 * DrawWaiting sends those put off, in order, before other work that depends on them. DrawNow then
 * sets the state, the shader program and the triangles call by call. Programs are built once for a
 * shader and its set of keywords, and kept in the context.
 */
#include "engine/render/chip/graphics.h"
#include "engine/base/log.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/render/chip/graphics_context.h"
#include "engine/render/shader.h"

#include <SDL_image.h>
#include <cstddef>

namespace engine {

namespace {

// The vertex stage that the shaders share. ImageArea moves uv into a part of the picture: with the
// area (0.25, 0, 0.5, 1) a u of 0.5 becomes 0.25 + 0.5 * 0.5 = 0.5. Tint leaves here multiplied by
// its alpha, which the blending in SetState counts on.
constexpr const char* vertexCode = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 own;
layout(location = 4) in float layer;
uniform mat4 ToScreen;
uniform vec4 ImageArea;
out highp vec2 Uv;
out vec4 Tint;
out vec4 Own;
out highp vec3 World;
flat out highp float Layer;
void main() {
    gl_Position = ToScreen * vec4(position, 1.0);
    Uv = ImageArea.xy + uv * ImageArea.zw;
    Tint = vec4(color.rgb * color.a, color.a);
    Own = own;
    World = position;
    Layer = layer;
}
)";
// Stands before a shader's own code, which provides Paint() and reads the picture through
// Picture(), whether or not it has layers. The last line restarts the count, so that compile
// errors give lines of the shader's own code.
constexpr const char* pixelHead = R"(
precision mediump float;
in highp vec2 Uv;
in vec4 Tint;
in vec4 Own;
in highp vec3 World;
out vec4 Pixel;
#ifdef IMAGE_HAS_LAYERS
flat in highp float Layer;
uniform lowp sampler2DArray Image;
vec4 Picture(highp vec2 at) { return texture(Image, vec3(at, Layer)); }
#else
uniform sampler2D Image;
vec4 Picture(highp vec2 at) { return texture(Image, at); }
#endif
#line 1
)";
// For players to whom red and green look alike. What these two differ by shows as lightness and as blue instead; greys
// stay as they are. Game code switches them on among the global values.
constexpr const char* colorFilters[] = {"COLOR_BLIND_DEUTERANOPIA", "COLOR_BLIND_PROTANOPIA"};

// Behind a perspective matrix the last coordinate is the distance ahead of the camera.
constexpr const char* pixelEnd = R"(
#if defined COLOR_BLIND_DEUTERANOPIA || defined COLOR_BLIND_PROTANOPIA
vec4 Painted() {
#ifdef COLOR_BLIND_PROTANOPIA
    const vec3 shift = vec3(-0.4, -0.2, -0.7);
#else
    const vec3 shift = vec3(-0.4, -0.25, -0.4);
#endif
    vec4 color = Paint();
    float brightest = max(color.a, max(color.r, max(color.g, color.b)));
    return vec4(clamp(color.rgb + (color.r - color.g) * shift, 0.0, brightest), color.a);
}
#define Paint Painted
#endif
#ifdef DISTANCE_FOG
uniform highp vec2 FogRange;
uniform vec3 FogTint;
void main() {
    Pixel = Paint();
    highp float ahead = 1.0 / gl_FragCoord.w;
    Pixel.rgb = mix(Pixel.rgb, FogTint * Pixel.a, clamp((ahead - FogRange.x) / (FogRange.y - FogRange.x), 0.0, 1.0));
}
#else
void main() { Pixel = Paint(); }
#endif
)";

// Any other type counts as 4. For a texture the answer isn't used, as its size holds the place
// instead.
int FloatsIn(std::string_view type) {
    if (type == "float") return 1;
    if (type == "vec2") return 2;
    return type == "vec3" ? 3 : 4;
}

// An array with its buffers for vertices and indices. All three are bound from now on.
void MakeArray(GLuint (&names)[3]) {
    glGenVertexArrays(1, &names[0]);
    // The array comes first, because it remembers the index buffer bound after it and the vertex
    // buffer that is bound at the time of each glVertexAttribPointer.
    glBindVertexArray(names[0]);
    glGenBuffers(2, &names[1]);
    glBindBuffer(GL_ARRAY_BUFFER, names[1]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, names[2]);
    auto attribute = [](GLuint place, int count, GLenum type, std::size_t offset) {
        glEnableVertexAttribArray(place);
        // Bytes are scaled, so a color byte of 255 reaches the shader as 1.0; floats go through as
        // they are.
        glVertexAttribPointer(place, count, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex),
                              reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, offsetof(Vertex, position));
    attribute(1, 2, GL_FLOAT, offsetof(Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
    attribute(3, 4, GL_FLOAT, offsetof(Vertex, values));
}

// Fills both buffers, and answers how many bytes that are.
std::int64_t Send(const std::vector<Vertex>& vertices, const std::vector<std::uint32_t>& indices, GLenum usage) {
    // Writes to whatever is bound, so the right vertex array and vertex buffer have to be bound
    // before. The former content of both buffers is replaced.
    auto vertexBytes = GLsizeiptr(vertices.size() * sizeof(Vertex));
    auto indexBytes = GLsizeiptr(indices.size() * sizeof(std::uint32_t));
    glBufferData(GL_ARRAY_BUFFER, vertexBytes, vertices.data(), usage);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indexBytes, indices.data(), usage);
    return vertexBytes + indexBytes;
}

}

Graphics::Graphics() = default;
Graphics::~Graphics() { Close(); }

bool Graphics::IsOpen() {
    if (_context) return true;
    // A window that isn't open yet doesn't count as a try, so a later call can still succeed.
    // After a failed try the answer stays false, without another warning, until Close resets
    // _tried.
    if (_tried || !Window->IsOpen() || !(SDL_GetWindowFlags(Window->Handle()) & SDL_WINDOW_OPENGL)) return false;
    _tried = true;
    SDL_GLContext made = SDL_GL_CreateContext(Window->Handle());
    if (!made) {
        Log->Warning(std::string("Nothing can be drawn: ") + SDL_GetError());
        return false;
    }
    // The image library is set up here, since workers would do it at the same time.
    IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);
    _context = std::make_unique<Context>();
    _context->context = made;
    _openings++;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &_maxTextureSize);
    GLuint names[3];
    MakeArray(names);
    _context->vertexArray = names[0];
    _context->vertices = names[1];
    _context->indices = names[2];
    // What the chip keeps has no layers, and needs no buffer for them.
    glGenBuffers(1, &_context->layers);
    // The array from MakeArray is still bound, so it alone gets attribute 4. In the arrays of
    // StillTriangles the attribute is off, and the shader reads the default value 0.
    glBindBuffer(GL_ARRAY_BUFFER, _context->layers);
    glEnableVertexAttribArray(4);
    glVertexAttribPointer(4, 1, GL_FLOAT, false, sizeof(float), nullptr);
    glGenFramebuffers(1, &_context->copier);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);

    glGenTextures(1, &_context->white);
    glBindTexture(GL_TEXTURE_2D, _context->white);
    constexpr std::uint8_t white[] = {255, 255, 255, 255};
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, white);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    _context->plain = Material::Make("Piece");
    _context->mask = Material::Make("Mask");
    return true;
}

void Graphics::Close() {
    _tried = false;
    if (!_context) return;
    // These objects outlive the context. A name left in one of them would mean nothing in the next
    // context, or belong to something else there.
    for (const Texture* texture : _context->textures) {
        texture->_id = 0;
        if (auto* target = dynamic_cast<const RenderTexture*>(texture)) target->_frame = target->_depthBuffer = 0;
    }
    for (auto* triangles : _context->stillTriangles) triangles->names[0] = 0;
    // This frees all that was made in it.
    SDL_GL_DeleteContext(_context->context);
    _context = nullptr;
}

// ---- Shaders

bool Graphics::IsPlain(const Material& material) {
    // True for a material that adds nothing of its own: one of the two built-in shaders, no
    // picture, no keywords, and normal or added blending.
    auto& shader = material.Shader();
    bool isBlended = material.Blending() == Blend::Normal || material.Blending() == Blend::Add;
    return isBlended && (shader == "Piece" || shader == "Sprite") && !material.Find("_MainTex") &&
           material._keywords.empty();
}

Graphics::Program& Graphics::ProgramOf(const std::shared_ptr<const Shader>& shader,
                                       const std::vector<std::string_view>& keywords) {
    // Keywords are compared in order, so they must come sorted, as ProgramFor hands them over.
    // Each program has its own allocation, so the reference returned stays good when the list
    // grows.
    for (auto& program : _context->programs)
        if (program->shader == shader && std::ranges::equal(program->keywords, keywords)) return *program;
    auto& program = *_context->programs.emplace_back(std::make_unique<Program>());
    program.shader = shader;
    program.keywords.assign(keywords.begin(), keywords.end());

    std::string pixelCode = "#version 300 es\n";
    for (auto& keyword : program.keywords) pixelCode += "#define " + keyword + " 1\n";
    // The defines stand before the head, which tests them. The end comes last: its main calls
    // Paint, and its macro may rename Paint only after the shader has defined it.
    pixelCode += pixelHead + shader->Code() + pixelEnd;
    program.id = glCreateProgram();
    auto add = [&](GLenum kind, const char* code) {
        GLuint part = glCreateShader(kind);
        glShaderSource(part, 1, &code, nullptr);
        glCompileShader(part);
        GLint fine = 0;
        glGetShaderiv(part, GL_COMPILE_STATUS, &fine);
        char fault[1000] = "";
        glGetShaderInfoLog(part, sizeof fault, nullptr, fault);
        // The program is in the list already, so a shader that fails is reported when it is first
        // built and not at every draw.
        if (!fine) Log->Error("The shader '" + shader->Name() + "' can't be used: " + fault);
        glAttachShader(program.id, part);
        glDeleteShader(part);
    };
    add(GL_VERTEX_SHADER, vertexCode);
    add(GL_FRAGMENT_SHADER, pixelCode.c_str());
    glLinkProgram(program.id);
    // glUniform1i below writes to the program in use, so this one has to be in use first.
    glUseProgram(program.id);

    program.toScreen = glGetUniformLocation(program.id, "ToScreen");
    program.imageArea = glGetUniformLocation(program.id, "ImageArea");
    program.fogRange = glGetUniformLocation(program.id, "FogRange");
    program.fogTint = glGetUniformLocation(program.id, "FogTint");
    // Place 0 belongs to the picture.
    int places = 1;
    for (auto& [type, name] : shader->Properties()) {
        GLint place = glGetUniformLocation(program.id, name.c_str());
        // "_AltTex_Area" comes with the texture "_AltTex".
        constexpr std::string_view area = "_Area";
        bool isArea = name.ends_with(area) && shader->Has(name.substr(0, name.size() - area.size()));
        if (place < 0 || isArea) continue;
        bool isTexture = type == "sampler2D";
        int size = FloatsIn(type);
        if (isTexture) {
            // For a texture, size holds its place on the chip and not a number of floats. Two
            // textures get places 1 and 2, told to the program once here; SetMaterial binds to the
            // same places.
            size = places++;
            glUniform1i(place, size);
        }
        program.properties.push_back(
            {name, isTexture, size, place, glGetUniformLocation(program.id, (name + "_Area").c_str())});
    }
    return program;
}

Graphics::Program& Graphics::ProgramFor(const Material& material, bool isFiltered, bool inFog, bool hasLayers) {
    // Keywords of the material and global ones count as far as the shader mentions them.
    auto& keywords = _context->keywords;
    keywords.clear();
    const MaterialValues* sources[] = {&material, &*GlobalValues};
    for (const MaterialValues* values : sources)
        for (std::string_view keyword : values->_keywords)
            if (material._shader->Code().find(keyword) != std::string::npos &&
                std::ranges::find(keywords, keyword) == keywords.end())
                keywords.push_back(keyword);
    // A material that has a filter of its own keeps it.
    bool hasFilter = std::ranges::any_of(
        colorFilters, [&](auto* filter) { return std::ranges::find(keywords, filter) != keywords.end(); });
    // These are added without a look at the shader's text, since the filter sits in pixelEnd. With
    // the first filter pure red (1, 0, 0) becomes (0.6, 0, 0) and pure green (0.4, 1, 0.4).
    if (isFiltered && !hasFilter)
        for (auto* filter : colorFilters)
            if (GlobalValues->Keyword(filter)) keywords.push_back(filter);
    if (inFog) keywords.push_back("DISTANCE_FOG");
    if (hasLayers) keywords.push_back("IMAGE_HAS_LAYERS");
    // The same keywords in another order must find the same program.
    std::ranges::sort(keywords);
    return ProgramOf(material._shader, keywords);
}

void Graphics::Prepare(const Material& material, bool hasPicture) {
    // Builds the program ahead of its first use, without filter and fog. A call that needs either
    // of them still builds one of its own.
    if (IsOpen()) ProgramFor(material, false, false, hasPicture);
}

void Graphics::SetMaterial(const Material& material, const DrawCall& call, const Matrix4& toScreen, bool isFiltered) {
    Program& program = ProgramFor(material, isFiltered, call.inFog, LayeredTexture::Of(call.texture));
    glUseProgram(program.id);
    glUniformMatrix4fv(program.toScreen, 1, false, toScreen.m);
    if (call.inFog) {
        // The shader divides by End - Start, so the two are kept apart by at least 0.001. From 10
        // to 30, a point 20 ahead is half in the fog.
        glUniform2f(program.fogRange, Fog->Start, std::max(Fog->End, Fog->Start + 1e-3f));
        // Light that is added fades to nothing, and so does a shadow that is multiplied.
        Color tint = Fog->Tint;
        if (material.Blending() == Blend::Add) tint = {0, 0, 0, 1};
        // With white fog the pixel ends as its own alpha a in every channel, and the blending
        // gives old * a + old * (1 - a), which is the old color. Black does the same for added
        // light.
        if (material.Blending() == Blend::Multiply) tint = {1, 1, 1, 1};
        glUniform3f(program.fogTint, tint.r, tint.g, tint.b);
    }
    for (auto& property : program.properties) {
        auto* value = material.Find(property.name);
        // The material's own value wins over the global one; without either, a default value is
        // sent, so that nothing is left over from the previous material.
        if (!value) value = GlobalValues->Find(property.name);
        static const MaterialValues::Value none;
        if (!value) value = &none;
        if (property.isTexture) {
            // A texture that has gone leaves a null pointer here, and Bind puts the white one in
            // its place.
            Bind(property.size, value->seen.lock().get());
            if (property.area >= 0) glUniform4fv(property.area, 1, &value->area.x);
        } else if (property.size == 1) {
            glUniform1f(property.place, value->vector.x);
        } else if (property.size == 2) {
            glUniform2fv(property.place, 1, &value->vector.x);
        } else if (property.size == 3) {
            glUniform3fv(property.place, 1, &value->vector.x);
        } else {
            glUniform4fv(property.place, 1, &value->vector.x);
        }
    }
    // The picture of the call wins over the one in the material. The shared pointer keeps the
    // material's picture alive until the end of this method.
    auto* own = material.Find("_MainTex");
    std::shared_ptr<Texture> image = own && !call.texture ? own->seen.lock() : nullptr;
    const Texture* texture = image ? image.get() : call.texture;
    constexpr float whole[] = {0, 0, 1, 1};
    glUniform4fv(program.imageArea, 1, own && texture && !texture->_isPage ? &own->area.x : whole);
    Bind(0, texture);
    // Read after Bind, which may have just made the name. The list holds each name once, so its
    // length is the number of textures used in the frame.
    GLuint id = texture ? texture->_id : _context->white;
    if (std::ranges::find(_context->bound, id) == _context->bound.end()) _context->bound.push_back(id);
}

// ---- Drawing

// The lower six bits of the stencil count the masks around a pixel, the next is set where something hides what is drawn
// now, and the highest inside sprite masks.
constexpr GLuint maskBits = 0x3f, hiddenBit = 0x40, spriteMaskBit = 0x80;

void Graphics::SetHidden(const PixelRect& rect, bool hidden) {
    // A clear obeys the scissor and the stencil mask, so this changes one bit inside the rectangle
    // and leaves the mask counts alone. Both stay narrowed afterwards, and SetState sets them
    // anew.
    glScissor(rect.x, rect.y, rect.width, rect.height);
    glStencilMask(hiddenBit);
    glClearStencil(hidden ? hiddenBit : 0);
    glClear(GL_STENCIL_BUFFER_BIT);
    glClearStencil(0);
}

void Graphics::SetState(const DrawCall& call) {
    bool isShape = call.kind != DrawCall::Colors;
    glScissor(call.clip.x, call.clip.y, call.clip.width, call.clip.height);
    glColorMask(!isShape, !isShape, !isShape, !isShape);
    if (call.solid)
        glEnable(GL_DEPTH_TEST);
    else
        glDisable(GL_DEPTH_TEST);
    bool inside = call.spriteMasks == MaskMode::Inside;
    // Masks and what hides by depth count for what follows, too.
    GLuint compared = maskBits | (isShape || call.solid ? 0 : hiddenBit);
    if (call.spriteMasks != MaskMode::None) compared |= spriteMaskBit;
    // With 2 masks and MaskMode::Inside the reference is 0x82 and the bits compared are 0xff, so
    // 0x82 passes, while 0xc2, the same place but hidden, does not. Solid calls and shapes leave
    // the hidden bit out of the comparison.
    glStencilFunc(GL_EQUAL, call.masks | (inside ? spriteMaskBit : 0), compared);
    glStencilMask(call.kind == DrawCall::AddSpriteMask ? spriteMaskBit : maskBits);
    GLenum change = GL_KEEP;
    if (call.kind == DrawCall::AddMask) change = GL_INCR;
    if (call.kind == DrawCall::TakeMask) change = GL_DECR;
    if (call.kind == DrawCall::AddSpriteMask) {
        // Compares the count alone but carries the sprite bit in the reference, which GL_REPLACE
        // writes. With one mask around it, 0x01 becomes 0x81; the stencil mask above protects the
        // other bits.
        glStencilFunc(GL_EQUAL, call.masks | spriteMaskBit, maskBits);
        change = GL_REPLACE;
    }
    glStencilOp(GL_KEEP, GL_KEEP, change);
    Blend blend = call.material ? call.material->Blending() : Blend::Normal;
    if (blend == Blend::Opaque)
        glDisable(GL_BLEND);
    else
        glEnable(GL_BLEND);
    // Colors arrive multiplied by alpha, so the source factor is GL_ONE. Adding and multiplying
    // leave the target's alpha as it was.
    if (blend == Blend::Add) glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
    if (blend == Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
    if (blend == Blend::Normal) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void Graphics::Draw(const DrawList& list, const RenderTexture* target, ClearWhat clear, Color background) {
    DrawWaiting();
    DrawNow(list, target, clear, background, {});
}

// Takes the list by swapping, so the caller gets back the former content of the slot and has to
// clear it before filling it. What the calls point to must live until DrawWaiting, which is why
// both Release methods call that first.
void Graphics::DrawLater(DrawList& list, ClearWhat clear, Color background) {
    if (_waitingCount == _waiting.size()) _waiting.emplace_back();
    Waiting& waiting = _waiting[_waitingCount++];
    std::swap(waiting.list, list);
    waiting.clear = clear;
    waiting.background = background;
}

void Graphics::DrawWaiting() {
    // Set to zero first, so that a call that comes back here while drawing finds nothing to do.
    std::size_t count = std::exchange(_waitingCount, 0);
    for (std::size_t i = 0; i < count; i++) {
        _hiddenLater.clear();
        // What later lists cover needn't be drawn now. Of three lists, the first gets the hidden
        // parts of the second and third, and the last gets none.
        for (std::size_t later = i + 1; later < count; later++)
            for (auto& part : _waiting[later].list.hidden) _hiddenLater.push_back(part);
        DrawNow(_waiting[i].list, nullptr, _waiting[i].clear, _waiting[i].background, _hiddenLater);
    }
}

void Graphics::DrawNow(const DrawList& list, const RenderTexture* target, ClearWhat clear, Color background,
                       std::span<const HiddenPart> hiddenLater) {
    if (!IsOpen() || !Bind(target)) return;
    if (!list.replaces) AddDepth(target);
    glViewport(list.area.x, list.area.y, list.area.width, list.area.height);
    glEnable(GL_SCISSOR_TEST);
    glScissor(list.area.x, list.area.y, list.area.width, list.area.height);
    // Clears obey these masks, and earlier calls may have left them narrowed.
    glColorMask(true, true, true, true);
    glDepthMask(true);
    glStencilMask(0xff);
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a, background.a);
    // The comparison needs All to stand after Depth in ClearWhat, so that clearing the color
    // clears depth too. The stencil is cleared for every list, since its masks start from zero.
    glClear(GL_STENCIL_BUFFER_BIT | (clear >= Depth ? GL_DEPTH_BUFFER_BIT : 0u) |
            (clear == All ? GL_COLOR_BUFFER_BIT : 0u));
    if (list.calls.empty()) return;

    // What is drawn into a texture gets the filter when that is shown.
    bool isFiltered = !target && !list.repeatsScreen;
    glEnable(GL_STENCIL_TEST);
    glDepthFunc(GL_LEQUAL);
    glBindBuffer(GL_ARRAY_BUFFER, _context->layers);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.layers.size() * sizeof(float)), list.layers.data(), GL_STREAM_DRAW);
    // Send fills the buffer bound here, so this has to follow the layers, which use the same
    // binding.
    glBindBuffer(GL_ARRAY_BUFFER, _context->vertices);
    sentBytes += Send(list.vertices, list.indices, GL_STREAM_DRAW);
    auto hide = [&](std::span<const HiddenPart> parts, const PixelRect& within) {
        for (auto& part : parts)
            if (PixelRect rect = Overlap(part.rect, within); rect.width && rect.height) SetHidden(rect, true);
    };
    // A part hides what is drawn before the call with its number: with 3 it covers calls 0 to 2
    // and is opened again just before call 3. The parts must be sorted by that number, as only the
    // front one is looked at. Those with 0 hide nothing and are skipped.
    std::span<const HiddenPart> hidden = list.hidden;
    while (!hidden.empty() && !hidden[0].before) hidden = hidden.subspan(1);
    hide(hidden, list.area);
    hide(hiddenLater, list.area);
    for (std::size_t i = 0; i < list.calls.size(); i++) {
        const DrawCall& call = list.calls[i];
        for (; !hidden.empty() && hidden[0].before == i; hidden = hidden.subspan(1)) {
            SetHidden(hidden[0].rect, false);
            // Others may hide the same place.
            hide(hidden.subspan(1), hidden[0].rect);
            hide(hiddenLater, hidden[0].rect);
        }
        // Comes after the hidden parts, which have moved the scissor and the stencil mask.
        SetState(call);
        if (list.replaces) glDisable(GL_BLEND);
        if (call.kind == DrawCall::ClearSpriteMasks) {
            // Takes the sprite bit away within the call's clip and keeps the counts and the hidden
            // bit. No triangles belong to such a call.
            glStencilMask(spriteMaskBit);
            glClear(GL_STENCIL_BUFFER_BIT);
            continue;
        }
        const Material* material = call.material ? call.material : _context->plain.get();
        if (call.kind != DrawCall::Colors) material = _context->mask.get();
        SetMaterial(*material, call, list.toScreen, isFiltered);
        if (call.still) Bind(*call.still);
        glDrawElements(GL_TRIANGLES, GLsizei(call.count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(std::size_t(call.first) * sizeof(std::uint32_t)));
        // Later calls without still triangles count on the shared array being bound.
        if (call.still) glBindVertexArray(_context->vertexArray);
        counts.drawCalls++;
        counts.triangles += int(call.count / 3);
    }
    counts.textures = int(_context->bound.size());
}

// ---- What the chip keeps

void Graphics::Bind(const StillTriangles& triangles) {
    // Sent to the chip on first use and then just bound, so changes to the vertices after that
    // don't arrive.
    if (triangles.names[0]) return glBindVertexArray(triangles.names[0]);
    MakeArray(triangles.names);
    sentBytes += Send(triangles.vertices, triangles.indices, GL_STATIC_DRAW);
    _context->stillTriangles.push_back(&triangles);
    // The binding of this buffer belongs to no array.
    glBindBuffer(GL_ARRAY_BUFFER, _context->vertices);
}

void Graphics::Release(const StillTriangles& triangles) {
    // Lists that are waiting may still point to these triangles.
    DrawWaiting();
    if (!_context || !triangles.names[0]) return;
    glDeleteVertexArrays(1, &triangles.names[0]);
    glDeleteBuffers(2, &triangles.names[1]);
    std::erase(_context->stillTriangles, &triangles);
}
StillTriangles::~StillTriangles() {
    if (TheGraphics.Made()) TheGraphics->Release(*this);
}

void Graphics::BeginFrame() {
    // The context must be open by now, as it is used without asking. The counters are reset before
    // Clear, which also draws whatever is still waiting.
    counts = {};
    sentBytes = 0;
    awaited = 0;
    _context->bound.clear();
    Clear(nullptr, {0, 0, 0, 1});
}

void Graphics::Show() {
    DrawWaiting();
    if (!IsOpen()) return;
    int interval = Screen->VerticalSync();
    // The driver is told only when the setting has changed since the last frame.
    if (std::exchange(_context->swapInterval, interval) != interval) SDL_GL_SetSwapInterval(interval);
    // Where no window shows it, a swap does nothing, and the driver would keep all frames in memory.
    glFlush();
    SDL_GL_SwapWindow(Window->Handle());
}
}
