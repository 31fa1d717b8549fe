/*
 * Colours and moves two kinds of butterfly. The first tints its material and glow with two fixed
 * colours and fades into a flight after a random wait. The second picks a colour scheme, turns it
 * into a small texture for its wings, and flies in circles when its base class calls for the
 * wander mode. Both colour the glow through the same helper and change only a material of their
 * own.
 */
#include "world/scenery/butterfly.h"
#include "engine/animation/animator.h"
#include "engine/render/material.h"
#include "engine/render/particles.h"
#include <cmath>

static const Register<ButterflyController> glowing("ButterflyController");
static const Register<ButterflyCritterController> critter("ButterflyCritterController");

// The light around it has the butterfly's colour, and its own strength.
static void Tint(const Ref<engine::Emitter>& glow, Color color) {
    if (!glow) return;
    // Each start colour keeps its alpha, so a faint glow stays faint. An emitter without start
    // colours gets one at full alpha.
    for (auto& each : glow->StartColors) each = color.WithAlpha(each.a);
    if (glow->StartColors.empty()) glow->StartColors = {color.WithAlpha(1)};
}

// ---------------------------------------------------------------------- With a light

void ButterflyController::Describe(Fields& fields) {
    ENGINE_FIELDS(ColorLight, ColorDark, Mesh, IdleAnimIndex, Anim, GlowParticle);
}

void ButterflyController::OnStart() {
    constexpr auto COLOR_PROPERTY_DARK = "_BaseColor", COLOR_PROPERTY_LIGHT = "_HighlightColor";
    auto& material = Mesh ? Mesh->SharedMaterial() : nullptr;
    if (material && material->Has(COLOR_PROPERTY_DARK) && material->Has(COLOR_PROPERTY_LIGHT)) {
        // Its own material is coloured, because a change to the shared one would show on every
        // butterfly that uses it.
        auto& own = Mesh->OwnMaterial();
        own.SetColor(COLOR_PROPERTY_DARK, ColorDark);
        own.SetColor(COLOR_PROPERTY_LIGHT, ColorLight);
    }
    Tint(GlowParticle, ColorDark);
}

void ButterflyController::OnEnabled() {
    static constexpr const char* IDLE_ANIMS[] = {"Fly_01", "Fly_02", "Fly_03"};
    constexpr float longestWait = 5, fade = 0.5f;
    // Has to come before the wait is set up, since the index later reads the array of three names
    // unchecked.
    if (IdleAnimIndex < 0 || IdleAnimIndex > 2) IdleAnimIndex = 0;
    // The random wait keeps butterflies that appear together from moving in step. Disabling
    // cancels it, and enabling again draws a new one.
    engine::After(&Object(), engine::Chance->Range(0.f, longestWait), [this] {
        if (Anim) Anim->CrossFade(IDLE_ANIMS[IdleAnimIndex], fade);
    });
}
void ButterflyController::OnDisabled() { engine::CancelTweens(&Object()); }

// ---------------------------------------------------------------------- With a colour scheme

Color ColorScheme::At(float share) const {
    // Also keeps the size minus one below from wrapping round on an empty list.
    if (Colors.empty()) return {1, 1, 1, 1};
    // With three colours, a share of 0.75 gives place 1.5, halfway between the second and the
    // third. A share of 1 gives place 2, where the cap on the second index keeps it inside the
    // list.
    float place = std::clamp(share, 0.f, 1.f) * float(Colors.size() - 1);
    auto before = std::size_t(place), after = std::min(before + 1, Colors.size() - 1);
    return Lerp(Colors[before], Colors[after], place - float(before));
}

void ButterflyCritterController::Describe(Fields& fields) {
    AnimatedObjectController::Describe(fields);
    ENGINE_FIELDS(Gradients, GradientID, MeshRenderer);
}

void ButterflyCritterController::OnStart() {
    constexpr auto field = "_GradientTex";
    constexpr int size = 16;
    if (Gradients.empty()) return;
    // An index beyond the list counts as no choice and leads to a random scheme, as -1 does.
    bool isChosen = GradientID >= 0 && GradientID < int(Gradients.size());
    auto& scheme = Gradients[std::size_t(isChosen ? GradientID : engine::Chance->Range(0, int(Gradients.size())))];
    Tint(Object().FindBelow<engine::Emitter>(), scheme.At(0));
    auto& material = MeshRenderer ? MeshRenderer->SharedMaterial() : nullptr;
    if (material && material->Has(field)) MeshRenderer->OwnMaterial().SetTexture(field, createTexture(scheme, size));
}

std::shared_ptr<engine::Texture> ButterflyCritterController::createTexture(const ColorScheme& gradient, int size) {
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < size; i++) {
        // Samples lie at 0, 1/16, 2/16 and so on up to 15/16 when the size is 16.
        Color color = gradient.At(float(i) / float(size));
        // Four bytes for each pixel, with alpha always full whatever the scheme says. A part of
        // 0.5 becomes 127.5 and is rounded to 128.
        for (float part : {color.r, color.g, color.b, 1.f}) pixels.push_back(std::uint8_t(std::lround(part * 255)));
    }
    return engine::Texture::FromPixels(size, 1, std::move(pixels));
}

void ButterflyCritterController::PlayWanderAnimation() {
    // A random starting point keeps several butterflies from beating their wings in step. Without
    // an animation it still circles.
    if (auto animation = Animation(); !animation.empty()) _animator->Play(animation, 0, engine::Chance->Share());
    float radius = RangeMultiplier * 0.5f;
    bool isBackwards = engine::Chance->Range(0, 2) == 1;
    // The middle is captured once and each position is worked out from it, so rounding doesn't
    // make the circle drift. A RangeMultiplier of 1 gives a radius of 0.5.
    auto fly = [this, radius, isBackwards, middle = Object().LocalPosition()](float time) {
        float angle = 2 * engine::Pi * time;
        Object().SetLocalPosition(middle + Vector3(radius * std::cos(angle), 0, radius * std::sin(angle)));
        // The turn keeps pace with the circle. At time 0.25 it is 0 degrees forwards and -180
        // backwards, so it faces the opposite way when it flies the opposite way.
        Object().SetLocalAngles({0, -360 * time + (isBackwards ? -90.f : 90.f), 0});
    };
    // One round takes Interval seconds and repeats without end. Times 0 and 1 are the same point
    // of the circle, so there is no jump between rounds.
    engine::Schedule->Value(&Object(), isBackwards ? 1.f : 0.f, isBackwards ? 0.f : 1.f, Interval, fly).Repeat(-1);
}
