/*
 * Plays the game's world and checks what a reward lets out and how scenery answers to taps, story
 * steps and loading events. Cases on CrateTest go through the game's own start, while those on
 * PlacesTest use BeginWorld and then put single templates into the world. Simulated time has to
 * run between an act and the look at its result, because effects, menus and animations need frames
 * to move on.
 */
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "effects/collision_effect.h"
#include "engine/animation/animator.h"
#include "engine/physics/colliders.h"
#include "engine/render/particles.h"
#include "hud/status_menu.h"
#include "services/input_controller.h"
#include "story/flow/world_steps.h"
#include "story/steps/land_steps.h"
#include "tests/support/game_test.h"
#include "tests/world/world_test.h"
#include "ui/resources_hud.h"
#include "world/aardvark_crane.h"
#include "world/places/world_crate.h"
#include "world/places/world_reward_spawn.h"
#include "world/tree_of_life.h"

namespace {

using engine::Ref, engine::SceneObject, engine::Vector3;

// ---------------------------------------------------------------------- Coins out of a crate

class CrateTest : public GameTest {
protected:
    // An ASSERT leaves only the function it stands in, so a world that never gets idle fails the
    // test here but does not stop the body that called Begin. The wait includes StatusMenu because
    // Counter follows its instance without a check.
    void Begin() {
        ReachWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    }
    // How many coins the effect lets out in all, and the tenths of a second between them.
    static std::string Coins() {
        // Gives "none" without an effect, "0" for an effect without bursts, and otherwise the
        // first burst's count times its cycles. The interval is added only for more than one
        // cycle: 15 coins in a row, 0.2 seconds apart, read as "15 2", and 15 at once as "15".
        auto effect = engine::FindComponent<WorldRewardEffectController>();
        if (!effect) return "none";
        auto& bursts = effect->emitter->Bursts;
        if (bursts.empty()) return "0";
        auto burst = bursts.at(0);
        auto count = std::to_string(int(burst.count) * burst.cycles);
        return burst.cycles > 1 ? count + " " + std::to_string(std::lround(burst.interval * 10)) : count;
    }
    static std::string Counter() { return StatusMenu::instance()->ResourcesHUD->CoinsText->Text(); }
};

TEST_F(CrateTest, CoinsLeaveInAStreamOrAllAtOnce) {
    Begin();
    using Type = WorldRewardSpawn::CollectionType;
    // The effect lets out fewer coins than the reward is worth: 25 and 40 both give 15. A single
    // streamed coin still has its pile but no burst, and leaves get no effect at all.
    struct {
        const char* reward;
        int amount;
        Type type;
        const char *coins, *pile;
    } cases[] = {{"Coins", 25, Type::Stream, "15 2", "pile"},
                 {"Coins", 1, Type::Stream, "0", "pile"},
                 {"Coins", 40, Type::Burst, "15", ""},
                 {"Leaves", 5, Type::Stream, "none", ""}};
    for (auto& [reward, amount, type, coins, pile] : cases) {
        WorldRewardSpawn::SpawnReward(reward, amount, {}, 0, 0.5f, 0.5f, type, 1);
        engine::RunSeconds(0.7f);
        EXPECT_EQ(Coins(), coins) << reward << amount;
        EXPECT_EQ(bool(engine::FindObject("CoinPile(Clone)")), bool(*pile)) << reward << amount;
        // The wait lets this case's objects go; an effect left over from it would be found by
        // Coins in the next one.
        engine::RunSeconds(9);
        EXPECT_FALSE(engine::FindObject("CoinPile(Clone)"));
    }
}

TEST_F(CrateTest, TheCounterGoesOnWhenTheCrateIsGoneTooEarly) {
    Begin();
    auto crate = engine::Instantiate("World/pfLargeCrate");
    InputController::Now->MoveDist = 0;
    MenuManager->PushMenu(GameConst::Menu_CustomizationMode, true);
    engine::RunSeconds(1);
    crate->Find<GenericCrate>()->OnTouchUp();
    EXPECT_FALSE(GameManager->HasAction()) << "Looks has the camera";
    MenuManager->PopNow(GameConst::Menu_CustomizationMode);
    engine::RunSeconds(1);
    crate->Find<GenericCrate>()->OnTouchUp();
    engine::RunSeconds(6);
    ResourcesHUD::PauseCoinUpdate();
    // The counter is paused by hand, so the 25 coins are added but do not reach the text. Only the
    // crate's end and two frames lie between the pause and the last look, so it is the crate that
    // has to set the counter going again.
    auto before = Counter();
    PlayerState::AddCoinCurrency(25, false);
    EXPECT_EQ(Counter(), before);
    engine::Destroy(crate);
    engine::RunFrames(2);
    EXPECT_NE(Counter(), before);
    // The camera comes back all the same.
    EXPECT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 10));
}

