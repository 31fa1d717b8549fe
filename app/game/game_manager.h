#pragma once
#include "app/game/post_game_info.h"
#include "core/constants/item_kinds.h"
#include "core/constants/piece_kinds.h"
#include "core/flow/fsm.h"
#include "engine/scene/component.h"

class CurrentLevel;
struct WorldConfigEntry;

// LIMBO is before the start and after the end of the game.
ENGINE_ENUM(GameState, LIMBO, TITLE, WORLD, BOARD, SOCIALPANEL, WARNING, CONTENT_EVENT, ANIMAL_INTERACT, PREGAME_SELECT,
            LIVE_SHOPPING, STORE, ADVENTURE, COLLECTIONS, VOV, SETTINGS, CUTSCENE)

// Which bars are shown around the world.
ENGINE_ENUM(HUDState, NONE, TOP, BOTTOM, ALL)

// What the present menu belongs to.
ENGINE_ENUM(GameStateGroup, NONE, WORLD, BOARD, FTUE, WARNING)

// What the game is doing. The one object is GameManager: whoever looks for GameManager::PushState finds it here, and as
// GameFlow::PushState in the source. Every flow is a chain of steps on one of its machines:
//     GameManager->PushState(std::make_shared<ActionStartLatestLevel>(true));
// The start-up calls Init and Shutdown. How the game goes from title to world to level and back stands in
// app/game/start_flow.h and app/game/level_flow.h.
class GameFlow : public engine::Owner {
public:
    GameFlow();

    // Setting a state does nothing while the game is in LIMBO.
    GameState State() const { return _state; }
    void SetState(GameState state);
    ::HUDState HUDState() const { return _hudState; }
    void SetHUDState(::HUDState state);
    GameStateGroup StateGroup = GameStateGroup::NONE;

    // The machines, in the order in which a frame runs them. None before Init. The soak test has the last two but one.
    std::shared_ptr<FSM> WorldFSM, ActionFSM, StoryFSM, SoakFSM, FullSoakFSM, AnimalInteractFSM;

    // These act on ActionFSM.
    void PushState(FSM::State state, bool popAll = false);
    void ClearActions();
    void ClearOtherActions();

    // Whether an action or a story runs.
    bool HasAction() const;

    // "Null" and an empty text where no state is.
    std::string TopActionName() const;
    std::string GetWorldStateName() const;

    // ------------------------------------------------------------------ Start and end
    void Init();
    void Shutdown();
    bool Initialized() const { return _initialized; }

    // For scenes that show a board without the game's start.
    void TestBoardEffect() { _initialized = true; }

    // The player has come from the title into the world.
    bool GameStarted() const { return _gameStarted; }
    void SetGameStarted() { _gameStarted = true; }

    // Starts the game anew in the next quiet moment of the world: the configuration or the player's state has changed.
    void RequestReload();
    bool IsReloadRequested() const { return _requestReload; }
    void ForgetReload() { _requestReload = false; }

    bool PauseReload = false;

    // Raises WorldIdle once, as soon as nothing happens in the world.
    void RequestIdleEvent() { _requestIdleEvent = true; }
    bool IdleEventRequested() const { return _requestIdleEvent; }
    void ForgetIdleEvent() { _requestIdleEvent = false; }

    // Nothing runs any more, and no board waits for its end.
    bool IsShutdown() const { return _state == GameState::LIMBO && !DoomedBoard; }

    // The player has come far enough for a clan.
    bool CanJoinClan() const;

    // Shows the colours that the player has chosen: 1 and 2 are for those who see red or green badly.
    void InitColorBlind();

    // The object that the world's parts stand below.
    engine::Ref<engine::SceneObject> GameRoot;

    // ------------------------------------------------------------------ The world
    // None while no world is loaded. See world/world_manager.h.
    engine::Ref<class WorldManager> CurrentWorld;

    // The object that its scene stands below.
    engine::Ref<engine::SceneObject> WorldRoot;

    // What the configuration says of the world being played. Its fields are empty before one is chosen.
    const WorldConfigEntry& WorldEntry() const { return *_worldEntry; }
    void SetWorldEntry(const WorldConfigEntry& entry);

    // The nearest chapter that can be played.
    static int ClampChapter(int chapter);

    // ------------------------------------------------------------------ A level
    // The level that is entered or played.
    std::shared_ptr<class CurrentLevel> CurrentLevel;

    // A board that has been shut down waits for its destruction, until nothing loads any more.
    engine::Ref<engine::SceneObject> DoomedBoard;
    bool BoardShutdownPending() const { return bool(DoomedBoard); }

    // The player enters the same level again.
    bool IsReplay = false;
    int CoinsEarnedInLevel = 0;

    // 0 without a level.
    int GetCurrentLevelNumber() const;

    // Boosters for the next level, and those that come with more moves.
    std::vector<PregameItemType> PregameInventory, PlayOnInventory;

    // What the spawners hand out first.
    std::vector<BlockTypes> NiceBlocksSpawns;

    // A switch of developers: levels are neither won nor lost.
    bool NeverEnd = false;

    // A level of the editor is tried out. There all boosters are free.
    bool IsTestBoard = false;

    // The device's wish for a faster board.
    bool FastGameplay();
    void SetFastGameplay(bool fast);

    // How the last one has ended.
    ::PostGameInfo PostGameInfo;

    // The player has been asked for a review since the start.
    bool AskRateThisSession = false;

    // ------------------------------------------------------------------ Stories and cutscenes
    bool CutsceneCanSkip = false, CutsceneDidSkip = false;

    // The cutscene that plays. None otherwise.
    engine::Ref<engine::SceneObject> Cutscene;

private:
    bool _initialized = false, _gameStarted = false;
    bool _requestIdleEvent = false, _requestReload = false;
    GameState _state = GameState::LIMBO;
    ::HUDState _hudState = ::HUDState::ALL;

    std::shared_ptr<const WorldConfigEntry> _worldEntry;

    std::optional<bool> _fastGameplayCached;
};
inline constinit engine::Global<GameFlow> GameManager;
