/*
 * Answers three board events with scenes: the animal on the board throws the pregame gifts, a
 * visiting tortoise or hare throws the win streak gifts, and a stun flies to the rival's tile.
 * Both gift scenes turn their tiles into positions when the event arrives, darken the background,
 * set flights and sounds on timers, and lift the darkness at the end. Positions and times travel
 * inside the timer lambdas instead of in members, so each path that darkens the background must
 * also lead to a timer or branch that lights it again.
 */
#include "board/powers/animals/gift_scenes.h"
#include "app/config/animals/animal_sfx.h"
#include "app/config/roarburst_visual_config.h"
#include "app/game/streak_events.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_view.h"
#include "board/view/creatures/rival_mesh_materials.h"
#include "board/view/level_menu.h"
#include "board/view/shows/animal_flights.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"

static const BoardShowFrom<GiftScenes> joins;

static constexpr auto ThrowAnimation = "GB_BoosterThrow_01";

// While somebody throws, all but the board lies in the dark.
static void DarkenBackground(bool dark) {
    if (auto* screen = LevelMenu::instance()) screen->ShowPowerupBacker(dark, false);
}

void GiftScenes::Listen() {
    Hear(_board->PregamePassiveEvent, &GiftScenes::OnPregamePassiveAction);
    Hear(_board->WinStreakBonusEvent, &GiftScenes::OnWinStreakAction);
    Hear(_board->StunRivalEvent, &GiftScenes::OnStunRival);
}

// Where the gifts land, in their order.
std::vector<Vector3> GiftScenes::PlacesOf(const Gifts& tiles) const {
    std::vector<Vector3> places;
    for (auto& data : tiles) {
        // A tile without a view still gets an entry, the zero vector, because callers match places
        // to gifts by index.
        auto tile = TileOf(data.Tile);
        places.push_back(tile ? tile->Object().Position() : Vector3());
    }
    return places;
}

// The animal winds up and throws. Each gift lands in the moment in which its piece appears.
void GiftScenes::OnPregamePassiveAction(const Gifts& tiles, float delay, float endSequenceDelay) {
    auto visuals = RoarburstVisualConfig::instance();
    if (!visuals) return;
    constexpr float untilThrow = 0.65f;
    float flight = visuals->RoarburstPassivePregameFlyDuration;
    // A gift's Delay is the moment it lands, counted from delay, so the throw comes one flight
    // earlier. With a Delay of 1 and a flight of 0.6 the wind-up lasts 0.4 seconds. Without gifts
    // the animal still winds up, and end is the moment of its throw.
    float first = tiles.empty() ? untilThrow : std::max(0.f, tiles.front().Delay - flight), end = delay + first;
    After(delay, [this, first] {
        DarkenBackground(true);
        WindUpAnimal(first);
    });
    auto places = PlacesOf(tiles);
    for (std::size_t i = 0; i < tiles.size(); i++) {
        // A Delay shorter than the flight cannot be met: the gift leaves at once and lands late.
        // With delay 2, Delay 0.5 and a flight of 0.8 it leaves at 2 and lands at 2.8.
        float start = delay + std::max(0.f, tiles[i].Delay - flight);
        end = start + flight;
        SoundManager::PlaySFX(SFXNames::COMP_TEXT_FLY, start);
        SoundManager::PlaySFX(SFXNames::PREGAME_BOOSTER_LAND, end);
        View.AnimalFlights.FlyRoarburstPassiveToPosition(places[i], flight, start);
    }
    // By now end belongs to the last gift in the list, so the gifts should come in the order of
    // their delays.
    After(end + endSequenceDelay, [] { DarkenBackground(false); });
}

void GiftScenes::WindUpAnimal(float untilThrow) const {
    auto* animal = AnimalHiRes::OnBoard();
    if (!animal) return;
    if (auto moves = animal->BoardAnimation()) {
        moves->WindUpAdditiveRoarburst(false);
        moves->UseAdditiveRoarburst();
    }
    if (auto voice = animal->Object().Find<AnimalSFX>()) voice->PlayTap(untilThrow);
    auto spine = animal->Spine();
    if (!spine) return;
    auto glow = ParticleManager::Play(EffectId::RoarburstPassiveReadyGlowEffect, spine->Position(), spine->Rotation(),
                                      -1, spine);
    // Both are tested again, since either may have gone during the wind-up. The glow is stopped at
    // the throw, but its object stays one second longer.
    After(untilThrow, [glow, spine] {
        if (glow) {
            glow->StopEffect();
            engine::DestroyAfter(&glow->Object(), 1);
        }
        if (spine) ParticleManager::Play(EffectId::RoarburstPassiveTriggerEffect, spine->Position());
    });
}

