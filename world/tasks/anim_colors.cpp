/*
 * Changes the alpha or a material value of renderers over time. A play prepares the look at once,
 * schedules the change after the delay, and returns Delay plus Duration. The object is treated as
 * one whole, so ObjectMode and CascadeDelay have no effect on how these movements play.
 */
#include "world/tasks/anim_colors.h"

static const Register<AnimFade> fade("AnimFade");
static const Register<AnimCrossFadeTexture> crossFade("AnimCrossFadeTexture");
static const Register<AnimWaterTint> waterTint("AnimWaterTint");

// Hidden renderers count too, so parts that are shown only later change along with the rest.
static std::vector<Ref<engine::Renderer>> AllDrawn(const SceneObject& object) {
    return object.FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include);
}

// ---------------------------------------------------------------------- Fading

void AnimFade::Describe(Fields& fields) {
    AnimBase::Describe(fields);
    ENGINE_FIELDS(FadeMode, Duration, FadeEffect, CustomEffect, EffectPosition, CustomEffectPosition, FadeEffectDelay,
                  FadeEffectSizeBias);
}
// Does not call AnimBase::OnCreated, so _objects stays empty. The list is taken once: renderers
// added later do not fade.
void AnimFade::OnCreated() { _drawn = AllDrawn(Object()); }

float AnimFade::PlayAnimation(float delay) {
    // Fading in runs from 0 to 1 and fading out from 1 to 0, hence 1 - from as the end. The first
    // alpha is set at once, so what fades in is already invisible during the delay.
    float from = FadeMode == FadeModeType::In ? 0 : 1, begin = Delay + delay;
    SetMaterialAlpha(from);
    engine::Schedule->Value(this, from, 1 - from, Duration, [this](float alpha) { SetMaterialAlpha(alpha); })
        .Delay(begin);
    auto bounds = GetAllMeshBounds(&Object());
    // FadeEffectDelay counts from the start of the fade and is not part of the time returned.
    After(begin + FadeEffectDelay, [this, bounds] {
        CreateEffect(GetEffectPosition(EffectPosition, bounds.center, Object().Position(), CustomEffectPosition),
                     GetEffectSize(bounds));
    });
    return Delay + Duration;
}

void AnimFade::SetMaterialAlpha(float alpha) {
    for (auto& drawn : _drawn)
        if (drawn) drawn->SetAlpha(alpha);
}
Ref<EffectController> AnimFade::CreateEffect(Vector3 position, Vector3 size) {
    if (FadeEffect == FadeEffectType::None) return {};
    return CreateMapEffect(AppearEffect(FadeEffect, CustomEffect), position, size + FadeEffectSizeBias);
}

// ---------------------------------------------------------------------- Another look

void AnimCrossFadeTexture::Describe(Fields& fields) {
    AnimBase::Describe(fields);
    ENGINE_FIELDS(LerpMat, Duration);
}
float AnimCrossFadeTexture::PlayAnimation(float delay) {
    assignLerpMaterial();
    engine::Schedule->Value(this, 0, 1, Duration, [this](float value) { setMaterialLerp(value); }).Delay(Delay + delay);
    return Delay + Duration;
}
void AnimCrossFadeTexture::assignLerpMaterial() {
    // Without a material the list is not filled, so the later steps have nothing to change, though
    // the full time is still returned.
    if (!LerpMat) return;
    _drawn = AllDrawn(Object());
    for (auto& drawn : _drawn) drawn->SetSharedMaterial(LerpMat);
}
void AnimCrossFadeTexture::setMaterialLerp(float value) {
    for (auto& drawn : _drawn)
        if (drawn) drawn->OwnMaterial().SetFloat("_Lerp", value);
}

// ---------------------------------------------------------------------- Water

void AnimWaterTint::Describe(Fields& fields) {
    AnimBase::Describe(fields);
    ENGINE_FIELDS(Duration);
}
// Without a renderer SetBlend does nothing and only the time passes.
void AnimWaterTint::OnCreated() { _water = Object().Find<engine::Renderer>(); }
float AnimWaterTint::PlayAnimation(float delay) {
    SetBlend(0);
    engine::Schedule->Value(this, 0, 1, Duration, [this](float value) { SetBlend(value); }).Delay(Delay + delay);
    return Delay + Duration;
}
void AnimWaterTint::SetBlend(float value) {
    if (_water) _water->OwnMaterial().SetFloat(BLEND_NAME, value);
}
