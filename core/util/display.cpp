/*
 * Helpers without state of their own for what is drawn: render textures, a sprite's picture on a
 * material, clips played in a given time, and boxes around objects. The functions for clips share
 * FindClip, and those for boxes share Extent, which grows around each point it is given.
 */
#include "core/util/display.h"
#include "core/constants/shader_values.h"
#include "core/log/log.h"
#include "engine/animation/animator.h"
#include "engine/base/text.h"
#include "engine/physics/colliders.h"
#include "engine/render/mesh.h"

namespace CGUtil {

std::shared_ptr<engine::RenderTexture> NewRenderTexture(int width, int height, bool depth) {
    return engine::RenderTexture::Make(width, height, depth);
}
void FreeRenderTexture(std::shared_ptr<engine::RenderTexture>& texture) {
    if (texture) texture->Free();
    // Empties the caller's pointer as well, so a second call does nothing.
    texture = nullptr;
}

void AssignSpriteToMeshRenderer(const engine::Ref<engine::Renderer>& renderer,
                                const std::shared_ptr<engine::Picture>& sprite, std::string_view textureProperty) {
    if (!renderer || !sprite) return;
    if (textureProperty.empty()) textureProperty = GameConst::MATERIAL_MAIN_TEX_PROPERTY;
    // Looked at before OwnMaterial is asked for, so a renderer without a material ends in a
    // warning.
    if (!renderer->SharedMaterial())
        return Log::Warning(nullptr, "No material attached to " + renderer->Object().Name());
    auto texture = sprite->InTexture();
    if (!texture) return;
    auto& material = renderer->OwnMaterial();
    if (!material.Has(textureProperty))
        return Log::Warning(nullptr, "Material doesn't have property " + std::string(textureProperty));
    // A sprite may fill only a part of its texture. The corner of that part becomes the offset and
    // its size the scale, so the material shows the part and not the whole.
    auto part = sprite->TextureRect();
    material.SetTexture(textureProperty, texture);
    material.SetTextureOffset(textureProperty, {part.x, part.y});
    material.SetTextureScale(textureProperty, {part.width, part.height});
}

// The first clip with the name counts, and empty entries are passed over. Null when the animator,
// its controller or the clip is missing.
static std::shared_ptr<engine::Clip> FindClip(const engine::Ref<engine::Animator>& animator, std::string_view name) {
    if (animator && animator->GetController())
        for (auto& clip : animator->GetController()->Clips())
            if (clip && clip->Name == name) return clip;
    return nullptr;
}
std::shared_ptr<engine::Clip> GetAnimationClipFromAnimator(const engine::Ref<engine::Animator>& animator,
                                                           std::string_view name) {
    auto clip = FindClip(animator, name);
    // Warns only when there was a controller to search. A missing animator or controller gives
    // null without a word.
    if (!clip && animator && animator->GetController())
        Log::Warning("CGUtil", "Animator " + animator->Object().Name() + " does not contain an animation clip named " +
                                   std::string(name) + ". Make sure you aren't mistaking this for the state");
    return clip;
}
// 0 stands for a clip that wasn't found as well, and no warning is written.
float GetAnimDuration(const engine::Ref<engine::Animator>& animator, std::string_view name) {
    auto clip = FindClip(animator, name);
    return clip ? clip->Length : 0;
}
// A clip of 2 seconds with a duration of 0.5 plays at speed 4. The name serves both to find the
// clip and to play, so the length is known only where a clip bears the name that is played. The
// speed stays on the animator afterwards.
void PlayAnimScaled(const engine::Ref<engine::Animator>& animator, std::string_view name, float duration) {
    if (!animator) return;
    float length = GetAnimDuration(animator, name);
    // With an unknown length the speed would be 0, and the figure would stand still for good.
    animator->Speed = duration > 0 && length > 0 ? length / duration : 1;
    animator->Play(name);
}

namespace {
struct Extent {
    bool empty = true;
    engine::Vector3 low, high;
    void Add(engine::Vector3 point) {
        // The first point becomes both corners. Growing from the initial values instead would draw
        // a place into the box where nothing is.
        if (empty) {
            low = point;
            high = point;
            empty = false;
        }
        low = {std::min(low.x, point.x), std::min(low.y, point.y), std::min(low.z, point.z)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y), std::max(high.z, point.z)};
    }
    void Add(const engine::Bounds& bounds) {
        // Two opposite corners are enough, since the box lies along the axes.
        Add(bounds.center - bounds.size / 2);
        Add(bounds.center + bounds.size / 2);
    }
    void AddDrawn(const engine::SceneObject& object, engine::Hidden hidden) {
        // Shadows would make the box larger than the thing itself. They are known by the end of
        // their object's name in any case, so "BlockShadow" and "block_shadow" are both left out.
        auto isShadow = [](auto& drawn) { return engine::ToLower(drawn->Object().Name()).ends_with("shadow"); };
        for (auto& sprite : object.FindAllBelow<engine::Sprite>(engine::Self::Include, hidden))
            if (sprite->Image() && !isShadow(sprite)) Add(sprite->WorldBounds());
        for (auto& mesh : object.FindAllBelow<engine::MeshView>(engine::Self::Include, hidden))
            if (!isShadow(mesh)) Add(mesh->WorldBounds());
    }
    engine::Bounds Box() const { return {(low + high) / 2, high - low}; }
};
}

engine::Bounds GetObjectBounds(const engine::Ref<engine::SceneObject>& object) {
    if (!object) return {};
    Extent extent;
    extent.AddDrawn(*object, engine::Hidden::Skip);
    // Colliders count whatever their name is, so the box can be larger than what is drawn.
    for (auto& collider : object->FindAllBelow<engine::Collider>()) extent.Add(collider->WorldBounds());
    // An object with nothing to measure gets a box of 2 by 2 by 2 around its position, so that
    // callers still have a size to work with.
    return extent.empty ? engine::Bounds{object->Position(), {2, 2, 2}} : extent.Box();
}

// Unlike GetObjectBounds this counts hidden objects, leaves colliders out and puts no box around
// the position when nothing is drawn.
engine::Bounds GetDrawnBounds(const engine::Ref<engine::SceneObject>& object) {
    Extent extent;
    if (object) extent.AddDrawn(*object, engine::Hidden::Include);
    return extent.Box();
}
}
