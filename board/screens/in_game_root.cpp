/*
 * Brings a level to the screen: a level selection is read into a definition, a session is made
 * from it, and the view is set up from that session. The selection is static, so it can be set
 * before a root exists. InitFromLevelName drives the work: it creates the view object, then
 * LoadAndSetupLevel reads the level, makes the session, sets up the view and adds the lights. The
 * root holds the session in _igm, which has to be set before the view can be looked up or the
 * lights chosen.
 */
#include "board/screens/in_game_root.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/play_test_metrics.h"
#include "app/player/player_animals.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "board/level/in_game_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/hippo_mode.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/swap_controller.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/goals.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_mask_view.h"
#include "board/view/board_scene.h"
#include "effects/particle_manager.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/tutorials.h"

static const Register<InGameRoot> registered("InGameRoot");
static constinit Global<Ref<InGameRoot>> current;
static constinit Global<std::shared_ptr<ILevelSelection>> selection;

Ref<InGameRoot> InGameRoot::instance() { return *current; }
// With nothing selected, or after a null was set, level 1_1 is put in place, so the answer is not
// null. It is a reference to the static itself: a later SetCurrentLevelSelection changes what its
// holder sees, so copy the pointer to keep a level.
const std::shared_ptr<ILevelSelection>& InGameRoot::CurrentLevelSelection() {
    if (!*selection) *selection = std::make_shared<ResourceLevel>("1_1");
    return *selection;
}
void InGameRoot::SetCurrentLevelSelection(std::shared_ptr<ILevelSelection> level) { *selection = std::move(level); }

void InGameRoot::Describe(Fields& fields) {
    ENGINE_FIELDS(Level, ExternalBorderT, BoardMask, InGameViewRef, GameResourcesRef, ParticleManagerRef,
                  GenericBoardLightRig, PathBoardLightRig, WaffleBoardLightRig, GoldBoardLightRig, HippoBoardLightRig,
                  PopBoardLightRig, MonkeyBoardLightRig);
}

void InGameRoot::OnCreated() {
    *current = this;
    BoardScene::SetFrame({ExternalBorderT, BoardMask});
}

void InGameRoot::OnStart() {
    // Each manager is made only if no instance exists yet and its template is set.
    if (!GameResourceManager::instance() && GameResourcesRef) engine::Instantiate(GameResourcesRef, &Object());
    if (!ParticleManager::instance() && ParticleManagerRef) engine::Instantiate(ParticleManagerRef, &Object());
    // A level named in the scene replaces whatever was selected before.
    if (!Level.empty()) SetCurrentLevelSelection(std::make_shared<ResourceLevel>(Level));
    SoundManager::PlayBoardMusic();
}

void InGameRoot::OnDestroyed() {
    if (_igm) _igm->UnregisterForEvents();
}

// Stays null while there is no session, even if the view object has already been made.
Ref<InGameView> InGameRoot::GetInGameView() const {
    return _igm && _inGameViewObj ? _inGameViewObj->Find<InGameView>() : nullptr;
}

void InGameRoot::InitFromLevelName(const ILevelSelection& level) {
    // The view object has to come before LoadAndSetupLevel, which looks it up to hand it the
    // session. In the other order the level would load without being shown.
    _inGameViewObj = engine::Instantiate(InGameViewRef);
    if (_inGameViewObj) _inGameViewObj->SetParent(&Object());
    LoadAndSetupLevel(level);
    if (auto tutorials = Tutorials::instance())
        tutorials->MyForegroundManipulator = Object().FindBelow<ForegroundManipulator>();
    Object().Add<SwapController>();
}

std::shared_ptr<LevelDefinition> InGameRoot::Read(const ILevelSelection& level) {
    try {
        auto text = level.GetJson();
        auto definition = text ? LevelDefinition::FromJson(*text, true, level.Name()) : nullptr;
        // A missing text, a definition without a board and a caught exception all end up at the
        // second attempt below.
        if (definition && definition->BoardModel) return definition;
    } catch (const std::exception& error) {
        Log::Warning(typeid(InGameRoot), error.what());
    }
    // What the server makes of a level may be unreadable, while the level that ships is fine.
    auto* changed = dynamic_cast<const ResourceLevel*>(&level);
    // Ends the recursion: the second call comes with OverlayOTAChanges off, so a shipped level
    // that can't be read gives null instead of another round.
    if (!changed || !changed->OverlayOTAChanges) return nullptr;
    // Works on a copy, so the caller's selection keeps its overlay setting.
    auto shipped = *changed;
    shipped.OverlayOTAChanges = false;
    return Read(shipped);
}

