#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/store/player_currency.h"
#include "core/constants/story_words.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/ui/scroll_view.h"
#include "progression/adventure_menu.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "ui/resources_hud.h"
#include "ui/tutorials.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

// What the journal explains when it is opened for the first times.

using Item = ForegroundManipulator::MoveableTutorialItem;

static void Tell(const char* step) {
    ServiceManager::Analytics().TutorialStep(step, GameConst::GAME_TUTORIALSTEP_FTUE);
}
static void PlayOnce(const char* tutorial) {
    ResourcesHUD::ShowAll(false);
    PlayerState::TutorialCompleted(tutorial, true, false);
    Tutorials::instance()->PlayTutorial(tutorial, false, true);
}

bool AdventureMenuController::IsNew() {
    return Tutorials::HelpsBeginners() &&
           !PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_JournalFTUE_2, GameConst::TUT_FEATURE_GUIDE);
}

void AdventureMenuController::CheckTutorials() {
    auto isNew = [](const char* tutorial) { return !PlayerState::IsTutorialCompleted(tutorial); };
    if (!Tutorials::HelpsBeginners()) return;
    if (IsNew()) return ExplainTasks();
    // The story begins with the first task, so nobody leaves without it.
    if (!StoryUtil::IsTaskComplete(GameConst::CH1_TASK1)) return CGUtil::SetActive(CloseButton, false);
    if (!StoryUtil::IsTaskComplete(GameConst::CH1_TASK2) && isNew(GameConst::TUTORIAL_PlayButton_1) &&
        PlayerState::GetLeavesBalance() == 0)
        return ExplainLevels();
    if (isNew(GameConst::TUTORIAL_FriendsFTUE_1) || !isNew(GameConst::TUTORIAL_FriendsFTUE_2)) return;
    Tutorials::instance()->MyForegroundManipulator = FMan;
    PlayOnce(GameConst::TUTORIAL_FriendsFTUE_2);
}

// The way to more leaves. The first task that is done is seen in the light: the picture takes on colour, and the next task
// comes.
void AdventureMenuController::ExplainLevels() {
    constexpr float untilTheNextTaskIsThere = 2.5f;
    if (!IsAnimating()) return PlayOnce(GameConst::TUTORIAL_PlayButton_1);
    CGUtil::SetActive(CloseButton, false);
    After(untilTheNextTaskIsThere, [] { PlayOnce(GameConst::TUTORIAL_PlayButton_1); });
}

// ---------------------------------------------------------------------- The first opening

void AdventureMenuController::ExplainTasks() {
    constexpr float untilItIsOpen = 0.5f;
    _tutorialPlaying = true;
    ResourcesHUD::ShowAll(false);
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_JournalFTUE_2, true, false);
    CGUtil::SetActive(CloseButton, false);
    Tell("AdventureGuide-1");
    GlobalEvent->TutorialCompleted.Register(this, &AdventureMenuController::TutorialCompleted);
    if (auto& list = Tab(TabType::Tasks).List) list->SetEnabled(false);
    After(untilItIsOpen, [this, tutorials = Tutorials::instance()] {
        ResourcesHUD::ShowTypes({ResourceType::Leaves});
        // Whoever has begun the task by now has left the page.
        if (!IsAnimating()) tutorials->PlayTutorial(GameConst::TUTORIAL_JournalFTUE_2, false, true);
    });
}

void AdventureMenuController::TutorialCompleted(const std::string& name) {
    if (name != GameConst::TUTORIAL_JournalFTUE_2) return;
    GlobalEvent->TutorialCompleted.UnRegister(this, &AdventureMenuController::TutorialCompleted);
    Tell("AdventureGuide-2");
    auto tutorials = Tutorials::instance();
    auto button = FMan ? FMan->GetTransform(Item::FirstTaskButton) : nullptr;
    if (!tutorials || !button) return;
    tutorials->MyForegroundManipulator = FMan;
    tutorials->ForceMoveItemToForeground(Item::FirstTaskButton);
    tutorials->PlayTutorial(GameConst::TUTORIAL_InteractIntro_2, false, false);
    if (!TutorialArrow) return;
    TutorialArrow->SetParent(button, Keep::LocalValues);
    TutorialArrow->SetActive(true);
}

// ---------------------------------------------------------------------- Its end

namespace {
// The panel that leads on to the first level. It lifts the balances above the world, and the journal waits for it.
class FTUEPlayButton1 : public Component {
public:
    void OnCreated() override {
        auto tutorials = Tutorials::instance();
        auto hud = WorldButtons::instance();
        auto parts = hud && hud->ResourcesHUD ? hud->ResourcesHUD->Object().Find<ForegroundManipulator>() : nullptr;
        if (tutorials && parts) tutorials->MyForegroundManipulator = parts;
    }
    void OnDestroyed() override {
        auto journal = engine::FindComponent<AdventureMenuController>();
        if (!journal) return;
        journal->SetCloseEnabled(true);
        journal->ClosePressed();
    }
};
const Register<FTUEPlayButton1> playButton1("FTUEPlayButton1");
}
