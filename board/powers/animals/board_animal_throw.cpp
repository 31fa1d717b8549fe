// The animal winds up, holds pieces and throws them onto the board.
#include "app/config/animals/animal_config.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/view/block_view.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"

constexpr auto windUp = "GB_BoosterThrow_Intro_Left_01";
constexpr auto throwTrigger = "TriggerAdditiveRoarburst";

void BoardAnimalAnimations::WindUpAdditiveRoarburst(bool spawnBoosters) {
    if (GetBool("Victory")) return;
    if (auto* meter = AnimalBoosterMeter::instance()) meter->IsPregameBooster = !spawnBoosters;
    SetBool("UsingAdditive", true);
    // One that is on the board with a booster gets ready when it is home. So does one that is sad: the last pieces may
    // fill its meter when the player is out of moves already.
    bool isAway = GetBool("UsingBooster") || GetBool("Defeat");
    if (!isAway) PlayAnim(windUp);
    if (spawnBoosters) SpawnWindUpBoosters(nullptr, false);
    if (!isAway) return;
    ShowHeld(false);
    // They had just begun to grow.
    for (auto& piece : AdditiveBoosters)
        if (piece) piece->SetLocalScale(1);
}

// ---------------------------------------------------------------------- What it holds

// Over its head, side by side. There is little room below the strip that shows the areas.
static Vector3 PlaceInRow(std::size_t index, std::size_t count) {
    float apart = std::min(1.f, 4 / float(count));
    return {apart * (float(index) - float(count - 1) / 2), 1.93f, 0.1f * float(index)};
}

void BoardAnimalAnimations::SpawnWindUpBoosters(const AdditiveRoarburstConfig* preset, bool unstuckerActive) {
    using enum AdditiveRoarburstConfig::AdditiveRoarburstType;
    auto* data = Animal() ? Animal()->Data() : nullptr;
    auto* config = preset ? preset : data && data->AdditiveRoarburst ? &*data->AdditiveRoarburst : nullptr;
    if (!Animal() || !config) return;
    auto& held = unstuckerActive ? UnstuckerAdditiveBoosters : AdditiveBoosters;
    for (auto& piece : std::exchange(held, {}))
        if (piece) engine::Destroy(piece);
    if (config->Type == SNOWBALL) {
        if (auto pile = engine::Instantiate("Prefabs/RoarburstSnowballPile", BoardUtil::BoardRoot())) {
            pile->SetPosition(BreakerSpawnPosition + Vector3(0, 2.2f, 0));
            held.push_back(pile);
        }
        return;
    }
    for (std::size_t i = 0; i < config->Output.size(); i++)
        if (auto piece = HoldPiece(config->Output[i], BreakerSpawnPosition + PlaceInRow(i, config->Output.size())))
            held.push_back(piece);
}

Ref<SceneObject> BoardAnimalAnimations::HoldPiece(BlockTypes type, Vector3 place) {
    auto* pieces = GameResourceManager::instance();
    auto block = pieces ? pieces->GetBlockModel(BlockModel::TypeStrFromTypeColor(type, BlockColors::NONE)) : nullptr;
    auto piece = block ? pieces->SpawnGameObjectWithModel(*block) : nullptr;
    if (!piece) return {};
    engine::CancelTweens(piece);
    piece->SetPosition(place);
    if (auto view = piece->Find<BlockView>()) {
        if (!view->SpritesFromAtlas.empty()) view->SetSprite(view->SpritesFromAtlas.front());
        view->SetSpriteSortingLayer("Foreground");
        view->SetSpriteSortingOrder(10);
        view->SetSpriteMaskInteraction(engine::MaskMode::None);
    }
    // With the animal, so that no hat hides them.
    CGUtil::SetLayerAll(piece, "AnimalUI");
    if (auto effects = ParticleManager::instance()) {
        effects->CreateEffect(EffectId::BoosterThrowEffect, place, {}, -1, piece);
        effects->CreateEffect(EffectId::AdditiveRoarburstItemAppearEffect, place);
    }
    // What hangs on it grows with it.
    piece->SetLocalScale(0.1f);
    engine::Scale(piece, 1, 0.325f).With(BoardConfig::instance().RoarburstBoosterSpawnPunch);
    engine::Move(piece, place + Vector3(0, 0.1f, 0), 0.5f).With(Ease::InOutQuad).PingPong(-1);
    return piece;
}

void BoardAnimalAnimations::ShowHeld(bool show) {
    for (auto& piece : AdditiveBoosters) CGUtil::SetActive(piece, show);
}

// ---------------------------------------------------------------------- It throws

void BoardAnimalAnimations::UseAdditiveRoarburst() {
    if (auto animator = Animal() ? Animal()->Anim() : nullptr) animator->SetTrigger(throwTrigger);
    // After help its own pieces may still wait for a full meter.
    SetBool("UsingAdditive", !AdditiveBoosters.empty());
}

// Its meter isn't full, but it will help.
void BoardAnimalAnimations::handleUnstuckerGlow() {
    if (auto* meter = AnimalBoosterMeter::instance()) meter->StartGlowEffect();
    UseAdditiveRoarburst();
}

void BoardAnimalAnimations::handleUnstuckertriggered() {
    if (auto* meter = AnimalBoosterMeter::instance()) meter->IsPregameBooster = false;
    // What nobody has taken would let it throw before it is ready.
    if (auto animator = Animal() ? Animal()->Anim() : nullptr) animator->ResetTrigger(throwTrigger);
    SetBool("UsingAdditive", true);
    PlayAnim(windUp);
}

namespace {
// It stands ready to throw.
class BoosterThrowIdleReady : public engine::StateHook {
    void OnEntered(engine::Animator&, int) override {
        if (auto* meter = AnimalBoosterMeter::instance(); meter && !meter->IsPregameBooster)
            meter->IsThrowAnimReady = true;
    }
};
const Register<BoosterThrowIdleReady> boosterThrowIdleReady("BoosterThrowIdleReady");
}
