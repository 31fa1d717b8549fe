/*
 * A place chosen to have the present gets a controller, then a coin once the pause is over, and
 * OnUpdate lets the coin bob until it is taken. InitPettingDrip has to come first, since
 * AddEffects and PettingDrip do nothing without the controller. A touch of the place or of its
 * coin ends in PettingDrip, which removes the coin and asks the controller for the present. When
 * that has been shown, ClearLocation drops the controller and PettingDripsSystem chooses again,
 * perhaps this same place.
 */
#include "world/petting/petting_drip_location.h"
#include "app/game/world_touch.h"
#include "core/constants/layers.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/physics/colliders.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "ui/world_buttons.h"
#include "world/petting/ftue_petting_drips.h"
#include "world/petting/petting_drip_controller.h"
#include "world/petting/petting_drips_extensions.h"
#include "world/petting/petting_drips_system.h"
#include "world/task_state_manager.h"
#include "world/world_task.h"

static const Register<PettingDripLocation> registered("PettingDripLocation");

namespace {
// The coin floats above what can be touched of its place, so it is touched itself.
struct PettingDripCoin : Component {
    void Describe(Fields& fields) override { fields("OnTouchUp", &PettingDripCoin::OnTouchUp); }
    void OnTouchUp() {
        // AddEffects makes the coin a child of its place, so the search upwards finds it.
        if (auto place = Object().FindAbove<PettingDripLocation>()) place->OnTouchUp();
    }
};
const Register<PettingDripCoin> coin("PettingDripCoin");
}

void PettingDripLocation::Describe(Fields& fields) {
    ENGINE_FIELDS(CoinOffset, CoinScale, isTutorialNode, targetList);
    fields("OnTouchUp", &PettingDripLocation::OnTouchUp);
    fields("PettingDrip", &PettingDripLocation::PettingDrip);
}

bool PettingDripLocation::IsComplete() const {
    auto tasks = Object().FindAllBelow<WorldTask>(Self::Include, Hidden::Include);
    if (tasks.empty())
        Log::Info(this, "[Petting Drips Not Available] No tasks exist for {0} location", Object().Name());
    auto isMended = [](auto& task) { return TaskStateManager::GetState(task->TaskId) != TaskState::INCOMPLETE; };
    // all_of is true for an empty list, so a place without tasks needs the first test to count as
    // not complete. Of two tasks, a single INCOMPLETE one makes the answer false.
    return !tasks.empty() && std::ranges::all_of(tasks, isMended);
}

void PettingDripLocation::InitPettingDrip(bool tutorialInit) {
    Log::Info(this, "Petting Location selected: {0}{1}", Object().Name(), tutorialInit ? ", for tutorial" : "");
    // A repeated call keeps the controller that is there, and AddEffects likewise keeps the coin.
    if (!_pettingDripController)
        _pettingDripController = PettingDripsExtensions::AddPettingDripScript(&Object(), PettingDripType::Locations);
    _pettingDripController->isTutorialNode = isTutorialNode;
    AddEffects();
}

// ---------------------------------------------------------------------- A touch

void PettingDripLocation::OnTouchUp() {
    if (ServiceManager::WorldTouch().IsWorldIdle() && InputController::Now->IsTap()) PettingDrip();
}

void PettingDripLocation::PettingDrip() {
    if (!_pettingDripController) return;
    RemoveEffects();
    // The world may be gone by the time the present has been shown, so the callback holds a Ref
    // and tests it.
    _pettingDripController->TryReward([place = Ref(this)] {
        if (place) place->ClearLocation();
    });
}

void PettingDripLocation::ClearLocation() {
    // The member is emptied before the system chooses again. If this place is chosen once more,
    // InitPettingDrip then adds a new controller.
    engine::Destroy(std::exchange(_pettingDripController, nullptr));
    if (auto system = PettingDripsSystem::instance()) system->ResetLocationPetting();
}

void PettingDripLocation::PlayTutorial() { FTUEPettingDrips::PlayTutorial(_pettingDripController); }

// ---------------------------------------------------------------------- The coin

void PettingDripLocation::AddEffects() {
    if (!_pettingDripController || Coin) return;
    // Tries again after a second until the pause is over and the looks are closed. The waiting
    // call is cancelled first, so repeated calls of InitPettingDrip don't add up to several rows
    // of tries.
    if (!_pettingDripController->CheckCooldown() || WorldButtons::IsLooksOpen()) {
        // Timed calls go on while the world is hidden behind a level.
        CancelCalls(&PettingDripLocation::AddEffects);
        return CallIn(1, &PettingDripLocation::AddEffects);
    }
    // Offset (0, 1, 0), radius 2 and CoinOffset (0, 0.5, 0) put the coin at (0, 3.5, 0). Without a
    // sphere collider the position stays as it was.
    if (auto around = Object().Find<engine::SphereCollider>())
        originalCoinLocalPosition = around->Offset + Vector3(0, around->Radius, 0) + CoinOffset;
    Coin = engine::Instantiate(engine::Resources->Load<Template>("Prefabs/PfCoin"), &Object());
    if (!Coin) return;
    Coin->SetLocalPosition(originalCoinLocalPosition);
    Coin->SetLocalScale(CoinScale);
    originalCoinWorldPosition = Coin->Position();
    animationType = PettingDripsCoinAnimationType::Up;
    // The looks are closed here. A false left from an earlier coin would make OnUpdate start a
    // second scaling over the one below.
    _isSeen = true;
    auto light = ParticleManager::Play(EffectId::Coin3DSparkleEffect, Coin->Position(), {}, -1, Coin);
    if (light) {
        light->Object().SetLocalScale(1);
        light->Object().SetLocalPosition({0, -0.2f, -0.2f});
    }
    CGUtil::SetLayerAll(Coin, GameConst::UL_WORLD_CHARACTER);
    Coin->SetLocalScale(0);
    engine::Scale(Coin, CoinScale, 0.35f).With(Ease::OutBack);
}

void PettingDripLocation::RemoveEffects() { engine::Destroy(std::exchange(Coin, nullptr)); }

void PettingDripLocation::OnUpdate() {
    using enum PettingDripsCoinAnimationType;
    constexpr float leg = 2;
    if (!Coin) return;
    // It would lie over the buttons that change looks.
    bool isSeen = !WorldButtons::IsLooksOpen();
    // The exchange lets the scaling start just in the frame where the looks open or close.
    if (std::exchange(_isSeen, isSeen) != isSeen) engine::Scale(Coin, isSeen ? CoinScale : Vector3(), 0.2f);
    if (animationType == None) return;
    // None blocks the next frames until this leg has ended and set the other direction.
    bool isRising = std::exchange(animationType, None) == Up;
    // A CoinScale of 2 gives half = (0, 1, 0): the coin moves between 1 above and 1 below its
    // first position. The first leg goes from the middle to the top, the later ones the whole way,
    // each in 2 seconds.
    Vector3 half = PettingDripsExtensions::Multiply(Vector3(0, 1, 0), CoinScale) * 0.5f;
    engine::Move(Coin, originalCoinWorldPosition + (isRising ? half : -half), leg)
        .With(Ease::InOutSine)
        .Then(this, [this, isRising] { animationType = isRising ? Down : Up; });
}