// ---------------------------------------------------------------------- A visitor

void GiftScenes::OnWinStreakAction(const Gifts& tiles, float delay, float) {
    // The places are worked out now and kept by value, since the list is only borrowed for the
    // length of this call.
    After(delay, [this, places = PlacesOf(tiles)] {
        DarkenBackground(true);
        bool isSteady = bool(StreakEvents->SlowAndSteady);
        AssetLoader::SpawnAnimal<AssetLoader>(
            &Object(), isSteady ? "Tortoise" : "Hare", false, [=, this](Ref<AnimalBase> visitor) {
                // Without a visitor no later timer would light the background again.
                if (!visitor) return DarkenBackground(false);
                SoundManager::PlaySFX(isSteady ? SFXNames::TURTLE_TAP : SFXNames::HARE_HAPPY);
                LetVisitorThrow(visitor, places);
            });
    });
}

void GiftScenes::LetVisitorThrow(const Ref<AnimalBase>& visitor, const std::vector<Vector3>& places) {
    constexpr float untilThrow = 2.1f, untilGone = 2.2f;
    Ref<SceneObject> figure(visitor->Object());
    CGUtil::SetLayerAll(figure, GameConst::UL_ANIMAL_UI);
    if (auto stage = engine::FindObject("CrocLocWall", Hidden::Include)) figure->SetParent(stage);
    figure->SetLocalPosition({0, 0, -150});
    figure->SetLocalAngles({0, 180, 0});
    figure->SetLocalScale(75);
    // It may be dressed as the rival.
    if (auto materials = figure->Find<RivalMeshMaterials>()) materials->AssignDefaultMaterial();
    visitor->PlayAnim(ThrowAnimation, 0);
    // If the figure is gone, no gift flies, but the timer below still lifts the darkness.
    After(untilThrow, [this, figure, places] {
        if (!figure) return;
        auto visuals = RoarburstVisualConfig::instance();
        ParticleManager::Play(EffectId::RoarburstPassiveTriggerEffect, figure->Position() + Vector3(0, 1.5f));
        float start = 0;
        for (auto& place : places) {
            FlyWinstreakToPosition(figure->Position(), place, visuals->RoarburstPassivePregameFlyDuration, start);
            // The gifts leave one after the other: with a cascade delay of 0.1, three of them
            // start 0, 0.1 and 0.2 seconds after the throw.
            start += visuals->RoarburstPassivePregameCascadeDelay;
        }
    });
    // The visitor leaves 4.3 seconds after its animation begins, however many gifts it throws.
    After(untilThrow + untilGone, [this, figure] {
        DarkenBackground(false);
        AssetLoader::Despawn(&Object(), figure);
    });
}

void GiftScenes::FlyWinstreakToPosition(Vector3 startPos, Vector3 endPos, float flyDuration, float flyDelay) {
    After(flyDelay, [=, this] {
        SoundManager::PlaySFX(SFXNames::COMP_TEXT_FLY);
        View.AnimalFlights.FlyPassive(startPos, endPos, flyDuration,
                                      [] { SoundManager::PlaySFX(SFXNames::PREGAME_BOOSTER_LAND); });
    });
}

// ---------------------------------------------------------------------- The rival

void GiftScenes::OnStunRival(int x, int y, int rx, int ry) {
    auto from = GetTile(x, y, false), to = GetTile(rx, ry, false);
    if (!from || !to) return;
    // Holds the board instead of this scene, and tests it again when the flight calls back.
    auto sleep = [board = _board] {
        if (board) board->Walkers.PlayRivalAnimation("OutOfMoves");
    };
    BoardFlights::FlyBlockOnBoard("stun", from->Object().Position(), to->Object().Position(), 1, 1, Ease::Linear, sleep,
                                  true);
}
