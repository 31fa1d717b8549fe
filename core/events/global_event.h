#pragma once
#include "core/events/event.h"
#include "engine/base/math.h"
#include <memory>
#include <string>

class BlockModel;
class ChoiceTask;
class TileModel;
struct AnimalData;
struct BaseTimer;
enum class BlockColors : int;
enum class BlockTypes : int;
enum class BoosterType : int;
enum class LevelLocation : int;
enum class PregameItemType : int;

// Its values are OnComplete, OnTrigger and OnStart.
enum class WorldTaskTiming : int;

// What parts of the game that don't know each other tell one another:
//     GlobalEvent->CoinsChanged.Register(this, &CoinLabel::OnCoinsChanged);
// Whoever changes a state raises its event afterwards, so that handlers read the new value.
struct GlobalEvents {
    // Comes once a second of real time.
    OzmEvent<> Tick;
    OzmEvent<> HUDStateChanged, WorldStateChanged, GameStateChanged, WorldIdle, ReloadEvent;

    // The player can do all in the world again. Whoever has news chains them now.
    OzmEvent<> WorldGivenBack;

    // The player.
    OzmEvent<> CoinsChanged, LeavesChanged, SpecialsChanged, TicketsUpdated, PlayerMaxLevelChanged, PlayerNameChanged,
        PlayerIconChanged;

    // Tells how many.
    OzmEvent<int> LeavesCollected;
    OzmEvent<int> UpdatePlayerIconEvent;
    OzmEvent<std::string> AchievementCheck, FeatureUnlockEvent, DailyQuestCompletedEvent, PurchaseItem;
    OzmEvent<std::string, std::string> ConsumeInteractItem;
    OzmEvent<BoosterType> BoosterChanged, BoosterUsed;
    OzmEvent<PregameItemType> PregameBoostersChanged;

    // Levels and their board.
    OzmEvent<LevelLocation> StartLevel;
    OzmEvent<> BoardStart, LevelIntroReady, FocalShiftEnded, BoardPlayable, BoardTutorialState, MovesPurchased,
        LevelComplete, LevelLost;

    // After a won level: the animal, and the moves that were left.
    OzmEvent<std::string, int> MovesLeftInLevel;

    OzmEvent<> BoardAnimalReturned, AnimalBoosterUsed, RoarburstMeterFilled, RoarburstMeterTriggered, SkipCascadeEvent,
        UnstuckerGlow, UnstuckerTriggered;
    OzmEvent<> PenguinHatched, CollectFeedbackEvent;
    OzmEvent<std::shared_ptr<BlockModel>> PopsicleCollected, FrogCollected;
    OzmEvent<std::shared_ptr<BlockModel>, std::string> CollectPiece;
    OzmEvent<BlockTypes, BlockTypes> CombinePieces;
    OzmEvent<BlockTypes, BlockColors> CreatePiece;
    OzmEvent<engine::Ref<TileModel>, std::shared_ptr<BlockModel>, float> GrassGoalCompletedEvent;

    // Story and tutorials.
    OzmEvent<> DialogSequenceEnded, LetterBoxComplete, StoryNextCompleteEvent, ReachedEndOfContent, TaskPlayed,
        CutsceneLoaded, CutsceneClearFogEffects;
    OzmEvent<std::string> StoryEnded, StoryCompleted, CutsceneStarted, TutorialCompleted, TutorialPlayed,
        TutorialDismissed;

    // All of the player's chapter is told and done.
    OzmEvent<> ChapterFinished;
    OzmEvent<int> ChapterChangedEvent, ChapterRevealedEvent, ChapterPressedEvent;

    // The world and its tasks.
    OzmEvent<> WorldAnimalsLoadedEvent, HabitatProgressUpdated, FinishRechoosingTaskEvent;
    OzmEvent<int> TileRevealed;
    OzmEvent<std::string> TaskCompleted, PlayTaskVisualEvent, TaskCameraViewComplete, ChoiceTaskUnloaded,
        WorldObjectEnabled;
    OzmEvent<std::string, WorldTaskTiming> WorldTaskChangedEvent;
    OzmEvent<std::string, bool, bool> UpgradeObjectEvent;
    OzmEvent<engine::Ref<ChoiceTask>> ChoiceTaskLoaded;

    // The task and the choice.
    OzmEvent<std::string, int> ChoiceMadeEvent, ChoiceSelectedEvent;

    OzmEvent<const BaseTimer*> RestoreTimerExpired;

    // Animals, by id.
    OzmEvent<std::string> AnimalUnlocked, AnimalFavorited, AnimalSelected, AnimalDirtyEvent, FinishPetting,
        RankUpAnimal;

    // Whether to show it, and for how long.
    OzmEvent<std::string, bool, float> AnimalCleanedEvent;

    // The state of its animator.
    OzmEvent<std::string> AnimalAnimationStartedEvent, AnimalAnimationEndedEvent, AnimalAnimationStateChangedEvent;

    // The animal, and what it wears.
    OzmEvent<int, int> UpdateHatEvent, UpdateOutfitEvent;

    OzmEvent<const AnimalData*> ReloadWorldAnimalEvent;

    // Menus, friends and the device.
    OzmEvent<> MenuStateExited, GameLoopPopupOpen, GameLoopPopupClosed, StoreClosed, QuestsAllShown, AdComplete,
        SocialBenefitsAccepted, ClansDisabled;
    OzmEvent<bool> FriendSelectionUpdated;

    // Whether there is a network, and whether the time can be trusted.
    OzmEvent<bool> NetworkConnectionChanged, ClockSyncChanged;

    // How far a drag moved in this frame.
    OzmEvent<engine::Vector2> InputDelta;

    // Live events.
    OzmEvent<> ProgressionEventChanged, OutOfLevelsEventChanged, WinStreakEventChanged, SlowAndSteadyEventChanged,
        FirstWinEventChanged, LostLoreEventChanged;
    OzmEvent<> MeadowRaceChanged, MineEventChanged, MineMenuClosed, CatwalkEventChanged, CatwalkMenuClosed;
    OzmEvent<> KevinFoundEvent;
    OzmEvent<bool> StreakEventChanged, ContentEventChanged, CollectionEventChanged, TeamCollectionEventChanged,
        EndOfContentEventChanged;
    OzmEvent<bool> GoldGuiseEventChanged, LiveShoppingEventChanged;
};
inline constinit engine::Global<GlobalEvents> GlobalEvent;
