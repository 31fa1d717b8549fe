/*
 * Drives two halves through one motion whose value runs from 0 to 1 until the explode delay of the
 * board is over. InitEffect stores their rest poses, EffectUpdate works out position, turn and
 * scale from those and the value alone, and EndEffect restores position and angles and hides the
 * halves. Unless all four objects are set, nothing is stored or moved.
 */
#include "effects/double_rainbow_merge.h"
#include "board/model/board_config.h"
#include "core/util/objects.h"
#include <cmath>

static const Register<DoubleRainbowMergeEffectController> registered("DoubleRainbowMergeEffectController");

void DoubleRainbowMergeEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(rainbow1, rainbow2, rainbowModel1, rainbowModel2, RotationAmpCurve, TranslationAmpCurve, ScaleCurve,
                  TranslationFrequencyCurve, TranslationAmp, RotationAmp, ScaleAmount, TranslationFrequency,
                  RotationFrequency);
    fields("OnSpawned", &DoubleRainbowMergeEffectController::OnSpawned);
}

bool DoubleRainbowMergeEffectController::IsWhole() const {
    return rainbow1 && rainbow2 && rainbowModel1 && rainbowModel2;
}

void DoubleRainbowMergeEffectController::OnCreated() {
    // The poses must be stored before OnSpawned, whose reset writes them back.
    InitEffect();
    OnSpawned();
}

void DoubleRainbowMergeEffectController::OnSpawned() {
    ResetEffect();
    PlayEffect();
}

void DoubleRainbowMergeEffectController::InitEffect() {
    if (!IsWhole()) return;
    _first = {rainbow1, rainbowModel1, rainbow1->LocalPosition(), rainbowModel1->LocalAngles()};
    _second = {rainbow2, rainbowModel2, rainbow2->LocalPosition(), rainbowModel2->LocalAngles()};
}

void DoubleRainbowMergeEffectController::ResetEffect() {
    EndEffect();
    // EndEffect leaves the scale alone, so the swelling of the last use is undone here. The models
    // are empty if nothing was stored.
    for (auto* half : {&_first, &_second})
        if (half->model) half->model->SetLocalScale(1);
}

void DoubleRainbowMergeEffectController::PlayEffect() {
    CGUtil::SetActive(rainbow1, true);
    CGUtil::SetActive(rainbow2, true);
    // An old motion would go on moving the halves, and its end would hide them in the middle of
    // the new one.
    _motion.Cancel();
    if (rainbow1 && rainbow2) {
        float untilTheBurst = BoardConfig::instance().DoubleRainbowExplodeDelay;
        _motion = engine::Schedule->Value(this, 0.f, 1.f, untilTheBurst, [this](float value) { EffectUpdate(value); });
        _motion.Then(this, [this] { EndEffect(); });
    }
    EffectController::PlayEffect();
}

void DoubleRainbowMergeEffectController::EffectUpdate(float value) {
    if (!IsWhole()) return;
    float round = 2 * engine::Pi * value;
    float angle = round * TranslationFrequency * TranslationFrequencyCurve.At(value);
    // The 0.5 matches the one in the way below: with an amplitude of 0 and an angle of 0 the way
    // is 0.5 - 0.5 = 0, and the half sits at its rest.
    float radius = TranslationAmp * TranslationAmpCurve.At(value) + 0.5f;
    float swing = round * RotationFrequency, lean = RotationAmp * RotationAmpCurve.At(value);
    // Pieces stand upright, whichever way the effect lies.
    auto upright = Inverse(Object().Rotation());
    for (auto [half, side] : {std::pair(&_first, 1.f), {&_second, -1.f}}) {
        // At value 0.25, with a frequency of 2 and curves at 1, the angle is pi and the radius 0.6
        // + 0.5 = 1.1, so the way is (1.6, 0). The second half goes to the mirrored place.
        Vector3 way(0.5f - radius * std::cos(angle), radius * std::sin(angle), 0);
        // The depth is flattened to 0 during the motion; EndEffect brings the stored one back.
        half->rainbow->SetLocalPosition(Vector3(half->position.x, half->position.y, 0) + way * side);
        // Sine and cosine are a quarter swing apart, so the lean wanders around instead of rocking
        // along one line. The halves lean opposite ways.
        Vector3 turn(-lean * std::sin(swing) * side, 1, -lean * std::cos(swing) * side);
        half->model->SetLocalRotation(upright * engine::FromAngles(half->angles + turn));
        half->model->SetLocalScale(ScaleAmount * ScaleCurve.At(value));
    }
}

void DoubleRainbowMergeEffectController::EndEffect() {
    if (!IsWhole()) return;
    for (auto* half : {&_first, &_second}) {
        half->rainbow->SetLocalPosition(half->position);
        half->model->SetLocalAngles(half->angles);
        half->rainbow->SetActive(false);
    }
}
