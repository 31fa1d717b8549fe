/*
 * Plays the leap of the animal onto a rival, using the steps of BoosterSequence with some of its
 * own. Init keeps the place and begins the show, and start hands the steps to Play in their order.
 * The ice appears in celebrate and goes in jumpAway.
 */
#include "board/powers/boosters/ice_chamber_controller.h"
#include "app/config/animals/animal_config.h"
#include "board/model/board_config.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/view/board_scene.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"

static const Register<IceChamberController> registered("IceChamberController");

// In front of the rival.
constexpr float ICE_CHAMBER_OFFSET = -15;

void IceChamberController::Describe(Fields& fields) {
    BoosterSequence::Describe(fields);
    // The template from which celebrate makes the ice; iceEffect, without the underscore, is the
    // piece now in the scene.
    fields("IceEffect", _iceEffect);
}

void IceChamberController::Init(Vector3 rival) {
    _targetPosition = rival;
    Begin(nullptr);
}

void IceChamberController::start() {
    using Show = BoosterSequence;
    // Replaces the depth given to Init, and must be done before the steps run, since celebrate
    // places the ice and lights by it.
    _targetPosition.z = BoardScene::GetSpriteLayerOffset("Booster") + ICE_CHAMBER_OFFSET;
    CGUtil::SetLayerAll(AnimalRoot, GameConst::UL_UI);
    // The animal is needed for them. They work again once it is back.
    if (auto boosters = BoosterController::instance()) boosters->DisableBoosters();
    // The pointers name the base class, but the calls are virtual, so the four steps overridden
    // here are the ones that run.
    Play({&Show::anticipateJump, &Show::jumpTo, &Show::followThrough, &Show::celebrate, &Show::jumpAway, &Show::end});
}

void IceChamberController::followThrough() {
    float seconds = BoardConfig::instance().BoosterSequencFollowThroughDuration;
    if (auto config = AnimalConfig::instance()) playAnimation(config->BreakerJumpFollowThrough, seconds);
    if (AnimalRoot) engine::TurnLocal(AnimalRoot, {0, 230, 0}, seconds);
    // Outside both tests, so the show moves on after the same time even without a configuration or
    // an animal.
    NextAfter(seconds);
}

// Longer than with a booster, or nobody would see the ice.
void IceChamberController::celebrate() {
    constexpr float seconds = 1, nearer = -30;
    auto& config = BoardConfig::instance();
    // Called before anything that may be missing, so that a lack of effects costs only the ice or
    // the light, not the rest of the show.
    CelebrateFor(seconds);
    iceEffect = engine::Instantiate(_iceEffect);
    // Depths add up: -15 from start and -30 here put the ice at -45 from the booster layer.
    if (iceEffect) iceEffect->SetPosition(_targetPosition + Vector3(0, 0, nearer));
    auto effects = ParticleManager::instance();
    if (!effects) return;
    effects->SetUpLightFX(_targetPosition, config.LineBreakerLightIntensity, config.LineBreakerLightRange,
                          config.LineBreakerLightDuration);
    effects->SetUpWarpFX(_targetPosition, config.LineBreakerWarpIntensity, config.LineBreakerWarpRange,
                         config.LineBreakerWarpDuration);
}

void IceChamberController::jumpAway() {
    BoosterSequence::jumpAway();
    // The ice goes as soon as the animal has been sent off, not at the end of its way back.
    engine::Destroy(iceEffect);
}

void IceChamberController::end() {
    BoosterSequence::end();
    engine::Destroy(&Object());
}

void IceChamberController::OnDestroyed() {
    // For a show that is torn down between celebrate and jumpAway, which would otherwise leave its
    // ice in the scene.
    engine::Destroy(iceEffect);
    BoosterSequence::OnDestroyed();
}
