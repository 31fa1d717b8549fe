/*
 * Moves pictures between the engine's Texture objects and the graphics chip. A texture gets its
 * chip name late: Bind finds _id at zero and calls Upload, which reserves storage and fills it
 * with the texture's own pixels, with a drawing made by a TextureJob, or with nothing. The name
 * then lasts until Release or until the context closes. Upload and Read turn the rows over, since
 * the chip counts them from the bottom. Copying and wiping borrow one shared framebuffer, the
 * copier, and take their texture off it afterwards.
 */
#include "engine/base/log.h"
#include "engine/base/work.h"
#include "engine/render/chip/graphics_context.h"
#include "engine/render/drawing.h"
#include <atomic>

// Textures on the graphics chip: what is drawn with, and what is drawn into.

namespace engine {

namespace {

// The chip keeps these settings with the texture that is bound, so the caller binds it first.
// Neither filter needs smaller levels, as Upload reserves a single one.
void UseFilter(GLenum kind, const Texture& texture) {
    int filter = texture.Filter == TextureFilter::Point ? GL_NEAREST : GL_LINEAR;
    int wrap = texture.Wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(kind, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(kind, GL_TEXTURE_WRAP_T, wrap);
}

// Whether the chip found memory for the texture that is bound.
bool HasMemory(GLenum kind) {
    GLint isThere = 0;
    // glTexStorage sets this flag when it succeeds, so a texture that got no storage still answers
    // 0.
    glGetTexParameteriv(kind, GL_TEXTURE_IMMUTABLE_FORMAT, &isThere);
    return isThere;
}

// Copies the first layers of a texture into the one that is bound.
void CopyLayers(GLuint copier, GLuint from, int layers, int width, int height) {
    glBindFramebuffer(GL_FRAMEBUFFER, copier);
    for (int i = 0; i < layers; i++) {
        glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, from, 0, i);
        glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, i, 0, 0, width, height);
    }
    // A deleted texture keeps its memory while a framebuffer that isn't bound still holds it, so
    // it is taken off before the caller deletes it.
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, 0, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

void Flip(std::vector<std::uint8_t>& rgba, int width, int height) {
    std::size_t row = std::size_t(width) * 4;
    // With 5 rows, 0 swaps with 4 and 1 with 3, while row 2 stays.
    for (int y = 0; y < height / 2; y++)
        std::swap_ranges(&rgba[std::size_t(y) * row], &rgba[std::size_t(y) * row] + row,
                         &rgba[std::size_t(height - 1 - y) * row]);
}
}

// The pixels of a picture file that is a texture of its own. A worker draws them; whoever needs them before it has begun
// does it instead, since the worker may have much else to do first.
struct TextureJob {
    std::shared_ptr<const Drawing> drawing;
    int width, height;
    Pixels pixels;
    std::atomic<bool> begun = false, done = false;

