/*
 * Checks that a reward cluster picks its layout by how many rewards are left from an offset on,
 * that its views recover from a dismissal, and how a meter fills and writes its text. The rewards
 * carry the amounts 1 to n, so an amount read from a view tells which item it shows. Movements are
 * run by stepping the engine between an action and its check, and the prefabs come from the game's
 * own interface templates.
 */
#include "app/store/redeemable_item.h"
#include "engine/ui/canvas.h"
#include "tests/support/player_test.h"
#include "ui/base_meter.h"
#include "ui/reward_cluster.h"
#include "ui/reward_view.h"

namespace {

class RewardViewsTest : public PlayerTest {
protected:
    static auto Rewards(int count) {
        std::vector<std::shared_ptr<RedeemableItem>> rewards;
        for (int i = 1; i <= count; i++) rewards.push_back(RedeemableItem::Create("Coins", i));
        return rewards;
    }
};

TEST_F(RewardViewsTest, EachNumberOfRewardsHasItsLayout) {
    auto cluster = engine::Instantiate("Interface/RewardCluster")->Find<RewardCluster>();
    struct {
        int rewards, offset, answer;
        std::string layout, shown;
    } cases[] = {{0, 0, 0, "Zero", ""},
                 {1, 0, 1, "Single", "1 "},
                 {5, 0, 5, "Penta", "1 2 3 4 5 "},
                 {9, 4, 5, "Penta", "5 6 7 8 9 "},
                 {9, 2, 6, "Hex", "3 4 5 6 7 8 "},
                 {2, 0, 2, "Double", "1 2 "}};
    // Init answers how many rewards it shows: 9 from offset 4 leave 5, and 9 from offset 2 leave
    // 7, of which the layout takes 6.
    for (auto& [rewards, offset, answer, layout, shown] : cases) {
        SCOPED_TRACE(std::to_string(rewards) + " from " + std::to_string(offset));
        EXPECT_EQ(cluster->Init(Rewards(rewards), offset), answer);
        std::string active, texts;
        // The names of all active children are joined, so two layouts shown at once would read
        // "DoubleHex" and fail.
        for (auto& child : cluster->Object().Children())
            if (child->Active()) active += child->Name();
        for (auto& view : cluster->ActiveRewards()) texts += view->Amount->Text() + " ";
        EXPECT_EQ(active, layout);
        EXPECT_EQ(texts, shown);
    }
    cluster->Init({RedeemableItem::Create("Coins", 1), RedeemableItem::Create("KindOfALaterVersion", 1)}, 0);
    // The second item keeps its place in ActiveRewards although its view is switched off, so the
    // length of that list is not the number of views in sight.
    EXPECT_TRUE(cluster->ActiveRewards()[0]->Object().Active());
    EXPECT_FALSE(cluster->ActiveRewards()[1]->Object().Active()) << "a white square";
    EXPECT_EQ(cluster->Init(Rewards(1), 3), 0);
    EXPECT_FALSE(cluster->ActiveLayout());
}

// The first page swells and shrinks away, also when it is skipped halfway.
TEST_F(RewardViewsTest, TheNextPageIsInItsFullSize) {
    auto cluster = engine::Instantiate("Interface/RewardCluster")->Find<RewardCluster>();
    for (float seen : {0.5f, 2.f}) {
        cluster->Init(Rewards(12), 0);
        for (auto& view : cluster->ActiveRewards()) view->DismissReward(0.2f);
        engine::RunSeconds(seen);
        cluster->Init(Rewards(12), 6);
        // Looked at once and again after two seconds: the first finds a size left over from the
        // dismissal, the second an old movement that still runs and shrinks the new page.
        for (float later : {0.f, 2.f}) {
            engine::RunSeconds(later);
            for (auto& view : cluster->ActiveRewards()) EXPECT_EQ(view->Object().LocalScale().x, 1) << seen;
        }
    }
}

// A goal in the journal shows its rewards at a quarter of their size.
TEST_F(RewardViewsTest, ASmallRewardTellsItsNameInFullSize) {
    auto canvas = SceneObject::Make("Screen")->Add<engine::Canvas>();
    canvas->ReferenceSize = {1280, 720};
    auto cluster = engine::Instantiate("Interface/RewardCluster", &canvas->Object())->Find<RewardCluster>();
    cluster->Object().SetLocalScale(0.25f);
    cluster->Init(Rewards(1), 0);
    engine::RunSeconds(0.1f);
    auto view = cluster->ActiveRewards()[0];
    view->Tapped();
    engine::RunSeconds(1);
    EXPECT_FLOAT_EQ(view->InfoPanel->WorldScale().x, canvas->Object().WorldScale().x);
}

TEST_F(RewardViewsTest, AMeterFillsFromWhatItShows) {
    auto meter = engine::Instantiate("Interface/Meter")->Find<BaseMeter>();
    struct {
        float share;
        int denominator;
        const char* text;
    } cases[] = {{0.333f, BaseMeter::Percent, "33%"}, {0.333f, 3, "1/3"}, {0.5f, 8, "4/8"}};
    // The count is rounded and not cut: 0.333 of 3 is 0.999, which reads 1/3.
    for (auto& [share, denominator, text] : cases) {
        meter->SetFill(share, denominator);
        EXPECT_EQ(meter->FillText->Text(), text);
    }
    meter->AnimateFill(1);
    engine::RunSeconds(0.3f);
    float filled = meter->Fill->FillAmount;
    EXPECT_GT(filled, 0.6f);
    meter->AnimateFill(0.25f, 0.1f);
    engine::RunSeconds(0.1f);
    // The second movement starts from the fill in sight, not from the target 1 of the one it
    // replaces.
    EXPECT_NEAR(meter->Fill->FillAmount, filled, 0.05f);
    engine::RunSeconds(1);
    // The denominator 8 of the last case still holds, and 0.25 of 8 is 2.
    EXPECT_EQ(meter->FillText->Text(), "2/8");
}
}
