/*
 * Checks when the loading bar shows itself, what it says, and how a failed load is tried again.
 * SlowAssets takes the place of the asset manager: a test sets its fields and raises its events by
 * hand, and the bar reacts to both as time is stepped on. The last test compares pictures of the
 * running game instead.
 */
#include "engine/render/photo.h"
#include "engine/render/text/label.h"
#include "services/asset_manager.h"
#include "tests/support/screens_test.h"
#include "ui/progress_bar.h"
#include "ui/transition_manager.h"
#include "ui/warning_controller.h"

namespace {

struct SlowAssets : IAssetManager {
    bool IsBusy() const override { return busy; }
    bool HasActiveDownload() const override { return downloads; }
    float Progress() const override { return progress; }
    bool InErrorState() const override { return fails; }
    // Counts as one retry and ends the error, so the tests can tell from retries how often a load
    // was tried again.
    void ClearErrorState() override {
        fails = false;
        retries++;
    }
    bool busy = false, downloads = false, fails = false;
    float progress = 0.4f;
    int retries = 0;
};

class ProgressBarTest : public GameTest {
protected:
    ProgressBarTest() {
        engine::Time->SetStepped(true);
        bar->LoadingText = bar->Object().Add<engine::Label>();
        bar->Canvas = bar->Object().AddChild("Canvas");
        bar->Canvas->SetActive(false);
    }
    // How long the bar was seen during a load of so many seconds, and from when on.
    std::pair<float, float> Load(float seconds) {
        constexpr float step = 0.05f;
        // The first sight is noted at the end of its step, so it can be up to 0.05 seconds late;
        // -1 means that the bar was never seen.
        float first = -1, seen = 0;
        assets.busy = true;
        assets.BusyEvent.Invoke();
        for (float at = 0; at < seconds; at += step) {
            engine::RunSeconds(step);
            if (!bar->Canvas->Active()) continue;
            if (first < 0) first = at + step;
            seen += step;
        }
        assets.busy = false;
        assets.IdleEvent.Invoke();
        EXPECT_FALSE(bar->Canvas->Active());
        return {first, seen};
    }
    // Members are built in this order: the service comes first, so that the cast below finds
    // SlowAssets and the bar is made with it in place.
    const DefaultService<IAssetManager, SlowAssets> service;
    SlowAssets& assets = static_cast<SlowAssets&>(ServiceManager::AssetManager());
    Ref<ProgressBar> bar = engine::SceneObject::Make("Bar")->Add<ProgressBar>();
};

TEST_F(ProgressBarTest, OnlyLongLoadsShow) {
    EXPECT_EQ(Load(3).first, -1) << "before it is enabled";
    *ProgressBar::Enabled = true;
    EXPECT_EQ(Load(1.9f).first, -1);
    // The bar waits for 2 seconds of loading, unless there is a download, which shows it almost at
    // once.
    EXPECT_NEAR(Load(3).first, 2, 0.15f);
    assets.downloads = true;
    EXPECT_LT(Load(1).first, 0.2f);
    assets.busy = true;
    assets.BusyEvent.Invoke();
    // The share is cut off, not rounded, so 0.999 is still 99%, and anything above 1 stays at
    // 100%.
    for (auto [progress, text] : {std::pair(0.4f, "40%"), {0.999f, "99%"}, {2.5f, "100%"}}) {
        assets.progress = progress;
        engine::RunSeconds(0.1f);
        EXPECT_EQ(bar->LoadingText->Text(), text + std::string("\nLoading"));
    }
    assets.downloads = false;
    // Ends the load that was begun by hand above, so that ForceOn meets a fresh one.
    Load(0.1f);
    ProgressBar::ForceOn();
    EXPECT_LT(Load(1).first, 0.2f);
    EXPECT_EQ(Load(1).first, -1) << "only once";
}

TEST_F(ProgressBarTest, AFailedLoadAsksOnce) {
    MenuManager->Init();
    assets.ErrorEvent.Invoke();
    engine::RunSeconds(1);
    auto question = MenuManager->GetMenu(GameConst::Menu_WarningPopupNM);
    ASSERT_TRUE(question);
    EXPECT_EQ(MenuManager->GetMenuStack().size(), 1u);
    question->Find<WarningController>()->AcceptButtonPressed();
    // The retry comes 3 seconds after the answer: not yet at 2.9, but by 3.1.
    engine::RunSeconds(2.9f);
    EXPECT_EQ(assets.retries, 0);
    engine::RunSeconds(0.2f);
    EXPECT_EQ(assets.retries, 1);
}

TEST_F(ProgressBarTest, AMessageInPlaceOfTheQuestionHoldsNoLoadsUp) {
    MenuManager->Init();
    assets.fails = true;
    assets.ErrorEvent.Invoke();
    engine::RunSeconds(0.5f);
    auto other = MenuManager->GetMenu(GameConst::Menu_WarningPopupNM)->Find<WarningController>();
    // Takes over the popup of the question, whose callback is lost with it. Nothing is retried
    // while the popup is open; once it is closed, the error that still stands must lead to a retry
    // without an answer.
    other->Show("Out of moves", "", WarningController::ButtonCategories::Okay, {}, {});
    engine::RunSeconds(5);
    EXPECT_EQ(assets.retries, 0) << "it may be the question";
    other->AcceptButtonPressed();
    engine::RunSeconds(6);
    EXPECT_EQ(assets.retries, 1);
}

// Most loads lie behind them.
using LoadingTest = ScreensTest;
TEST_F(LoadingTest, ShowsOverClosedLeaves) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    TransitionManager::Begin(TransitionType::LEAVES, 0.5f, {});
    engine::RunSeconds(1);
    auto pixels = [] { return engine::CaptureFrame()->ReadPixels(); };
    auto leaves = pixels();
    engine::RunSeconds(1);
    // Two equal pictures a second apart show that the closed leaves stand still, so a later
    // difference can only come from the bar.
    EXPECT_TRUE(pixels() == leaves);
    ProgressBar::instance()->Canvas->SetActive(true);
    engine::RunSeconds(1);
    EXPECT_FALSE(pixels() == leaves);
}
}