    void Draw() {
        // The exchange lets one caller through. A second one comes back at once, perhaps before
        // there are pixels, so it has to wait for done as well.
        if (begun.exchange(true)) return;
        // Whoever waits goes on without a picture when there is no memory for it.
        Guard("drawing a texture", [this] {
            pixels = drawing->Draw(width, height);
            if (!pixels.rgba.empty()) Flip(pixels.rgba, pixels.width, pixels.height);
        });
        // Set after the pixels are written, so a thread that sees it can read them. A drawing that
        // came out empty ends the wait too.
        done = true;
        done.notify_all();
    }
};

std::shared_ptr<TextureJob> Graphics::JobFor(const Texture& texture) const {
    auto job = std::make_shared<TextureJob>();
    job->drawing = texture._source;
    int sharpness = 1;
    if (job->drawing->AnySize() && !job->drawing->isSoft) {
        int most = std::max(1, _maxTextureSize / std::max(texture.Width(), texture.Height()));
        // Rounds up in steps of 720 rows: a height of 720 gives 1439 / 720 = 1, and 1080 gives
        // 1799 / 720 = 2. The upper limit keeps the longer side within what the chip takes: with
        // 4096 and a side of 1500 it is 2. It is at least 1, or clamp would get its bounds in the
        // wrong order.
        sharpness = std::clamp((Screen->Height() + 719) / 720, 1, most);
    }
    job->width = texture.Width() * sharpness;
    job->height = texture.Height() * sharpness;
    return job;
}

void Graphics::DrawAhead(const Texture& texture) {
    if (!IsOpen() || texture.Width() <= 0 || texture.Height() <= 0) return;
    auto job = JobFor(texture);
    _context->jobs[&texture] = job;
    // The worker shares the job and doesn't touch the texture, so it can finish after the texture
    // has gone.
    RunOnWorker(Nobody, [job] { job->Draw(); }, {});
}

bool Graphics::IsDrawn(const Texture& texture) const {
    if (!_context) return true;
    auto job = _context->jobs.find(&texture);
    return job == _context->jobs.end() || job->second->done;
}

std::shared_ptr<Texture> Graphics::MakeTexture(int width, int height) {
    auto texture = std::make_shared<Texture>();
    texture->_width = width;
    texture->_height = height;
    texture->_isPage = true;
    if (!IsOpen()) return nullptr;
    Bind(0, texture.get());
    return HasMemory(GL_TEXTURE_2D) ? texture : nullptr;
}

// Makes layers of one array texture, either a new one or the one that beside belongs to. With 2
// layers there and a count of 3, the array grows to 5 and the new textures get layers 2, 3 and 4.
// When memory runs out the answer is empty and the old array stays in use.
std::vector<std::shared_ptr<Texture>> Graphics::MakeTextures(int width, int height, int count, const Texture* beside) {
    std::vector<std::shared_ptr<Texture>> textures;
    if (!IsOpen() || !count) return textures;
    auto make = [&] {
        auto texture = std::make_shared<LayeredTexture>();
        texture->_width = width;
        texture->_height = height;
        texture->_isPage = true;
        return texture;
    };
    // A texture can't grow, so a larger one takes its place.
    auto whole = beside ? LayeredTexture::Of(beside)->whole : make();
    int before = std::exchange(whole->layers, whole->layers + count);
    // With its name at zero, Bind uploads the whole again with the new number of layers. Its
    // layers refer to the whole and not to the chip's name, so they follow by themselves.
    GLuint old = std::exchange(whole->_id, 0);
    Bind(0, whole.get());
    bool hasMemory = HasMemory(GL_TEXTURE_2D_ARRAY);
    if (old) {
        if (hasMemory)
            CopyLayers(_context->copier, old, before, width, height);
        else
            std::swap(whole->_id, old);
        // After the swap old holds the name that was just made, so this deletes whichever of the
        // two isn't kept.
        glDeleteTextures(1, &old);
        // It is on the list of those that are on the chip already.
        _context->textures.pop_back();
    }
    if (!hasMemory) {
        whole->layers = before;
        return textures;
    }
    for (int i = 0; i < count; i++) {
        auto texture = make();
        texture->whole = whole;
        texture->layer = before + i;
        textures.push_back(std::move(texture));
    }
    return textures;
}

void Graphics::Bind(int place, const Texture* texture) {
    glActiveTexture(GLenum(GL_TEXTURE0 + place));
    if (!texture || texture->Freed() || texture->Width() <= 0) return glBindTexture(GL_TEXTURE_2D, _context->white);
    GLenum kind = LayeredTexture::Of(texture) ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D;
    if (texture->_id)
        glBindTexture(kind, texture->_id);
    else
        Upload(*texture);
    // Both settings in one number: Filter 1 and Wrap 1 make 3. Compared with what the chip was
    // last told, it lets changed settings through and spares the calls for unchanged ones. Upload
    // sets -1 to force them.
    int look = int(texture->Filter) * 2 + int(texture->Wrap);
    if (std::exchange(texture->_look, look) != look) UseFilter(kind, *texture);
}

// Makes the texture on the chip and leaves it bound.
void Graphics::Upload(const Texture& texture) {
    glGenTextures(1, &texture._id);
    // Close walks this list to set the names back to zero, so Release has to take a texture off it
    // before the texture is destroyed.
    _context->textures.push_back(&texture);
    auto* layered = LayeredTexture::Of(&texture);
    counts.newTextures += layered ? layered->layers : 1;
    texture._look = -1;
    int width = texture.Width(), height = texture.Height();
    if (layered) {
        glBindTexture(GL_TEXTURE_2D_ARRAY, texture._id);
        return glTexStorage3D(GL_TEXTURE_2D_ARRAY, 1, GL_RGBA8, width, height, layered->layers);
    }
    glBindTexture(GL_TEXTURE_2D, texture._id);
    // This gives up the texture's own copy. If it is uploaded again, after Close for example,
    // these pixels are there only if somebody has set them anew.
    std::vector<std::uint8_t> pixels = std::exchange(texture._pixels, {});
    // The v coordinate grows upwards, but rows come from the top.
    if (!pixels.empty()) Flip(pixels, width, height);
    if (texture._source) {
        auto job = JobFor(texture);
        // The screen may have changed its size since the worker was asked.
        if (auto ahead = _context->jobs.extract(&texture);
            ahead && ahead.mapped()->width == job->width && ahead.mapped()->height == job->height)
            job = ahead.mapped();
        if (!job->done) awaited++;
        // Three cases meet here: a job that nobody has begun is drawn on this thread, one that a
        // worker is busy with is waited for below, and a finished one passes straight through.
        job->Draw();
        job->done.wait(false);
        if (!job->pixels.rgba.empty()) {
            width = job->pixels.width;
            height = job->pixels.height;
            pixels = std::move(job->pixels.rgba);
        }
    }
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    if (!pixels.empty())
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    else if (!texture._isPage)
        Wipe(texture);
}

// Without pixels a texture would show old memory. This may come in the middle of a draw call's preparation.
void Graphics::Wipe(const Texture& texture) {
    // What changes here is put back at the end, because DrawNow has already bound its target and
    // set its clipping when SetMaterial binds a new texture.
    GLint frame = 0;
    GLboolean mask[4];
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &frame);
    glGetBooleanv(GL_COLOR_WRITEMASK, mask);
    bool isCut = glIsEnabled(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_FRAMEBUFFER, _context->copier);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture._id, 0);
    glDisable(GL_SCISSOR_TEST);
    glColorMask(true, true, true, true);
    constexpr float nothing[4] = {};
    // This takes its color as an argument and leaves the one of glClearColor alone. Scissor and
    // color mask do limit it, hence the lines above.
    glClearBufferfv(GL_COLOR, 0, nothing);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, 0, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(frame));
    glColorMask(mask[0], mask[1], mask[2], mask[3]);
    if (isCut) glEnable(GL_SCISSOR_TEST);
}

