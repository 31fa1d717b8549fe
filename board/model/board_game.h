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
    // in board_game.cpp
    static std::shared_ptr<T>& Current();
};

// What the board asks.
class IBoardGame : public BoardPort<IBoardGame> {
public:
    virtual ~IBoardGame() = default;
    // a setting of the device
    virtual bool FastGameplay() const { return false; }
    // a switch of developers: neither won nor lost
    virtual bool NeverEnd() const { return false; }
    // a setting of the player
    virtual bool HintsWanted() const { return true; }
    // a level is being made
    virtual bool IsLevelEditorActive() const { return false; }
    // over the level
    virtual bool IsSettingsMenuOpen() const { return false; }
    // of the player's test group
    virtual int AdditionalMovesOffset() const { return 0; }
    // the player's
    virtual std::string CurrentAnimal() const { return {}; }
    // favours that any spawner may give
    virtual std::vector<BlockTypes>* NiceBlocksSpawns() { return nullptr; }

    // in the world; zero: nothing shows it yet
    virtual engine::Vector3 GoalImagePosition() const { return {}; }
    // what follows the board has to follow the new one
    virtual void InfinitePathBoardStarted() {}

    // between two items that the player brought along
    virtual float PregameCascadeDelay() const { return 0.15f; }
    // to the level, with all that shows it
    virtual void AddMoreMoves(int moves) { (void)moves; }
    // which stuns a rival
    virtual void GrantMovesItem(int moves) { (void)moves; }
    // the animal's power is full and acts on the board; true: it did
    virtual bool FirePowerMeter() { return false; }

    // Live events
    // which must occur in the level
    virtual BlockColors CollectionEventColor() const { return BlockColors::NONE; }
    // the next plain piece carries one; it is counted
    virtual bool TakeBahBahPiece() { return false; }
    struct StartingPieces {
        int most = 0;
        float rate = 0;
    };
    virtual StartingPieces StartingBahBahPieces() const { return {}; }
    // 0: the event doesn't run
    virtual int EndOfContentMoves() const { return 0; }

    // A finished level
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
    // of a move that has come to rest
    virtual void Cascades(int passes) { (void)passes; }
    virtual void Shuffle() {}
    virtual void GoalCollected(const BlockModel& block, Vector2Int cell) { (void)block, (void)cell; }
    virtual void GoldCollected(Vector2Int cell) { (void)cell; }
    virtual void HippoSpawned(Vector2Int cell) { (void)cell; }
    virtual void HippoHit() {}
    // an "egg" or a "FLOWER" that flies to its counter
    virtual void Collected(std::string_view what) { (void)what; }
    // live events show what they collected
    virtual void TurnSettled() {}
};

// What the player feels and hears beside what the views show.
class IBoardFeedback : public BoardPort<IBoardFeedback> {
public:
    virtual ~IBoardFeedback() = default;
    virtual void Pulse(HapticFeedbackLevel level) { (void)level; }
    virtual void PlaySound(std::string_view name) { (void)name; }
    // of the device, while nothing falls
    virtual void AllowRotation(bool allow) { (void)allow; }
};
