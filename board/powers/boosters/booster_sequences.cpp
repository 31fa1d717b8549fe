/*
 * Lays out the shows that players see when a booster is used on the board. An Init or Strike books
 * the whole show at once, as flights, landings and an end whose times count in seconds from that
 * call. Appear has to come first, since it works out _leaves and _arrives, from which most of the
 * other times are built. The flights then carry the one shared Icon from place to place, and End
 * removes the show and raises BoardAnimalReturned, which lets the booster buttons be pressed
 * again.
 */
#include "board/powers/boosters/booster_sequences.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/effects/particle_manager.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "services/sound_manager.h"
#include <cmath>

static const Register<BoosterSingleSequence> single("BoosterSingleSequence");
static const Register<BoosterBombSequence> bomb("BoosterBombSequence");
static const Register<BoosterCrossSequence> cross("BoosterCrossSequence");
static const Register<BoosterRainbowSequence> rainbow("BoosterRainbowSequence");
static const Register<BoosterDoubleRainbowSequence> doubleRainbow("BoosterDoubleRainbowSequence");

using Effect = ParticleManager::Effect;

static Vector3 PlaceOf(const TileView& tile) { return tile.Object().Position(); }

// ---------------------------------------------------------------------- What all shows are made of

void BoosterSequence::Describe(Fields& fields) { fields("Icon", Icon); }

void BoosterSequence::Appear(BoosterType type) {
    constexpr float inFrontOfAll = -75, popUp = 0.25f;
    auto& config = BoardConfig::instance();
    // Worked out before the test for the icon, because the callers build their times on these two
    // even when there is no picture to move.
    _leaves = config.BoosterSequenceStartEffectDuration + config.BoosterSequenceAnticipationDuration;
    _arrives = _leaves + config.BoosterSequenceJumpDuration;
    auto controller = BoosterController::instance();
    auto button = controller ? controller->GetView(type) : nullptr;
    if (!Icon) return;
    // Without a button the icon pops up wherever it already stands. The depth set next lasts for
    // the whole show, as Fly moves only x and y.
    Vector3 place = button ? button->Object().Position() : Icon->Position();
    place.z = BoardUtil::GetSpriteLayerOffset("Booster") + inFrontOfAll;
    Icon->SetPosition(place);
    Icon->SetLocalScale(0);
    // Capped by _leaves, so that the picture has its full size by then: with _leaves at 0.2 it
    // grows in 0.2 seconds instead of 0.25.
    engine::Scale(Icon, 1, std::min(popUp, _leaves)).With(Ease::OutBack);
    if (auto effects = ParticleManager::instance()) effects->CreateEffect(EffectId::BoosterActivatedEffect, place);
    SoundManager::PlaySFX(SFXNames::STAR_FLY_LEVEL_NODE);
}

void BoosterSequence::Fly(float start, Vector3 to, float height, float seconds) {
    After(start, [=, this] {
        if (!Icon) return;
        // Read when the flight begins, not when it is booked. So flights booked one after the
        // other join up, each starting where the last one ended.
        Vector3 from = Icon->Position();
        engine::Schedule->Value(Icon, 0.f, 1.f, seconds, [=, icon = Icon.Get()](float time) {
            // Goes 0, 1, 0 over the flight. With a height of 2 the icon is, halfway, 2 above the
            // straight line and 1 + 0.15 * 2 = 1.3 times its size; a height of 0 gives a flat run
            // at normal size.
            float rise = std::sin(engine::Pi * time);
            icon->SetPosition(
                {from.x + time * (to.x - from.x), from.y + time * (to.y - from.y) + height * rise, from.z});
            icon->SetLocalScale(1 + 0.15f * height * rise);
        });
    });
}

void BoosterSequence::Land(float start, const Ref<TileView>& tile, EffectId effect) {
    After(start, [=] {
        auto effects = ParticleManager::instance();
        // Tested when the landing is due. An empty tile is allowed: the rainbow passes one for a
        // cell it can't find, and then nothing is seen or heard.
        if (!tile || !effects) return;
        effects->CreateEffect(effect, PlaceOf(*tile));
        SoundManager::PlaySFX(SFXNames::ANIMAL_BOOSTER_LAND);
        if (auto* view = tile->Board())
            view->OnBoardImpact({float(tile->X()), float(tile->Y())},
                                {.amount = 0.25f, .duration = 0.6f, .range = 5, .cascade = 0.015f});
    });
}

void BoosterSequence::End(float start) {
    constexpr float fade = 0.25f;
    After(start, [this] { engine::Scale(Icon, 0, fade).With(Ease::InBack); });
    // The event comes only after the fade, so End(3) frees the buttons at 3.25 seconds.
    After(start + fade, [this] {
        engine::Destroy(&Object());
        GlobalEvent->BoardAnimalReturned.Invoke();
    });
}

// ---------------------------------------------------------------------- The single shows

