/*
 * Checks how a leaderboard is sorted, ranked and animated when the player's score improves.
 * Entries are made by hand, SortAndRank puts them in order, and Fill turns each into a row and
 * hands the rows to the list. NewScore and NewRank are set after sorting, since they tell where
 * the player's row is to go, while Score and Rank tell where it starts. The engine runs for chosen
 * times, so the tests can look at the list before, during and after the movement.
 */
#include "app/config/animals/player_icon_config.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "services/service_factory.h"
#include "services/social/social_service.h"
#include "social/friends/name_field_detection.h"
#include "social/friends/vertical_leaderboard.h"
#include "tests/engine/platform/folders.h"

namespace {

// Sorting and the list learn from this profile which entry is the player's: the one with the id
// "me".
struct Me : ISocialService {
    const SocialFriend* MyProfile() const override { return &me; }
    SocialFriend me{"me", "Me"};
};

class LeaderboardTest : public FolderTest {
protected:
    static BasicLeaderboardModel Entry(const char* id, std::int64_t score) {
        BasicLeaderboardModel entry;
        entry.Player.MySocialFriend = SocialFriend(id, id);
        entry.Score = score;
        return entry;
    }
    // A list whose view has room for three rows of 50.
    Ref<VerticalLeaderboard> Make(std::vector<BasicLeaderboardModel> entries) {
        auto list = engine::Instantiate(Template::Read(R"({
            "Canvas": {"Mode": "Camera"}, "children": [{"name": "View", "UIRect": {"Size": [300, 150]},
                "ScrollView": {"Content": "Content"}, "VerticalLeaderboard": {},
                "children": [{"name": "Content", "UIRect": {"Anchor": "Top", "Size": [300, 150], "Pivot": [0.5, 1]},
                    "GridLayout": {"CellSize": [300, 50], "Columns": 1}}]}]})",
                                                       "List.template"))
                        ->FindBelow<VerticalLeaderboard>();
        Fill(*list, entries);
        return list;
    }
    // Adds new rows below the content and passes them to Init in the order of the entries, so
    // Items[4] is the row of entries[4].
    static void Fill(VerticalLeaderboard& list, const std::vector<BasicLeaderboardModel>& entries) {
        auto row = Template::Read(R"({"UIRect": {"Size": [300, 50]},
            "BasicLeaderboardItem": {"ScoreText": "Score", "RankText": "Rank"},
            "children": [{"name": "Score", "Label": {}}, {"name": "Rank", "Label": {}}]})",
                                  "Row.template");
        BasicLeaderboard::Rows rows;
        auto content = list.Object().FindBelow<engine::ScrollView>()->Content;
        for (auto& entry : entries) {
            rows.push_back(engine::Instantiate(row, &content->Object())->Find<BasicLeaderboardItem>());
            rows.back()->Init(entry);
        }
        // Set before Init, and true as soon as one entry has a new score.
        list.SetAnimateNewRank(std::ranges::any_of(entries, &BasicLeaderboardModel::IsNewScore));
        list.Init(rows);
    }
    // Follows Items and not the places on the screen, so a row that has risen keeps its position
    // in the text.
    static std::string Text(const VerticalLeaderboard& list) {
        std::string all;
        for (auto& row : list.Items) all += row->RankText->Text() + ":" + row->ScoreText->Text() + " ";
        return all;
    }
    const DefaultService<ISocialService, Me> me;
};

TEST_F(LeaderboardTest, ThePlayerComesFirstAmongEquals) {
    std::vector entries{Entry("a", 10), Entry("b", 50), Entry("c", 40), Entry("me", 50)};
    BasicLeaderboard::SortAndRank(entries);
    std::string all;
    for (auto& entry : entries) all += entry.Player.MySocialFriend->Id + std::to_string(entry.Rank) + " ";
    // Equal scores share a rank and the next one follows without a gap: 50 and 50 are first, 40 is
    // second, 10 third.
    EXPECT_EQ(all, "me1 b1 c2 a3 ");
}

TEST_F(LeaderboardTest, ARowRisesPastThoseWhomThePlayerHasBeaten) {
    std::vector entries{Entry("a", 90), Entry("b", 70), Entry("c", 60), Entry("d", 50), Entry("me", 40), Entry("e", 0)};
    BasicLeaderboard::SortAndRank(entries);
    auto list = Make(entries);
    engine::RunSeconds(1);
    // The answer with the new score has taken its time.
    entries[4].NewScore = 70;
    entries[4].NewRank = 2;
    Fill(*list, entries);
    engine::RunFrames(1);
    auto own = list->Items[4];
    float before = own->Object().LocalPosition().y;
    engine::RunSeconds(0.5f);
    // Half a second in, the row is still on its way and the list can't be scrolled.
    EXPECT_FALSE(list->ScrollRect->Enabled());
    engine::RunSeconds(1.7f);
    // From the fifth place to the second, past the equal 70 too: three rows of 50.
    EXPECT_NEAR(own->Object().LocalPosition().y - before, 150, 0.1);
    // Equal scores share a rank, and none is left out.
    EXPECT_EQ(Text(*list), "1:90 2:70 3:60 4:50 2:70 -:0 ");
    EXPECT_TRUE(list->ScrollRect->Enabled());
    EXPECT_FALSE(own->Object().Find<engine::Canvas>());

    Fill(*list, entries);
    engine::RunFrames(1);
    EXPECT_EQ(list->Items[4]->Object().LocalPosition().y, before) << "each has a place of its own again";
}

TEST_F(LeaderboardTest, WhoSharedARankWithThePlayerIsRankedAnew) {
    std::vector entries{Entry("a", 90), Entry("me", 50), Entry("b", 50), Entry("c", 40)};
    BasicLeaderboard::SortAndRank(entries);
    entries[1].NewScore = 100;
    entries[1].NewRank = 1;
    auto list = Make(entries);
    engine::RunSeconds(3);
    // b shared rank 2 with the player and drops to 3, which pushes c from 3 to 4.
    EXPECT_EQ(Text(*list), "2:90 1:100 3:50 4:40 ");
}

TEST_F(LeaderboardTest, AShortListStaysWhereItIs) {
    std::vector entries{Entry("me", 5)};
    BasicLeaderboard::SortAndRank(entries);
    entries[0].NewScore = 9;
    entries[0].NewRank = 1;
    auto list = Make(entries);
    engine::RunFrames(1);
    float before = list->Items[0]->Object().LocalPosition().y;
    engine::RunSeconds(2);
    EXPECT_EQ(Text(*list), "1:9 ");
    EXPECT_EQ(list->Items[0]->Object().LocalPosition().y, before);
    // One row fits a view of three, so there is nowhere to rise or scroll to.
    EXPECT_EQ(list->ScrollRect->Position().y, 1);
}

// Ranks and friends go by places, the server by ids.
TEST_F(LeaderboardTest, TheIdsOfIconsAreTheirPlaces) {
    int place = 0;
    for (auto& icon : PlayerIconConfig::instance()->IconList) EXPECT_EQ(icon.ID, place++);
    EXPECT_GT(place, 0);
}
}
