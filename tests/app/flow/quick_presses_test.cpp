#include "app/config/animals/animal_config.h"
#include "app/game/current_level.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "board/level/in_game_model.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "hud/status_menu.h"
#include "services/response_code.h"
#include "story/steps/animal_menu_steps.h"
#include "tests/support/event_days.h"
#include "tests/support/mouse_test.h"
#include "tests/support/rounds.h"
#include "tests/support/shown_screen.h"
#include "tests/support/told_chapters.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/transition_steps.h"
#include "ui/transition_manager.h"
#include "ui/tutorials.h"
#include "world/petting/petting_drip_location.h"
#include "world/story_util.h"

namespace {

// Somebody presses what shows in quick succession, or with two fingers at once, and meanwhile a link, a message or news
// arrive. Whatever has opened can be closed, and Play leads into a level. PLAYERS says how many there are, FIRST_PLAYER
// which is the first:
//     PLAYERS=200 build/tests/flow_tests --gtest_filter='QuickPressesTest.*'
class QuickPressesTest : public MouseTest {
protected:
    void Begin(int seed) {
        _chance.Seed(std::uint64_t(seed));
        engine::Random->Seed(_chance.Bits());
        engine::Chance->Seed(_chance.Bits());
        HasEvents = HasChest = true;
        // Canvases wait for their pictures, as on a slow phone. Frames pass unseen, which takes a quarter of the time.
        ShownScreen screen;
        engine::Screen->SetShown(false);
        *engine::WorkLag = _chance.Range(0, 12);
        GoToDay(_chance.Range(0, 7));
        Launch(0, true);
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        GameManager->PushState(std::make_shared<ActionFirstRun>());
        constexpr int chapter = 4;
        OpenWrittenChapters();
        for (int told = 1; told < chapter; told++) TellChapter(told);
        TellChapter(chapter, 1);
        StoryUtil::SetPlayerChapter(chapter);
        PlayerState::SetMaxLevelCompleted(_chance.Range(15, 40));
        // The lion wears pyjamas, so that a hat comes with another figure.
        constexpr int lion = 1, pyjamas = 33;
        InventoryManager::UnlockOutfit(pyjamas);
        InventoryManager::ChangeOutfit(lion, pyjamas);
        // Half of them still have lessons to come, such as those of the album.
        if (_chance.Share() < 0.5f) return;
        for (auto* tutorial : {GameConst::TUTORIAL_WashFTUE_2, GameConst::TUTORIAL_PettingDripsLocationsFTUE,
                               GameConst::TUTORIAL_RosterFTUE_3, GameConst::TUTORIAL_RosterFTUE_4})
            PlayerState::TutorialCompleted(tutorial, true, false);
        // His card would be shown to the player.
        PlayerState::SetValue(StateKey(GameConst::PLAYER_ANIMALS_ANIMATED_IN_COLLECTION, AnimalConfig::LION), true);
    }

    void Note(const std::string& what) { _done += what + " (" + std::to_string(engine::Time->GameTime()) + ") "; }

    // ---------------------------------------------------------------- Fingers
    struct Target {
        std::string name;
        Vector2 place;
    };
    static std::vector<Target> Targets() {
        std::vector<Target> found;
        for (auto& button : ButtonsInReach()) found.push_back({button->Object().Name(), PlaceOf(*button)});
        for (auto place : CoinsInReach()) found.push_back({"Coin", place});
        return found;
    }
    void Touch(const std::vector<Target>& targets) {
        auto tell = [&](engine::TouchPhase phase) {
            for (std::size_t finger = 0; finger < targets.size(); finger++)
                engine::Input->ReportTouch(int(finger), phase, targets[finger].place);
            engine::RunFrames(2);
        };
        std::string names;
        for (auto& target : targets) names += (names.empty() ? "" : "+") + target.name;
        Note(names);
        tell(engine::TouchPhase::Began);
        tell(engine::TouchPhase::Ended);
    }
    static void Back() {
        engine::Input->Play("key escape");
        engine::RunFrames(4);
    }
    bool Touch(std::initializer_list<std::string_view> names) {
        auto targets = Targets();
        for (auto name : names)
            for (auto& target : targets)
                if (target.name == name) {
                    Touch({target});
                    return true;
                }
        return false;
    }

