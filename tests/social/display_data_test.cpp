/*
 * Checks how the local player's name and data are sent to the display service and how those of
 * other players come back. Profiles stands between the two: it stores callbacks, so a test decides
 * when a request is answered, in what order, and whether a change is lost. Tests call Connect,
 * alter PlayerState or ask the tracker for players, then answer what was stored and compare.
 * Retries are reached by running the engine for some seconds, and one test registers ids before
 * Connect to cover requests made too early.
 */
#include "app/config/game_config.h"
#include "app/player/player_names.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/state_keys.h"
#include "core/text/localizer.h"
#include "gs/clients/display/async_op_display_manager.h"
#include "gs/data/json.h"
#include "services/social/player_display_data_tracker.h"
#include "social/friends/player_identity_access.h"
#include "tests/social/server_client.h"
#include "tests/support/allocations.h"

namespace {

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;

// Keeps what is asked until the test answers.
struct Profiles : gs::display::DisplayManager {
    struct Change {
        std::optional<std::string> name;
        Dictionary data;
        Success success;
        Failure failure;
    };
    std::optional<std::string> DisplayName() const override { return name; }
    std::string DisplayImage() const override { return "p.png"; }
    // Until a change with data is confirmed the member is null, so callers get an empty dictionary
    // instead.
    Dictionary DisplayData() const override { return data ? data : Dictionary::New(); }
    void RefreshDisplay(engine::OwnerRef, Success, Failure) override {}
    void ChangeDisplay(const std::optional<std::string>& newName, const std::optional<std::string>&,
                       const Dictionary& newData, engine::OwnerRef, Success success, Failure failure) override {
        changeCount++;
        // The failure runs inside the call itself and nothing is stored, so a sender must cope
        // with an answer that arrives before ChangeDisplay returns.
        if (refusesAll) return failure(gs::APIError("no"));
        changes.push_back({newName, newData, std::move(success), std::move(failure)});
    }
    // The failure callback is dropped here; a test shows a failed request by passing null to the
    // stored success callback.
    void GetDisplayInfo(const std::vector<std::string>& ids, engine::OwnerRef, Success success, Failure) override {
        for (auto& id : ids) asked += id + " ";
        fetched.push_back(std::move(success));
    }
    // The change is moved out and erased before its callback runs, since the callback may send
    // another change and so alter the vector. Name and data are taken over first, so that the
    // callback already finds the new values.
    void Confirm(std::size_t at) {
        auto change = std::move(changes[at]);
        changes.erase(changes.begin() + long(at));
        name = change.name;
        data = change.data;
        change.success(Dictionary::New());
    }
    void Lose(std::size_t at) {
        auto change = std::move(changes[at]);
        changes.erase(changes.begin() + long(at));
        change.failure(gs::APIError("lost"));
    }
    std::optional<std::string> name = "old";
    Dictionary data;
    std::vector<Change> changes;
    int changeCount = 0;
    bool refusesAll = false;
    std::string asked;
    std::vector<Success> fetched;
};

class DisplayDataTest : public ServerTest {
protected:
    IPlayerDisplayDataTracker& Players() { return ServiceManager::PlayerDisplayDataTracker(); }
    // The identities must be in place before Init, because Init already asks for the players
    // registered so far and for the local one.
    void Connect() {
        client->identities = &access;
        Players().Init();
    }
    Profiles profiles;
    PlayerIdentityAccess access{profiles};
};

TEST_F(DisplayDataTest, TheServerLearnsNameAndLevelWhateverIsLost) {
    Connect();
    engine::RunFrames(2);
    // The number is how many changes are still to be answered after the lost one: -1 loses none, 0
    // the last answered, 1 the one before it. With two changes and 1, the first answer is the
    // loss; isReversed starts from the newest.
    for (int lost : {-1, 0, 1}) {
        for (bool isReversed : {false, true}) {
            std::string name = "Mia" + std::to_string(lost) + (isReversed ? "r" : "");
            PlayerState::SetMaxLevelCompleted(PlayerState::MaxLevelCompleted() + 1);
            PlayerState::SetPlayerName(name);
            engine::RunFrames(1);
            ASSERT_GE(profiles.changes.size(), 2u);
            // A failure must not be answered by sending again at once: with lost at 0 the queue
            // would return to one entry each time and this loop would not end.
            while (!profiles.changes.empty()) {
                std::size_t at = isReversed ? profiles.changes.size() - 1 : 0;
                if (int(profiles.changes.size()) == lost + 1)
                    profiles.Lose(at);
                else
                    profiles.Confirm(at);
            }
            // A lost change is sent again after about half a minute, so 31 steps of a second are
            // enough. The loop stops early once the flag is cleared.
            for (int i = 0; i < 31 && PlayerState::GetBool("display_player_change"); i++) {
                engine::RunSeconds(1);
                while (!profiles.changes.empty()) profiles.Confirm(0);
            }
            // The last that was sent holds both.
            EXPECT_FALSE(PlayerState::GetBool("display_player_change"));
            // Only the name changes here, yet the newest change must carry the level too, as a
            // later record takes the place of an earlier one.
            PlayerState::SetPlayerName(name + "x");
            auto& last = profiles.changes.back();
            EXPECT_EQ(*last.name, name + "x");
            EXPECT_EQ(Data::Get<int>(last.data, "maxLevel"), PlayerState::MaxLevelCompleted());
            while (!profiles.changes.empty()) profiles.Confirm(0);
        }
    }
    // The queue was emptied above, so the single change found next comes from the icon alone.
    InventoryManager::SetPlayerIcon(3);
    ASSERT_EQ(profiles.changes.size(), 1u) << "others see the new portrait, too";
    EXPECT_EQ(Data::Get<int>(profiles.changes[0].data, "playerIcon"), 3);
}

TEST_F(DisplayDataTest, OthersSeeTheNameOfWhoeverPlays) {
    Connect();
    PlayerState::SetPlayerName("Ann");
    for (std::optional<std::string> name : {std::optional("Anna"), {}}) {
        while (!profiles.changes.empty()) profiles.Confirm(0);
        // From another device, or of another player.
        client->ReceiveState(name ? Data::Obj(GameConst::PLAYER_USERNAME, *name) : Dictionary::New());
        // The received state sends nothing that this test relies on; the new level gives a change
        // to look at. Its name must be Anna and then no name at all, rather than the Ann set
        // earlier.
        PlayerState::SetMaxLevelCompleted(PlayerState::MaxLevelCompleted() + 1);
        ASSERT_FALSE(profiles.changes.empty());
        EXPECT_EQ(profiles.changes.back().name, name);
    }
}

TEST_F(DisplayDataTest, AServerThatRefusesIsNotPestered) {
    Connect();
    profiles.refusesAll = true;
    PlayerState::SetPlayerName("Mia");
    // Attempts made up to here don't count. In 600 seconds, two kinds of change at one try per 30
    // seconds make 40, and the bounds leave two either way.
    profiles.changeCount = 0;
    engine::RunSeconds(600);
    // The data and the name, each half a minute.
    EXPECT_GE(profiles.changeCount, 38);
    EXPECT_LE(profiles.changeCount, 42);
}

TEST_F(DisplayDataTest, FiveHundredPlayersAreOneRequestAndCostNothingAtRest) {
    Connect();
    auto info = Dictionary::New();
    for (int i = 0; i < 500; i++) {
        info.Set(std::to_string(i), Data::Obj("name", "Ada", "data", Data::Obj("maxLevel", i)));
        Players().RegisterId(std::to_string(i));
    }
    // Connect has already made a request of its own, so only the difference counts.
    auto before = profiles.fetched.size();
    Players().Fetch([] {});
    ASSERT_EQ(profiles.fetched.size(), before + 1);
    profiles.fetched.back()(Data::Obj("info", info));
    EXPECT_EQ(Players().PlayerOf("499")->HighestLevel, 499);
    // Work that follows the answer may still allocate, so it gets a second to finish before the
    // count is taken.
    engine::RunSeconds(1);
    auto allocated = allocations::Count();
    engine::RunFrames(60);
    EXPECT_EQ(allocations::Count(), allocated);
}

TEST_F(DisplayDataTest, NamesAreAskedForOnceAndNotLost) {
    int answers = 0;
    auto fetch = [&] { Players().Fetch([&] { answers++; }); };
    Players().RegisterIds({"a", "", "b", "a"});
    fetch();
    EXPECT_EQ(answers, 1) << "the game services have not started";
    Connect();
    EXPECT_EQ(profiles.asked, "a b local ");
    // Null is the failed answer. It must leave the names empty and the ids free to be asked for
    // again.
    profiles.fetched[0](nullptr);
    EXPECT_EQ(Players().GetDisplayName("a"), "");
    Players().RegisterIds({"a", "b"});
    profiles.asked = "";
    fetch();
    EXPECT_EQ(profiles.asked, "a b ") << "after a failure they are asked for again";
    fetch();
    EXPECT_EQ(answers, 1) << "others ask for the same players, whose names aren't here yet";
    // One answer serves both waiting fetches, which takes the count from 1 to 3. The image of the
    // wrong type and the icon of -1 must not spoil the rest of the record.
    profiles.fetched[1](JSON::Parse(R"({"info": {
        "a": {"name": "Ada", "img": {}, "data": {"maxLevel": 7, "creature": "Zebra", "version": 3, "playerIcon": -1}},
        "b": {"data": {"maxLevel": 9}}}})")
                            .AsDictionary());
    EXPECT_EQ(answers, 3);
    EXPECT_EQ(Players().GetDisplayName("a") + Players().GetCreature("a"), "AdaZebra");
    EXPECT_FALSE(Players().PlayerOf("b")) << "who has no name yet";

    // With a single key the choice is certain, whatever id it is made from.
    GameConfig::instance().RandomNameKeys = {"mossy"};
    Players().Fetch({"c12"}, [] {});
    auto newcomer = Data::Obj("name", "ozm12", "img", gs::display::AsyncOpDisplayManager::defaultDisplayImage);
    // Index 2 also shows that the second fetch for a and b made no request of its own.
    profiles.fetched[2](Data::Obj("info", Data::Obj("c12", newcomer)));
    EXPECT_EQ(Players().GetDisplayName("c12"), Localizer::Key("mossy")) << "who hasn't chosen a name";
    auto signedIn = PlayerData::FromObject("ov77", Data::Obj("name", "ozm413213e68c14ee98"));
    EXPECT_EQ(signedIn ? signedIn->SpareName() : "", Localizer::Key("mossy")) << "its name is made of another id";
    EXPECT_FALSE(Players().GetProfilePictureLoader("c12")) << "the icon is the player's picture";

    // A later record of the same player.
    int changes = 0;
    Players().GetPlayerUpdateEvent("a")->Register(engine::Nobody, [&](const PlayerData&) { changes++; });
    // Level 7 is known. A record with 5 is older and raises no event, while 8 raises one and is
    // kept.
    for (auto [level, expected] : {std::pair(5, 0), {8, 1}}) {
        Players().Fetch({"a"}, [] {});
        auto data = Data::Obj("maxLevel", level, "creature", "Zebra", "version", 3);
        profiles.fetched.back()(Data::Obj("info", Data::Obj("a", Data::Obj("name", "Ada", "data", data))));
        EXPECT_EQ(changes, expected);
    }
    EXPECT_EQ(Players().PlayerOf("a")->HighestLevel, 8);
}
}
