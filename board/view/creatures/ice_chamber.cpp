/*
 * Shows how far the ice has melted by fading between stages. SetMovesLeft turns the moves into a
 * stage, and ShowPhase fades that one in and the one before it out.
 */
#include "board/view/creatures/ice_chamber.h"
#include "core/util/objects.h"
#include "engine/render/renderer.h"
#include "engine/render/tweens.h"

static const Register<IceChamber> registered("IceChamber");

void IceChamber::Describe(Fields& fields) { ENGINE_FIELDS(Phases, PhasesEffect); }

void IceChamber::OnCreated() { _sr = Object().Find<engine::Sprite>(); }

void IceChamber::SetMovesLeft(int frozenMoves) {
    constexpr float untilItGoes = 0.5f;
    int phases = int(Phases.size());
    if (phases <= 0) return;
    // With 3 stages, 3 moves give stage 0 and 1 move gives stage 2. At 0 moves the index is 3,
    // past the end: nothing new appears, the last stage fades, and the object goes after it.
    _index = std::clamp(phases - frozenMoves, 0, phases);
    if (_index == phases) engine::DestroyAfter(&Object(), untilItGoes);
    ShowPhase();
}

void IceChamber::ShowPhase() {
    if (!_sr) return;
    Show(std::size_t(_index), true);
    // Only the stage just before is hidden, so the count has to fall one by one.
    if (_index > 0) Show(std::size_t(_index - 1), false);
}

void IceChamber::Show(std::size_t phase, bool isShown) {
    constexpr float seconds = 0.4f;
    if (phase >= Phases.size()) return;
    if (auto& picture = Phases[phase]) {
        if (isShown) picture->SetActive(true);
        // Stops a fade still under way, which would pull against the new one.
        engine::CancelTweens(picture);
        engine::Fade(picture, isShown ? 1.f : 0.f, seconds);
    }
    if (phase < PhasesEffect.size()) CGUtil::SetActive(PhasesEffect[phase], isShown);
}