    // ---------------------------------------------------------------- What happens
    // Mostly what leaves the world in view: there two things can meet.
    Target Choose(const std::vector<Target>& targets) {
        constexpr std::string_view favourites[] = {"Customize", "Coin", "Leaves", "Badge"};
        auto favourite = favourites[_chance.Range(0, 4)];
        if (_chance.Share() < 0.7f)
            for (auto& target : targets)
                if (target.name.find(favourite) != target.name.npos) return target;
        return targets[std::size_t(_chance.Range(0, int(targets.size())))];
    }
    void PressByChance() {
        auto targets = Targets();
        if (targets.empty()) return;
        std::vector<Target> fingers = {Choose(targets)};
        std::erase_if(targets, [&](auto& target) { return target.place == fingers[0].place; });
        if (!targets.empty() && _chance.Share() < 0.4f) fingers.push_back(Choose(targets));
        Touch(fingers);
    }
    void Interfere() {
        switch (_chance.Range(0, 6)) {
        case 0: Note("back"); return Back();
        case 1: Note("news"); return client->ReceiveConfig(gs::data::Dictionary::New());
        case 2:
        case 3:
            Note("link");
            engine::App->SetPaused(true);
            client->Links.CheckHandlers("zk/interact/Lion");
            return engine::App->SetPaused(false);
        default:
            Note("message");
            MenuManager->MessageUserIfError(ResponseCode::NoConnection);
            // It wants to be read.
            engine::RunSeconds(_chance.Range(0.f, 4.f));
        }
    }

    static bool IsFree() {
        return ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL &&
               !MenuManager->HasNonResidentMenu() && !TransitionManager::HasTransition();
    }
    // The buttons around the world belong to it alone.
    static bool HasOneMode() {
        bool isElsewhere = IsOpen(GameConst::Menu_CustomizationMode) || IsOpen(GameConst::Menu_Animal_Interact) ||
                           GameManager->State() == GameState::BOARD;
        return !isElsewhere || GameManager->HUDState() == HUDState::NONE;
    }

    // What people press who want to have the world back.
    void Leave() {
        bool isLevel = GameManager->State() == GameState::BOARD;
        // There it pauses, and the next one plays on.
        if (!isLevel && _chance.Share() < 0.3f) return Back();
        if (Touch({"Decline", "Accept", "Okay", "ContinueButton", "Close", "Skip", "Back", "Collect", "Quit",
                   "Continue", "Pause", "Crate", "Touch", "Confirm", "OutfitButton(Clone)"}))
            return;
        // The title, a lesson, a gift that wants to be taken, or a booster that was chosen.
        auto targets = Targets();
        bool leadsOn =
            isLevel || Tutorials::IsPlayingTutorial() || MenuManager->HasModal() || IsOpen(GameConst::Menu_MainMenu);
        if (leadsOn && !targets.empty()) return Touch({targets[std::size_t(_chance.Range(0, int(targets.size())))]});
        // A talk, or a page that goes by itself.
        Touch({{"anywhere", {640, 60}}});
    }
    bool ReachWorldAgain() {
        // So long a found coin flies, and then it is shown.
        constexpr float untilItStays = 1.6f;
        for (int i = 0; i < 40; i++) {
            if (engine::RunUntil(IsFree, 1.5f) && !engine::RunUntil([] { return !IsFree(); }, untilItStays))
                return true;
            EXPECT_TRUE(HasOneMode()) << Scene();
            Leave();
        }
        return false;
    }

