#pragma once
#include "engine/base/global.h"
#include "engine/render/draw_list.h"
#include "engine/render/screen.h"
#include "engine/render/texture.h"
#include <memory>
#include <vector>

namespace engine {

// Several textures of one size that are drawn together, whichever of them a picture lies in: each is a layer of the same
// texture on the chip.
struct LayeredTexture final : Texture {
    // Of the whole.
    int layers = 0;

    // Of one layer.
    std::shared_ptr<LayeredTexture> whole;
    int layer = 0;

    // Null for all other textures.
    static const LayeredTexture* Of(const Texture* texture) {
        return texture && typeid(*texture) == typeid(LayeredTexture) ? static_cast<const LayeredTexture*>(texture)
                                                                     : nullptr;
    }
};

// The graphics chip. It opens with the window; without one nothing is drawn, and all calls do nothing.
class Graphics {
public:
    Graphics();
    ~Graphics();

    // Opens the chip first, when there is a window to draw into.
    bool IsOpen();

    void Close();
    int MaxTextureSize() const { return _maxTextureSize; }

    // Makes an empty texture that Write and Copy fill part by part. Null when the chip has no memory for it.
    std::shared_ptr<Texture> MakeTexture(int width, int height);

    // Makes the layers of one texture, or further ones beside a layer. None when there is no memory for all of them.
    std::vector<std::shared_ptr<Texture>> MakeTextures(int width, int height, int count,
                                                       const Texture* beside = nullptr);

    // Whether the material draws as none does, but for the values of each renderer and for light that it adds.
    static bool IsPlain(const Material& material);

    // Changes when the chip is opened anew. Then all that was made on it is gone.
    int Openings() const { return _openings; }

    // Has a worker draw the picture file behind a texture, so that the frame that shows it first needn't.
    void DrawAhead(const Texture& texture);

    // Whether that is done.
    bool IsDrawn(const Texture& texture) const;

    // See LearnAhead.
    void Prepare(const Material& material, bool hasPicture);

    void Write(const Texture& texture, int x, int y, int width, int height, const std::uint8_t* rgba);
    void Copy(const Texture& from, int x, int y, int width, int height, const Texture& to, int toX, int toY);
    void Release(Texture& texture);
    void Release(const StillTriangles& triangles);

    // Here and below, null means the screen.
    void Clear(const RenderTexture* target, Color color);

    // Copies a part of a target into a texture of that size.
    void CopyPart(const RenderTexture* target, PixelRect part, const RenderTexture& to);

    // The pixels as rgba, rows from the top.
    std::vector<std::uint8_t> Read(const RenderTexture* target);

    enum ClearWhat { Nothing, Depth, All };
    void Draw(const DrawList& list, const RenderTexture* target, ClearWhat clear, Color background);

    // Draws into the screen once all of the frame is painted, so that nothing is drawn behind what comes later. Whatever
    // else draws, reads or frees something meanwhile has it done before. The list must begin anew afterwards.
    void DrawLater(DrawList& list, ClearWhat clear, Color background);
    void DrawWaiting();
    void BeginFrame();

    // Draws into this picture instead of the window, until it is set to null again. Answers what it was before.
    const RenderTexture* SetScreen(const RenderTexture* picture) {
        DrawWaiting();
        return std::exchange(_screen, picture);
    }

    // Brings the finished frame into the window.
    void Show();

    // What the present frame has cost so far.
    DrawCounts counts;

    // How many bytes of triangles the frame has sent to the chip, and how many textures it had to draw itself or to wait
    // for, since no worker had done so in time.
    std::int64_t sentBytes = 0;
    int awaited = 0;

private:
    struct Program;
    struct Context;
    bool Bind(const RenderTexture* target);
    void Bind(int place, const Texture* texture);
    void Bind(const StillTriangles& triangles);
    void AddDepth(const RenderTexture* target);
    std::shared_ptr<struct TextureJob> JobFor(const Texture& texture) const;
    void Upload(const Texture& texture);
    void Wipe(const Texture& texture);
    void DrawNow(const DrawList& list, const RenderTexture* target, ClearWhat clear, Color background,
                 std::span<const HiddenPart> hiddenLater);
    void SetHidden(const PixelRect& rect, bool hidden);
    void SetState(const DrawCall& call);
    void SetMaterial(const Material& material, const DrawCall& call, const Matrix4& toScreen, bool isFiltered);
    Program& ProgramFor(const Material& material, bool isFiltered, bool inFog, bool hasLayers);
    Program& ProgramOf(const std::shared_ptr<const Shader>& shader, const std::vector<std::string_view>& keywords);
    std::unique_ptr<Context> _context;
    const RenderTexture* _screen = nullptr;

    // What DrawLater has been given: the first so many. The others are kept for their memory.
    struct Waiting {
        DrawList list;
        ClearWhat clear;
        Color background;
    };
    std::vector<Waiting> _waiting;
    std::size_t _waitingCount = 0;

    // Kept, so that a frame allocates nothing.
    std::vector<HiddenPart> _hiddenLater;
    int _maxTextureSize = 2048, _openings = 0;
    bool _tried = false;
};
inline constinit Global<Graphics> TheGraphics;
}
