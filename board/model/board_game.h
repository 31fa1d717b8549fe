#pragma once
#include "board/model/haptic_feedback_helper.h"
#include "core/constants/item_kinds.h"
#include "core/constants/piece_kinds.h"
#include "core/util/vector2_int.h"
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class BlockModel;
class MatchCombo;
class TileModel;

// How the board speaks with the game around it, which it doesn't know. Each of these three does nothing until the game
// puts its own in place:
//     IBoardGame::Set(std::make_shared<GameOfTheBoard>());        IBoardGame::Get().FastGameplay()

template <class T> class BoardPort {
public:
    static T& Get() { return *Current(); }
    static void Set(std::shared_ptr<T> port) { Current() = port ? std::move(port) : std::make_shared<T>(); }

private:
    // It is kept in board_game.cpp.
    static std::shared_ptr<T>& Current();
};

// What the board asks.
class IBoardGame : public BoardPort<IBoardGame> {
public:
    virtual ~IBoardGame() = default;

    // A setting of the device.
    virtual bool FastGameplay() const { return false; }

    // A switch for developers: the level is neither won nor lost.
    virtual bool NeverEnd() const { return false; }

    // A setting of the player.
    virtual bool HintsWanted() const { return true; }

    // Whether a level is being made.
    virtual bool IsLevelEditorActive() const { return false; }

    // Whether the settings or the clan's chat lie over the level.
    virtual bool IsCovered() const { return false; }

    // Depends on the player's test group.
    virtual int AdditionalMovesOffset() const { return 0; }

    // The animal that the player has chosen.
    virtual std::string CurrentAnimal() const { return {}; }

    // Favours that any spawner may give.
    virtual std::vector<BlockTypes>* NiceBlocksSpawns() { return nullptr; }

    // Where the goal of that type stands in the world. It is zero while nothing shows it.
    virtual engine::Vector3 GoalImagePosition(BlockTypes) const { return {}; }

    // Whoever follows the board has to follow the new one.
    virtual void InfinitePathBoardStarted() {}

    // The time between two items that the player brought along.
    virtual float PregameCascadeDelay() const { return 0.15f; }

    // Adds them to the level, with all that shows them.
    virtual void AddMoreMoves(int moves) { (void)moves; }

    // On a race they stun the rival instead.
    virtual void GrantMovesItem(int moves) { (void)moves; }

    // When the animal's power is full, it acts on the board. Answers whether it did.
    virtual bool FirePowerMeter() { return false; }

    // ------------------------------------------------------------------ Coaching, for players who swap in vain
    struct CoachingRules {
        // The last main level with it, and the one that teaches rockets.
        int BasicMaxLevel = 3, ButterflyLevel = 5;

        // It comes after more than so many swaps.
        int InvalidSwapsBefore = 4;

        int TutorialsBeforeForce = 3;
    };
    virtual CoachingRules Coaching() const { return {}; }

    // The number of the level in play. It is 0 for all but the main levels.
    virtual int MainLevel() const { return 0; }

    // Whether anybody is there to show them.
    virtual bool HasTutorials() const { return false; }

    // It can be skipped, and fades in.
    virtual void PlayTutorial(std::string_view name) { (void)name; }
    virtual void EndCurrentTutorial() {}

    // ------------------------------------------------------------------ Live events
    virtual BlockColors CollectionEventColor() const { return BlockColors::NONE; }

    // Whether the next plain piece carries one, which is then counted.
    virtual bool TakeBahBahPiece() { return false; }
    struct StartingPieces {
        int most = 0;
        float rate = 0;
    };
    virtual StartingPieces StartingBahBahPieces() const { return {}; }

    // It is 0 while the event doesn't run.
    virtual int EndOfContentMoves() const { return 0; }

    // ------------------------------------------------------------------ A finished level
    struct PostGame {
        int MovesRemaining = 0, ButterflyBreakersLeft = 0, RainbowBreakersLeft = 0, BombBreakersLeft = 0,
            CrossBreakersLeft = 0, LineBreakersLeft = 0;
    };
    virtual void SetPostGameInfo(const PostGame& info) { (void)info; }
};

// What the board tells analytics, achievements and live events.
class IBoardReports : public BoardPort<IBoardReports> {
public:
    virtual ~IBoardReports() = default;
    virtual void BlockBroken(const BlockModel& block, bool fromCascade) { (void)block, (void)fromCascade; }
    virtual void BreakerMade(BlockTypes type) { (void)type; }
    virtual void ComboMatch(const MatchCombo& combo) { (void)combo; }
    virtual void PowerupCombine() {}
    virtual void BreakerActivated(bool bySwipe) { (void)bySwipe; }

    // Tells how many passes a move took to come to rest.
    virtual void Cascades(int passes) { (void)passes; }
    virtual void Shuffle() {}
    virtual void GoalCollected(const BlockModel& block, Vector2Int cell) { (void)block, (void)cell; }
    virtual void GoldCollected(Vector2Int cell) { (void)cell; }
    virtual void HippoSpawned(Vector2Int cell) { (void)cell; }

    // An animal has left the board. The cell is the one that it came up at.
    virtual void HippoDespawned(Vector2Int cell) { (void)cell; }
    virtual void HippoHit() {}

    // An "egg" or a "FLOWER" flies to its counter.
    virtual void Collected(std::string_view what) { (void)what; }

    // Live events show what they collected.
    virtual void TurnSettled() {}
};

// What the player feels and hears beside what the views show.
class IBoardFeedback : public BoardPort<IBoardFeedback> {
public:
    virtual ~IBoardFeedback() = default;
    virtual void Pulse(HapticFeedbackLevel level) { (void)level; }
    virtual void PlaySound(std::string_view name) { (void)name; }

    // Whether the device may turn the picture, which it may only while nothing falls.
    virtual void AllowRotation(bool allow) { (void)allow; }
};