TEST_F(CrateTest, ASceneShowsWhatNoStoryHasUsedYet) {
    Launch();
    ASSERT_TRUE(engine::LoadScene("Places"));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    EnterWorld();
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<AardvarkCrane>()); }, 60));
    EXPECT_EQ(engine::FindComponents<WorldCrate>().size(), 2u);
    engine::RunSeconds(1);
    auto& crane = engine::FindComponent<AardvarkCrane>()->Object();
    EXPECT_TRUE(engine::FindObject("pfPlanks(Clone)"));
    InputController::Now->MoveDist = 0;
    // Each tap turns the crane the other way. The three seconds after the look let it come to rest
    // before the next tap.
    for (auto state : {"Up", "Down"}) {
        crane.Send("OnTouchUp");
        engine::RunSeconds(0.5f);
        EXPECT_EQ(crane.Find<engine::Animator>()->State(), state);
        engine::RunSeconds(3);
    }
}

// ---------------------------------------------------------------------- Things that stories change

class PlacesTest : public WorldTest {
protected:
    template <class State, class... Args> static void Tell(Args... args) {
        GameManager->StoryFSM->PushState(std::make_shared<State>(args...));
        engine::RunSeconds(2);
    }
};

TEST_F(PlacesTest, TheGreatTreeShowsHowFarTheLandHasHealed) {
    BeginWorld();
    auto plant = [] {
        auto tree = engine::Instantiate("World/pfGreatTree");
        engine::RunSeconds(1.5f);
        return tree;
    };
    auto look = [](const Ref<SceneObject>& tree) { return tree->Find<engine::Animator>()->State(1); };
    auto tree = plant();
    EXPECT_EQ(look(tree), "Bare");
    EXPECT_FALSE(tree->Find<engine::Collider>()->Enabled());
    tree->Find<TreeOfLife>()->UpdateProgress(1);
    engine::RunSeconds(1);
    EXPECT_EQ(look(tree), "Bare") << "until it is brought up to date";
    Tell<ActionUpdateTreeOfLife>(2);
    EXPECT_EQ(look(tree), "Green");
    Restart();
    BeginWorld();
    // This tree is new and has been told nothing since the restart, so its look can come only from
    // stored progress.
    EXPECT_EQ(look(plant()), "Green");
}

TEST_F(PlacesTest, ACraneIsRaisedAndLowered) {
    BeginWorld();
    // While there is none, only its progress is stored.
    Tell<ActionUpdateCrane>(1, true);
    auto crane = engine::Instantiate("World/pfCrane");
    engine::RunFrames(3);
    auto animator = crane->Find<engine::Animator>();
    EXPECT_EQ(animator->State(), "Raised");
    crane->Find<AardvarkCrane>()->UpdateProgress(0, true);
    // No frame has run since the call, so the state changes within UpdateProgress itself.
    EXPECT_EQ(animator->State(), "Down");
    engine::RunSeconds(3);
    EXPECT_EQ(animator->State(), "Lowered");
    crane->Find<AardvarkCrane>()->UpdateProgress(2, true);
    EXPECT_EQ(animator->State(), "Lowered");
    EXPECT_EQ(animator->GetInt("CraneProgress"), 2);
}

// An animal that waits for a thing of the world answers each time that the thing has loaded.
TEST_F(PlacesTest, AnAnimalAnswersToAThingThatHasLoaded) {
    BeginWorld();
    auto animal = engine::Instantiate(engine::Template::Read(R"({"AnimalBase": {},
        "SyncAnimationToWorldObject": {"WorldObjectName": "Cake", "AnimationName": "W_Tap", "Delay": 0.5},
        "children": [{"template": "Figures/Lion/Lion", "Animator": {"Controller": "Figures/Lion/Map"}}]})",
                                                             "animal"));
    auto state = [&] { return animal->FindBelow<engine::Animator>()->State(); };
    GlobalEvent->WorldObjectEnabled.Invoke("Candle");
    engine::RunSeconds(0.6f);
    EXPECT_NE(state(), "W_Tap");
    for (int i = 0; i < 2; i++) {
        GlobalEvent->WorldObjectEnabled.Invoke("Cake");
        // The delay of 0.5 is bracketed: no answer at 0.4 seconds, one at 0.6. The four seconds at
        // the end let the animation run out, or the second round would find W_Tap too early.
        engine::RunSeconds(0.4f);
        EXPECT_NE(state(), "W_Tap");
        engine::RunSeconds(0.2f);
        EXPECT_EQ(state(), "W_Tap");
        engine::RunSeconds(4);
    }
}

}