void BoosterSingleSequence::Strike(const Ref<TileView>& target, BoosterType type) {
    auto& config = BoardConfig::instance();
    Appear(type);
    // The moment of landing, well after _arrives. The flight is stretched to fill the time until
    // then: leaving at 0.5 and breaking at 1.5, it lasts 1 second.
    float breaks = _arrives + config.BoosterSequencFollowThroughDuration + config.BoosterSingleCelebrateDuration;
    Fly(_leaves, PlaceOf(*target), 2, breaks - _leaves);
    Land(breaks, target, EffectId::BoosterSingleLandEffect);
    End(breaks);
}

void BoosterCrossSequence::Init(const Ref<TileView>& target, Vector2Int activeMin, Vector2Int activeMax) {
    auto& config = BoardConfig::instance();
    Appear(BoosterType::CROSS);
    float step = config.BoosterCrossCascadeDelay;
    // The cross has a timetable of its own and uses neither _leaves nor _arrives. The first flight
    // starts at a third of this time and takes the other two thirds, so it ends just as the run
    // along the row begins.
    float row = config.BoosterSequenceStartEffectDuration + config.BoosterCrossBreakDelay +
                step * float(config.BoosterCrossLandscapeRowStartOffset);
    // One step for each cell. With x from 0 to 9 and a step of 0.1 the run takes 0.9 seconds and
    // passes the cell 4 at row + 0.4.
    float acrossRow = step * float(activeMax.x - activeMin.x), downColumn = step * float(activeMax.y - activeMin.y);
    float between =
        step * float(config.BoosterCrossLandscapeRowEndOffset + config.BoosterCrossLandscapeColumnStartOffset);
    float column = row + acrossRow + between;
    Vector2Int cell(target->X(), target->Y());
    // Reckoned from the target with one unit per cell, not looked up, because the runs end one
    // cell beyond the active area, where no tile need be.
    auto at = [&](int x, int y) { return PlaceOf(*target) + Vector3(float(x - cell.x), float(y - cell.y)); };

    // It is at the first cell of each line when that breaks.
    Fly(row / 3, at(activeMin.x, cell.y), 1, row * 2 / 3);
    Fly(row, at(activeMax.x, cell.y), 0, acrossRow);
    // The hop from the end of the row to the top of the column, which fills exactly the pause
    // between the two runs. A flight changed here needs its neighbours changed too, or the icon
    // jumps.
    Fly(row + acrossRow, at(cell.x, activeMax.y - 1), 1, between);
    Fly(column, at(cell.x, activeMin.y - 1), 0, downColumn);
    SoundManager::PlaySFX(SFXNames::CROSS_BOOSTER_ACROSS, row);
    // The view gets the same step and start times as the flights, which keeps its impact in time
    // with the icon.
    if (auto* view = target->Board()) view->BoosterCrossImpact(cell, step, row, column);
    End(column + downColumn);
}

void BoosterRainbowSequence::Init(const Ref<TileView>& source,
                                  const std::vector<BoardEvents::BoosterRainbowJumpData>& jumps) {
    Appear(BoosterType::RAINBOW);
    Fly(_leaves, PlaceOf(*source), 2, _arrives - _leaves);
    Land(_arrives, source, EffectId::BoosterRainbowLandEffect);
    // A running clock for the hops: each starts when the one before has landed. Without any hops
    // the show ends at this time.
    float time = _arrives + BoardConfig::instance().BoosterSequencFollowThroughDuration;
    for (auto& jump : jumps) {
        auto* board = source->Board();
        auto to = jump.destinationTile;
        // Stays empty when the board, the destination or its tile is missing. The hop is then not
        // shown, but its duration still counts, so the later ones keep their times.
        auto tile = board && to ? board->GetTile(to->X(), to->Y(), true) : nullptr;
        if (tile) Fly(time, PlaceOf(*tile), jump.jumpHeight, jump.jumpDuration);
        time += jump.jumpDuration;
        Land(time, tile, EffectId::BoosterRainbowStompEffect);
        // From there it reaches its neighbours of the same colour.
        for (auto* reached : jump.activationTiles)
            if (auto other = board ? board->GetTile(reached->X(), reached->Y(), true) : nullptr)
                After(time, [place = PlaceOf(*other)] {
                    // The place was copied when the show was laid out, so this effect doesn't
                    // depend on the tile still being there.
                    if (auto effects = ParticleManager::instance())
                        effects->CreateEffect(EffectId::RainbowTendrilEnergyEffect, place);
                });
    }
    End(time);
}

void BoosterDoubleRainbowSequence::Init(const Ref<TileView>& target) {
    auto& config = BoardConfig::instance();
    Appear(BoosterType::RAINBOW);
    Fly(_leaves, PlaceOf(*target), 2, _arrives - _leaves);
    Land(_arrives, target, EffectId::BoosterDoubleRainbowLandingEffect);
    // Unlike the single show, this one lands at _arrives. The icon then rests on the cell through
    // all these phases before it fades.
    End(_arrives + config.BoosterSequencFollowThroughDuration + config.BoosterDoubleRainbowCelebrateDuration +
        config.BoosterDoubleRainbowJumpDuration + config.BoosterDoubleRainbowExplodeDelay);
}
