/*
 * Plays clips on a box with a lid, without a controller, and checks the lid's place, picture and
 * fields at chosen frames. The fixture writes the clip files, builds the box and gives its player
 * two clips, which the tests start, fade, stop or replace. Frames are 1/64 of a second, so the
 * curves give exact values.
 */
#include "engine/animation/clip_player.h"
#include "engine/render/renderer.h"
#include "tests/engine/animation/figure_test.h"

using namespace engine;

namespace {

class ClipPlayers : public FigureTest {
protected:
    ClipPlayers() {
        // The height rises evenly from 0 to 1 within the second, so it equals the clip's time and
        // shows how far the player has got.
        Write("Open.clip", R"({"length": 1, "moves": {"Lid": {"position.y": [[0, 0, 1, 1], [1, 1, 1, 1]]}},
            "events": [{"time": 0.5, "operation": "Write", "argument": "half"}]})");
        Write("Shake.clip", R"({"length": 0.5, "loop": true, "moves": {"Lid": {"position.x": [[0, 4]]}}})");
        box = Make("box");
        lid = box->AddChild("Lid");
        box->Add<Probe>();
        player = box->Add<ClipPlayer>();
        player->Clips = {Resources->Load<Clip>("Open"), Resources->Load<Clip>("Shake")};
    }
    Ref<SceneObject> box, lid;
    Ref<ClipPlayer> player;
};

TEST_F(ClipPlayers, PlayTheirClipsByName) {
    // It begins as a button would begin it.
    box->Send("Play");
    EXPECT_EQ(Frames(32), "box start, box half");
    EXPECT_EQ(lid->LocalPosition().y, 0.5f);
    // A speed of 0 holds the picture.
    player->Speed = 0;
    Frames(32);
    EXPECT_TRUE(player->Playing());
    EXPECT_EQ(lid->LocalPosition().y, 0.5f);
    player->Speed = 2;
    // Half a second of clip is left and takes 16 frames at double speed. The event at 0.5 has been
    // raised and doesn't come again.
    EXPECT_EQ(Frames(20), "");
    EXPECT_FALSE(player->Playing());
    EXPECT_EQ(lid->LocalPosition().y, 1);
    player->Rewind();
    EXPECT_EQ(Frames(8), "");
    // Rewinding also plays again after the end: 8 frames at speed 2 are 0.25.
    EXPECT_EQ(lid->LocalPosition().y, 0.25f);

    player->Speed = 1;
    // An unknown name is ignored, and Open plays on. It gets from 0.25 to 0.5 during the 16 frames
    // of the fade.
    player->Play("No such clip");
    player->CrossFade("Shake", 0.5f);
    Frames(16);
    // That is half of 4, and half of what the lid has reached.
    EXPECT_EQ(lid->LocalPosition(), Vector3(2, 0.25f));
    Frames(100);
    EXPECT_TRUE(player->Playing());
    EXPECT_EQ(lid->LocalPosition(), Vector3(4, 0));
    player->Stop();
    Frames(10);
    EXPECT_FALSE(player->Playing());
    EXPECT_EQ(lid->LocalPosition(), Vector3(4, 0));
}

TEST_F(ClipPlayers, ShowPicturesAndFieldsFromATimeOn) {
    Write("Eye.svg", R"(<svg width="10" height="10"/>)");
    Write("Closed.svg", R"(<svg width="10" height="10"/>)");
    Write("Blink.clip", R"({"length": 1, "pictures": {"Lid": [[0.25, "Closed"], [0.5, "Eye"], [0.75, null]]},
        "moves": {"Lid": {"Sprite.Tint.a": [[0, 1, -1, -1], [1, 0, -1, -1]], "Sprite.SortingOrder": [[0, 7]],
            "Sprite.Values.Flash": [[0, 0, 1, 1], [1, 1, 1, 1]], "active": [[0, 1], [0.8, 1], [0.9, 0]]}}})");
    // The folders are set again, so that the new files are found.
    Files->SetFolders(folder + "/", folder + "_kept", folder + "_temporary");
    auto sprite = lid->Add<Sprite>();
    auto own = Resources->Load<Picture>("Eye"), closed = Resources->Load<Picture>("Closed");
    sprite->SetImage(own);
    player->Clips = {Resources->Load<Clip>("Blink")};
    player->Play();
    Frames(8);
    EXPECT_EQ(sprite->Image(), own);
    EXPECT_EQ(sprite->Alpha(), 0.875f);
    EXPECT_EQ(sprite->SortingOrder(), 7);
    EXPECT_EQ(sprite->Value("Flash"), 0.125f);
    // Now the clip is at exactly 0.25, and a picture counts from its own time on.
    Frames(8);
    EXPECT_EQ(sprite->Image(), closed);
    Frames(16);
    EXPECT_EQ(sprite->Image(), own);
    Frames(16);
    EXPECT_EQ(sprite->Image(), nullptr);
    EXPECT_TRUE(lid->Active());
    Frames(16);
    EXPECT_FALSE(lid->Active());
    EXPECT_EQ(Logged(), "");
}

TEST_F(ClipPlayers, WhatAClipBringsUpHasItsPoseInTheSameFrame) {
    Write("Fetch.clip", R"({"length": 1, "moves": {"Lid": {"active": [[0, 0], [0.25, 1]]}}})");
    Files->SetFolders(folder + "/", folder + "_kept", folder + "_temporary");
    // It is called Lid as well, since Shake moves a part of that name below its own player.
    auto knob = lid->AddChild("Lid");
    lid->Add<ClipPlayer>()->Clips = {Resources->Load<Clip>("Shake")};
    lid->SetActive(false);
    player->Clips = {Resources->Load<Clip>("Fetch")};
    player->Play();
    while (!lid->Active()) Frames(1);
    // No frame has run since the lid appeared, so its own player must have begun and moved the
    // knob within that same frame.
    EXPECT_EQ(knob->LocalPosition().x, 4);
}
}
