/*
 * Brings a board up for a level and takes it down again. Taking down happens in two stages:
 * ShutdownBoard silences, empties and renames the board and leaves it in GameManager's
 * DoomedBoard, and CheckCleanup destroys it later, when the asset manager isn't busy.
 * CanEnterBoardMode keeps a new board from starting in between.
 */
#include "app/flow/level_flow.h"
#include "app/game/current_level.h"
#include "app/game/difficulty_aids.h"
#include "app/game/game_manager.h"
#include "app/start/force_update.h"
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/screens/in_game_root.h"
#include "core/constants/object_names.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/board_cameras.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "services/asset_manager.h"
#include "services/service_factory.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/camera_manager.h"

static const DefaultService<ILevelFlow, LevelFlow> usual;

void LevelFlow::LoadBoardLevel(std::shared_ptr<ILevelSelection> level) {
    if (!level) return;
    // The selection is set before the board is instantiated, so that the board's objects can
    // already find it when they come to life.
    InGameRoot::SetCurrentLevelSelection(std::move(level));
    auto root =
        engine::Instantiate(engine::Resources->Load<engine::Template>("Board/BoardRoot"), {}, GameConst::UO_BOARDROOT);
    // Without a board the HUD and the game state stay as they were, so the player isn't left in
    // BOARD with nothing to play.
    if (!root) return;
    GameManager->SetHUDState(::HUDState::NONE);
    GameManager->SetState(GameState::BOARD);
    // What a finger touches there is the animal beside the board.
    CameraManager->LendCamera(GameState::BOARD, BoardCameras::UI());
    if (auto effects = ParticleManager::instance()) effects->ResetWarpEffect();
    GameManager->CoinsEarnedInLevel = 0;
    DesperationManager::Reset();
    // The Play button has cleared whatever waited.
    ForceUpdate::CheckForceUpdate();
    PolicyHelper::CheckPolicyAcceptance();
    auto entered = GameManager->CurrentLevel;
    // Without a current level there is nothing to announce, so neither the social events nor
    // StartLevel hear of it.
    if (!entered) return;
    ServiceManager::SocialEventsManager().StartLevel(*entered);
    GlobalEvent->StartLevel.Invoke(entered->LevelLocation);
}

bool LevelFlow::CanEnterBoardMode() const {
    // A board that has been shut down bears another name and escapes the search by name, so the
    // pending shutdown is asked for separately.
    return !CameraManager->IsTweening() && !GameManager->BoardShutdownPending() &&
           !engine::FindObject(GameConst::UO_BOARDROOT);
}

// With keepLoaded the root and its camera stay active and the board keeps its name; everything
// else is still cleared away. Without it the board is given up for good.
void LevelFlow::ShutdownBoard(bool keepLoaded) {
    if (!GameManager->Initialized()) return;
    SoundManager::StopSting(SFXNames::STING_LEVEL_WIN_LOOP);
    SoundManager::RaiseMusic();
    if (auto* board = BoardUtil::BoardModel()) board->UnregisterForEvents();
    auto root = engine::FindObject(GameConst::UO_BOARDROOT);
    if (!root) return;
    if (auto tutorials = TutorialManager::instance()) tutorials->LeaveBoard();
    auto pieces = GameResourceManager::instance();
    CGUtil::ForObjectAndChildren(root, [&](const CGUtil::Object& object) {
        engine::CancelTweens(object);
        bool stays = keepLoaded && (object == root || object->Name() == GameConst::UO_BOARDCAMERA);
        if (stays) return;
        // Pieces handed out by the pool go back to it. The rest is only switched off here.
        if (pieces && pieces->GamePiecePool && pieces->GamePiecePool->IsSpawned(object))
            pieces->GamePiecePool->Despawn(object, &pieces->Object());
        else
            object->SetActive(false);
    });
    if (keepLoaded) return;
    // Frees the name, so that a search for the board root doesn't find the doomed one.
    root->SetName("BoardRoot_del");
    GameManager->DoomedBoard = root;
    BoardUtil::ClearRefs();
}

void LevelFlow::CheckCleanup() {
    // A reference, so setting it to null below clears GameManager's own field and the next call
    // stops at once.
    auto& board = GameManager->DoomedBoard;
    if (!board || ServiceManager::AssetManager().IsBusy()) return;
    engine::Destroy(board);
    board = nullptr;
    if (auto pieces = GameResourceManager::instance()) pieces->ResetSpawnPool();
    if (auto effects = ParticleManager::instance()) {
        effects->ResetSpawnPool();
        effects->ResetWarpEffect();
    }
}