    bool EnterLevel() {
        Touch({"Play"});
        if (!engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5)) return false;
        engine::RunSeconds(1.5f);
        Touch({"Play"});
        return engine::RunUntil([] { return IsAwaitingMove(); }, 40);
    }
    static bool Move() {
        engine::RunSeconds(0.5f);
        engine::Input->Play(DragOf(BestSwap()));
        return engine::RunUntil([] { return BoardUtil::InGameModel()->MyMovesModel->MovesMade() > 0; }, 3);
    }

    // There is a coin to be found again, and the player sees it.
    void LookForCoin() {
        constexpr int hours = 5;
        engine::Time->SetWallTime(engine::Time->WallTime() + hours * 3'600'000LL);
        engine::RunSeconds(1.1f);
        for (auto& place : engine::FindComponents<PettingDripLocation>())
            if (place->Coin) CameraManager->MoveAbove(place->Object().Position(), 0.3f, 0.2f);
        engine::RunSeconds(0.3f);
    }
    void GoTo(std::string_view place) {
        if (place == "world") return LookForCoin();
        if (place == "clothes") {
            Chain<ActionTransitionIntro>(TransitionType::LEAVES);
            Chain<ActionAnimalInteract>(AnimalConfig::LION, AnimalInteractManager::OpenType::DressUp);
            GameManager->ActionFSM->PushChain();
            engine::RunUntil([this] { return Touch({"OutfitButton(Clone)"}); }, 5);
            return;
        }
        if (place != "won level") {
            Touch({place});
            return engine::RunSeconds(_chance.Range(0.5f, 2.f));
        }
        if (!EnterLevel()) return;
        for (auto& goal : BoardUtil::InGameModel()->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
        Move();
        // The feast takes some twelve seconds, and then the win screen comes.
        engine::RunSeconds(_chance.Range(6.f, 12.f));
    }
    void PressAround() {
        for (int i = _chance.Range(2, 7); i > 0; i--) {
            if (_chance.Share() < 0.35f)
                Interfere();
            else
                PressByChance();
            engine::RunSeconds(_chance.Share() * _chance.Range(0.f, 1.5f));
        }
        Note("|");
    }

    // What everybody has who has the world back.
    void LookAround() const {
        auto coins = StatusMenu::instance()->ResourcesHUD->CoinsText->Text();
        EXPECT_EQ(coins, std::to_string(PlayerState::GetCoinCurrency())) << Scene();
        EXPECT_EQ(ResourcesHUD::GetActiveTypes().size(), 2u) << "coins and leaves\n" << Scene();
        EXPECT_TRUE(std::ranges::count(Targets(), "Play", &Target::name)) << Scene();
        EXPECT_TRUE(engine::Pointer->ElementsAt({640, 360}).empty()) << "something lies over the world\n" << Scene();
    }

    std::string Scene() const { return MouseTest::Scene() + "done: " + _done; }

    engine::RandomSource _chance;
    std::string _done;
};

TEST_F(QuickPressesTest, NothingLocksTheGame) {
    // The usual ones meet the last locks that were found, in the album and as the lion changes clothes.
    int first = Setting("FIRST_PLAYER", 7), last = first + Setting("PLAYERS", Rounds(9)) - 1;
    for (int player = first; player <= last; player++) {
        SCOPED_TRACE("player " + std::to_string(player));
        _done.clear();
        ASSERT_NO_FATAL_FAILURE(Begin(player));
        if (player % 2) PressAround();
        for (auto place : {"world", "Play", "world", "Journal", "world", "Collection", "clothes", "won level"}) {
            ASSERT_TRUE(ReachWorldAgain()) << Scene();
            LookAround();
            GoTo(place);
            PressAround();
        }
        ASSERT_TRUE(ReachWorldAgain()) << Scene();
        ASSERT_TRUE(EnterLevel()) << Scene();
        EXPECT_TRUE(Move()) << Scene();
        BeginAnew();
        std::filesystem::remove_all(folder + "/kept");
    }
}
}
