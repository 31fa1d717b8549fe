/*
 * Runs timelines written as JSON and checks when their clips act. TimedAct writes to the journal
 * when it is created, begins, ends and is destroyed. Frames empties the journal, runs frames and
 * returns what they wrote, so the order of events counts as well. Where a track moves or switches
 * objects, the tests read positions and active flags instead.
 */
#include "engine/animation/clip_player.h"
#include "engine/animation/timeline_player.h"
#include "tests/engine/animation/figure_test.h"

using namespace engine;

namespace {

// As the game's behaviours do it: acts once when its clip begins, and once when that ends.
class TimedAct : public TimelineBehaviour {
public:
    std::string Says;
    bool Stops = false;
    // These names are the keys that the JSON may give a TimedAct, which is why 'Shouts' is refused
    // in the last test.
    void Describe(Fields& fields) override { ENGINE_FIELDS(Says, Stops); }
    void OnCreated() override { journal->Write(Says + " created"); }
    void OnFrame(float, Ref<SceneObject> bound) override {
        // The exchange sets the flag and hands back its old value, so only the first frame after a
        // creation or an end writes.
        if (!std::exchange(_isOn, true)) journal->Write(Says + " begins" + (bound ? " on " + bound->Name() : ""));
    }
    void OnPaused(double localTime, double frame) override {
        // A pause counts as the end only when this frame reaches the clip's length. With a length
        // of 4, a stop at about 1.1 leaves the flag set, and so going on writes no second
        // beginning.
        if (!_isOn || localTime + frame < ClipLength()) return;
        _isOn = false;
        journal->Write(Says + " ends");
        if (Stops) Player().Stop();
    }
    void OnDestroyed() override { journal->Write(Says + " destroyed"); }

private:
    bool _isOn = false;
};
const Register<TimedAct> timedAct("TimedAct");

class TimelineTest : public FigureTest {
protected:
    Ref<TimelinePlayer> Player(std::string_view timeline, Ref<SceneObject> top = {}) {
        Write("Test.timeline", timeline);
        auto player = (top ? top : Make("stage"))->Add<TimelinePlayer>();
        player->SetTimeline(Resources->Load<Timeline>("Test"));
        return player;
    }
};

TEST_F(TimelineTest, GoesOnAfterAStopWhereTwoClipsMeet) {
    // Ten hours are 36,000 seconds.
    for (int hours : {0, 10})
        for (float rate : {30.f, 60.f}) {
            std::string start = std::to_string(hours * 3600), next = std::to_string(hours * 3600 + 1);
            auto player = Player(R"({"tracks": [{"name": "Talk", "clips": [
                {"start": )" + start +
                                 R"(, "length": 1, "TimedAct": {"Says": "first", "Stops": true}},
                {"start": )" + next +
                                 R"(, "length": 0.1, "TimedAct": {"Says": "second"}}]},
                {"name": "View", "clips": [{"start": )" +
                                 start + R"(, "length": 1, "TimedAct": {"Says": "view"}}]}]})");
            player->PlayOnStart = false;
            player->SetTime(hours * 3600);
            player->Play();
            // At 30 frames a second these are 33 frames, or 1.1 s, which would pass the meeting
            // point at 1 s. The second clip must still wait for the next Play.
            EXPECT_EQ(Frames(int(rate) + 3, 1 / rate),
                      "first created, second created, view created, first begins, view begins, first ends, view ends")
                << "the stop ends what ends in the same moment";
            EXPECT_FALSE(player->Playing());
            EXPECT_EQ(player->Time(), hours * 3600 + 1);
            player->Play();
            EXPECT_EQ(Frames(int(rate), 1 / rate), "second begins, second ends");
            EXPECT_FALSE(player->Playing());
            Destroy(&player->Object());
            // Frames empties the journal first, so these lines must come from the frame after
            // Destroy and not from the call itself.
            EXPECT_EQ(Frames(1), "first destroyed, second destroyed, view destroyed");
            Files->Delete(folder + "/Test.timeline");
        }
}

TEST_F(TimelineTest, ClipsBeginAndEndOnceWhateverTheTimeDoes) {
    auto player = Player(R"({"tracks": [
        {"name": "Cam", "clips": [{"start": 0, "length": 4, "TimedAct": {"Says": "long"}}]},
        {"name": "Blink", "clips": [
            {"start": 1.001, "length": 0.002, "TimedAct": {"Says": "blink"}}, {"start": 1.004, "length": 0.001, "TimedAct": {"Says": "wink"}}]},
        {"name": "Late", "clips": [{"start": 5, "length": 1, "TimedAct": {"Says": "late"}}]}]})");
    player->Object().AddChild("Cam");
    EXPECT_EQ(Frames(1), "long created, blink created, wink created, late created, long begins on Cam");
    // Frames fall on 1 s and on 1.015625 s. Both short clips, 1.001 to 1.003 and 1.004 to 1.005,
    // lie between them.
    EXPECT_EQ(Frames(70), "blink begins, blink ends, wink begins, wink ends") << "though both fall into one frame";

    // A stop inside a clip doesn't end it, nor does its going on begin it.
    player->Stop();
    EXPECT_EQ(Frames(9), "");
    player->Play();
    EXPECT_EQ(Frames(9), "");
    player->Stop();
    player->SetTime(4.5);
    player->Play();
    EXPECT_EQ(Frames(2), "long ends") << "though nobody was there at its end";
    player->SetTime(5.9);
    // From 5.9 to the end at 6 it is 0.1 s, less than 7 frames, so 20 are enough.
    EXPECT_EQ(Frames(20), "late begins, late ends");
    EXPECT_FALSE(player->Playing());
    EXPECT_EQ(player->Time(), 6);
    player->Play();
    EXPECT_EQ(Frames(2), "long begins on Cam") << "after its end it begins anew";
}

TEST_F(TimelineTest, MovesAndSwitchesItsObjectsAndLeavesTheFileAlone) {
    Write("Rise.clip", R"({"length": 4, "moves": {".": {"position.y": [[0, 0, 1, 1], [4, 4, 1, 1]]}}})");
    Write("Turn.clip", R"({"length": 1, "loop": true, "moves": {".": {"position.x": [[0, 7]]}}})");
    auto stage = Make("stage");
    auto sun = stage->AddChild("Sun"), lamp = stage->AddChild("Lamp"), lion = Make("lion");
    sun->SetLocalPosition({0, 10});
    auto own = lion->Add<ClipPlayer>();
    own->Clips = {Resources->Load<Clip>("Turn")};
    own->Play();
    auto player = Player(R"({"tracks": [
        {"name": "Sun", "animation": [{"start": 1, "length": 2, "clip": "Rise", "from": 0.5}]},
        {"name": "Actor", "animation": [{"start": 1, "length": 1, "clip": "Rise"}]},
        {"name": "Light", "object": "Lamp", "activation": [{"start": 1, "length": 1}]}]})",
                         stage);
    // The actor is bound at run time.
    player->Tracks()[1].Object = lion;
    Frames(1);
    EXPECT_FALSE(lamp->Active());
    EXPECT_EQ(lion->LocalPosition(), Vector3(7, 0));
    Frames(96);
    EXPECT_TRUE(lamp->Active());
    // The first frame shows 0, so 96 more reach 1.5 s. The sun's clip has then run 0.5 s from 0.5,
    // which adds 1 to the sun's own height of 10.
    EXPECT_NEAR(sun->LocalPosition().y, 11, 1e-3);
    EXPECT_NEAR(lion->LocalPosition().y, 0.5, 1e-3);
    EXPECT_EQ(lion->LocalPosition().x, 0) << "its own clip stands still";

    // What a player changes stays with it.
    player->Tracks()[0].Clips[0].From = 1.5;
    player->Tracks()[2].Muted = true;
    Frames(32);
    EXPECT_TRUE(lamp->Active()) << "though its time is over";
    // At 2 s the clip has run for 1 s, now from 1.5: 10 + 1.5 + 1 = 12.5.
    EXPECT_NEAR(sun->LocalPosition().y, 12.5, 1e-3);
    EXPECT_EQ(lion->LocalPosition(), Vector3(7, 0)) << "it goes on with its own clip";
    EXPECT_EQ(player->GetTimeline()->Tracks()[0].Clips[0].From, 0.5);
    Frames(99);
    // The clip ends at 3 s after running for 2 s, so the height stays at 10 + 1.5 + 2 = 13.5.
    EXPECT_NEAR(sun->LocalPosition().y, 13.5, 1e-3) << "the last moment stays";
}

TEST_F(TimelineTest, AFileTellsWhatDoesntFit) {
    Player(R"({"tracks": [
        {"name": "A", "clips": [{"start": 0, "length": 1, "Dance": {}}]},
        {"name": "B", "clips": [{"start": -1, "length": 1, "TimedAct": {"Shouts": "x"}}]},
        {"name": "C", "animation": [{"start": 0, "length": 1}], "colour": 1}]})");
    std::string logged = Logged();
    for (auto text :
         {":2: no behaviour of a timeline is called 'Dance'", ":3: expected a number of seconds",
          ":3: TimedAct has no field 'Shouts'", ":4: an animation needs a clip", ":4: a track has no 'colour'"})
        EXPECT_NE(logged.find(text), std::string::npos) << text << "\n" << logged;
}
}
