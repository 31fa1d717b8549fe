#pragma once
#include "engine/scene/component.h"
#include <memory>
#include <string_view>

namespace engine {
class Animator;
class Clip;
class Picture;
class Renderer;
class RenderTexture;
}

// Textures, clips and the room that things take up. Everything here accepts objects that are gone.

namespace CGUtil {

std::shared_ptr<engine::RenderTexture> NewRenderTexture(int width, int height, bool depth);

// Frees the texture at once, whoever else holds it.
void FreeRenderTexture(std::shared_ptr<engine::RenderTexture>& texture);

// Lets the renderer's own material show a picture as one of its textures.
void AssignSpriteToMeshRenderer(const engine::Ref<engine::Renderer>& renderer,
                                const std::shared_ptr<engine::Picture>& sprite, std::string_view textureProperty = {});

std::shared_ptr<engine::Clip> GetAnimationClipFromAnimator(const engine::Ref<engine::Animator>& animator,
                                                           std::string_view clip);

// In seconds, or 0 for an unknown clip.
float GetAnimDuration(const engine::Ref<engine::Animator>& animator, std::string_view clip);

// Plays a clip so fast that it takes `duration` seconds.
void PlayAnimScaled(const engine::Ref<engine::Animator>& animator, std::string_view name, float duration);

// Around all that is drawn or can be hit on an active object and below it. Shadows don't count. Where nothing is, a box
// of two units.
engine::Bounds GetObjectBounds(const engine::Ref<engine::SceneObject>& object);

// Around all that is drawn there, hidden or not. Where nothing is, an empty box at the origin.
engine::Bounds GetDrawnBounds(const engine::Ref<engine::SceneObject>& object);
}
