#include "board/powers/animals/additive_roarburst_ability.h"
#include "animals/animal_hi_res.h"
#include "animals/board_animal_animations.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/animal_sfx.h"
#include "board/level/board_util.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/effects/particle_manager.h"
#include "board/rules/pregame/pregame.h"
#include "board/view/arc_movements.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "services/sound_manager.h"

static const Register<AdditiveRoarburstAbility> registered("AdditiveRoarburstAbility");

// After the throw has begun.
static constexpr float UntilKick = 0.66f, FlyDuration = 0.65f;

// Only ever adds.
static void FillUp(std::vector<BlockTypes>& pieces, BlockTypes type, int amount) {
    for (auto count = std::ranges::count(pieces, type); count < amount; count++) pieces.push_back(type);
}

void AdditiveRoarburstAbility::Init(std::string_view animalName, int extraAmount, int extraSecondaryAmount) {
    constexpr float untilThrow = 0.1f;
    auto config = AnimalConfig::instance();
    auto* animal = config ? config->GetAnimal(animalName) : nullptr;
    if (!animal && config) animal = config->GetAnimal(AnimalConfig::LION);
    if (animal && animal->AdditiveRoarburst) _output = animal->AdditiveRoarburst->Output;
    _board = BoardUtil::BoardModel();
    if (!_board || _output.empty()) return engine::Destroy(&Object());
    if (extraAmount != -1) {
        auto first = _output[0], second = _output.size() > 1 ? _output[1] : first;
        FillUp(_output, first, extraAmount);
        if (second != first) FillUp(_output, second, extraSecondaryAmount);
    }
    _board->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
    _board->SetMyState(BoardModel::BoardState::USING_BOOSTER);
    SoundManager::PlaySFX(SFXNames::RB_START_STING);
    After(untilThrow, [this] { Throw(); });
}

void AdditiveRoarburstAbility::Throw() {
    auto* view = BoardUtil::BoardView();
    auto* animal = BoardUtil::Animal();
    auto moves = animal ? animal->Object().FindBelow<BoardAnimalAnimations>() : nullptr;
    auto held = moves ? std::exchange(moves->AdditiveBoosters, {}) : std::vector<Ref<SceneObject>>();
    bool hasThrown = false;
    auto tiles = _board ? _board->Pregame.GetTilesToPlaceBreakers(int(_output.size()), false) : BoardModel::Tiles();
    for (std::size_t i = 0; i < tiles.size(); i++) {
        auto cell = tiles[i]->BoardPos;
        auto piece = NewBlock(BlockModel::TypeStrFromTypeColor(_output[i], BlockColors::NONE));
        auto tile = view ? view->GetTile(cell.x, cell.y, true) : nullptr;
        if (!piece || !tile) continue;
        // What it takes the place of counts for the goals.
        if (auto old = tiles[i]->KeepPiece()) old->CollectForGoal = true;
        if (i < held.size() && held[i])
            Fly(held[i], tile->Object().Position());
        else
            view->FlyRoarbirstPassiveToPosition(tile->Object().Position(), FlyDuration, UntilKick);
        SoundManager::PlaySFX(SFXNames::COMP_TEXT_FLY, UntilKick + 0.15f);
        After(UntilKick + FlyDuration, [this, cell, piece] { Land(cell, piece); });
        hasThrown = true;
    }
    for (std::size_t i = tiles.size(); i < held.size(); i++)
        if (held[i]) engine::Destroy(held[i]);
    if (!hasThrown) return engine::Destroy(&Object());
    if (!moves) return;
    moves->UseAdditiveRoarburst();
    auto* data = animal->Data();
    auto voice = animal->Object().Find<AnimalSFX>();
    if (voice && data && data->AdditiveRoarburst) voice->PlayTap(data->AdditiveRoarburst->SFXDelay);
}

// It goes when the piece has appeared in its cell.
void AdditiveRoarburstAbility::Fly(const Ref<SceneObject>& held, Vector3 to) {
    constexpr float untilGone = 0.35f;
    engine::CancelTweens(held);
    engine::After(held, UntilKick, [held] {
        if (auto effects = ParticleManager::instance())
            effects->CreateEffect(EffectId::AdditiveRoarburstKickEffect, held->Position());
    });
    BoardUtil::ArcMovementKick(held, held->Position(), to, 1, FlyDuration).Delay(UntilKick);
    engine::DestroyAfter(held, UntilKick + FlyDuration + untilGone);
}

void AdditiveRoarburstAbility::Land(Vector2Int cell, const BlockPtr& piece) {
    constexpr float untilEnd = 0.4f;
    engine::DestroyAfter(&Object(), untilEnd);
    auto* tile = _board ? _board->GetTile(cell) : nullptr;
    if (!tile) return;
    auto* view = BoardUtil::BoardView();
    auto place = view ? view->GetTile(cell.x, cell.y, true) : nullptr;
    if (auto effects = ParticleManager::instance(); effects && place)
        effects->CreateEffect(EffectId::AdditiveRoarburstImpactEffect, place->Object().Position());
    _board->BreakBlock(cell.x, cell.y, 0, {});
    tile->AddBlock(piece);
    tile->SpawnBlockFromRainbowEvent.Invoke(0);
    IBoardFeedback::Get().Pulse(HapticFeedbackLevel::Medium);
    SoundManager::PlaySFX(SFXNames::RB_BREAKER_LAND);
}

void AdditiveRoarburstAbility::OnDestroyed() { AbilityFinishedEvent.Invoke(); }