void Graphics::Write(const Texture& texture, int x, int y, int width, int height, const std::uint8_t* rgba) {
    if (!IsOpen()) return;
    auto* part = LayeredTexture::Of(&texture);
    // A layer has no storage of its own, so its whole is bound and the layer's number picks the
    // slice. Rows go in as they come, without the flip that Upload does.
    Bind(0, part ? part->whole.get() : &texture);
    if (part)
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, x, y, part->layer, width, height, 1, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
    else
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
}

void Graphics::Copy(const Texture& from, int x, int y, int width, int height, const Texture& to, int toX, int toY) {
    auto *source = LayeredTexture::Of(&from), *target = LayeredTexture::Of(&to);
    if (!IsOpen()) return;
    // A new texture needs the copier itself, so it comes first.
    Bind(0, target ? target->whole.get() : &to);
    glBindFramebuffer(GL_FRAMEBUFFER, _context->copier);
    // The source is attached by name without a Bind, so it must be on the chip already.
    if (source)
        glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, source->whole->_id, 0, source->layer);
    else
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, from._id, 0);
    if (target)
        glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, toX, toY, target->layer, x, y, width, height);
    else
        glCopyTexSubImage2D(GL_TEXTURE_2D, 0, toX, toY, x, y, width, height);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, 0, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

void Graphics::Release(Texture& texture) {
    // Lists that are waiting may still draw with this texture, so they go first, while its name is
    // valid.
    if (texture._id) DrawWaiting();
    if (_context) _context->jobs.erase(&texture);
    if (!_context || !texture._id) return;
    if (auto* target = dynamic_cast<RenderTexture*>(&texture)) {
        glDeleteFramebuffers(1, &target->_frame);
        glDeleteRenderbuffers(1, &target->_depthBuffer);
        target->_frame = target->_depthBuffer = 0;
    }
    glDeleteTextures(1, &texture._id);
    texture._id = 0;
    std::erase(_context->textures, &texture);
}

bool Graphics::Bind(const RenderTexture* target) {
    if (!target) target = _screen;
    if (!target) {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        return true;
    }
    if (target->Freed()) return false;
    // A texture that was shown before it was drawn into has a name but no framebuffer yet, so both
    // are asked for.
    if (target->_id && target->_frame) {
        glBindFramebuffer(GL_FRAMEBUFFER, target->_frame);
        return true;
    }
    Bind(0, target);
    glGenFramebuffers(1, &target->_frame);
    glBindFramebuffer(GL_FRAMEBUFFER, target->_frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target->_id, 0);
    return true;
}

// Cameras need this buffer in any case, for masks. What only passes draw into goes without.
void Graphics::AddDepth(const RenderTexture* target) {
    if (!target) target = _screen;
    if (!target || target->_depthBuffer) return;
    glGenRenderbuffers(1, &target->_depthBuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, target->_depthBuffer);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, target->Width(), target->Height());
    // This goes to whichever framebuffer is bound, so the same target has to be bound before, as
    // DrawNow does.
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target->_depthBuffer);
}

void Graphics::CopyPart(const RenderTexture* target, PixelRect part, const RenderTexture& to) {
    DrawWaiting();
    // The order matters: binding the destination makes its framebuffer, then the source is bound
    // for both reading and drawing, and the next line changes the drawing side alone.
    if (!IsOpen() || !Bind(&to) || !Bind(target)) return;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to._frame);
    glDisable(GL_SCISSOR_TEST);
    glColorMask(true, true, true, true);
    glBlitFramebuffer(part.x, part.y, part.x + part.width, part.y + part.height, 0, 0, to.Width(), to.Height(),
                      GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Graphics::Clear(const RenderTexture* target, Color color) {
    DrawWaiting();
    if (!IsOpen() || !Bind(target)) return;
    glDisable(GL_SCISSOR_TEST);
    glColorMask(true, true, true, true);
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClear(GL_COLOR_BUFFER_BIT);
}

std::vector<std::uint8_t> Graphics::Read(const RenderTexture* target) {
    DrawWaiting();
    // A target is required here, unlike in Clear. When nothing can be read, the answer has its
    // full size and holds zeros.
    int width = target->Width(), height = target->Height();
    std::vector<std::uint8_t> pixels(std::size_t(width) * std::size_t(height) * 4);
    if (!IsOpen() || !Bind(target)) return pixels;
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    Flip(pixels, width, height);
    return pixels;
}
}