// Where the objectives of the level stand at its start, then the stones and cages in their way.
static std::vector<Vector2Int> ObjectivePositions(const BoardModel& board) {
    std::vector<Vector2Int> cells;
    auto append = [&](const auto& more) { cells.insert(cells.end(), more.begin(), more.end()); };
    auto appendAnimals = [&](const HippoModeManager& animals) {
        for (auto& spawner : animals.GetAllSpawnLocations()) cells.push_back(spawner.Origin);
    };
    // Only the first kind that is present counts: a board with both gold and waffles reports just
    // the gold. Animals are looked for last, first on the whole board and then area by area.
    if (!board.Goals.StartingGoldPositions.empty())
        append(board.Goals.StartingGoldPositions);
    else if (!board.Goals.StartingPopsiclePositions.empty())
        append(board.Goals.StartingPopsiclePositions);
    else if (!board.Goals.StartingWafflePositions.empty())
        append(board.Goals.StartingWafflePositions);
    else if (board.HippoModeMgr)
        appendAnimals(*board.HippoModeMgr);
    else if (board.Areas.FocalPoints)
        for (auto& area : *board.Areas.FocalPoints)
            if (area->HippoModeMgr) appendAnimals(*area->HippoModeMgr);
    // Rocks and cages are added whatever the objective is, so the list may hold them alone, or be
    // empty.
    append(board.Goals.StartingMetalRockPositions);
    append(board.Goals.StartingCagePositions);
    return cells;
}

void InGameRoot::LoadAndSetupLevel(const ILevelSelection& level) {
    auto definition = Read(level);
    if (!definition) {
        Log::Error(this, "Trying to load level that doesn't exist! Falling back to level 1");
        definition = Read(ResourceLevel("mt_1"));
    }
    // If the fallback can't be read either, nothing has been touched yet: no attempt is counted,
    // no round is reported and no session is made.
    if (!definition) return;
    auto& board = definition->BoardModel;
    if (auto current = GameManager->CurrentLevel) {
        // Attempts are counted for levels at MAIN only, while the start of the round is reported
        // for any current level.
        if (current->LevelLocation == LevelLocation::MAIN) PlayerState::IncrementLevelAttempts(current->Name());
        ServiceManager::Analytics().RoundStart(current->Name(), definition->Signature, definition->Moves,
                                               ObjectivePositions(*board), PlayerState::GetCurrentAnimal());
    }
    // The session is stored before the view is asked for, because GetInGameView answers null
    // without it and SetupLightRig reads it unchecked.
    _igm = std::make_shared<InGameModel>();
    _igm->InitFromBoardModel(board, definition);
    board->SetMyState(BoardModel::BoardState::SHIFTING);
    if (auto view = GetInGameView()) view->InitFromInGameModel(*_igm);
    SetupLightRig();
    IPlayTestMetrics::Get().LevelEntered(definition->LevelNumber, definition->Revision);
}

void InGameRoot::SetupLightRig() {
    std::string type = GameManager->CurrentLevel ? GameManager->CurrentLevel->LevelType : "";
    // The pairs refer to the templates rather than copy them. Two types may share a rig, as path
    // and race do.
    const std::pair<std::string_view, const std::shared_ptr<Template>&> rigs[] = {
        {"waffle", WaffleBoardLightRig}, {"pop", PopBoardLightRig},   {"monkey", MonkeyBoardLightRig},
        {"path", PathBoardLightRig},     {"race", PathBoardLightRig}, {"hippo", HippoBoardLightRig},
        {"gold", GoldBoardLightRig}};
    // A path without end overrides the type of the level, so this has to precede the search.
    if (_igm->IsInfinitePath()) type = "path";
    auto rig = std::ranges::find(rigs, type, [](auto& entry) { return entry.first; });
    bool isKnown = rig != std::end(rigs);
    if (!isKnown) Log::Debug(this, "No light rig for game mode {0}, using generic light rig.", type);
    // An empty or unlisted type gets the generic rig. A listed type whose template isn't set gets
    // no lights at all, as there is no second choice.
    auto& chosen = isKnown ? rig->second : GenericBoardLightRig;
    if (chosen) engine::Instantiate(chosen, &Object());
}
