/*
 * Plays a film made of a template and a timeline, and checks how it fits the view, which time it
 * shows and which events it raises. The fixture writes the film, joins the player to a camera and
 * lets the three events append words to one string, so a test reads their order there.
 */
#include "engine/animation/film_player.h"
#include "engine/audio/audio.h"
#include "engine/render/camera.h"
#include "tests/engine/animation/figure_test.h"

using namespace engine;

namespace {

class FilmPlayerTest : public FigureTest {
protected:
    FilmPlayerTest() {
        Write("Reel.timeline", R"({"tracks": [{"name": "Star", "activation": [{"start": 0.5, "length": 1.5}]}]})");
        Write("Reel.template", R"({"Film": {"Size": [20, 10]}, "TimelinePlayer": {"Timeline": "Reel"},
                                   "children": [{"name": "Star"}]})");
        player = Make("screen")->Add<FilmPlayer>();
        player->Viewer = Make("camera")->Add<Camera>();
        player->Prepared.Register(player, [this] { heard += "prepared "; });
        player->EndReached.Register(player, [this] { heard += "end "; });
        player->Failed.Register(player, [this](const std::string&) { heard += "failed "; });
    }
    void Prepare(std::string film) {
        player->Url = std::move(film);
        player->Prepare();
        RunFrames(5);
    }
    Ref<FilmPlayer> player;
    std::string heard;
};

TEST_F(FilmPlayerTest, AFilmFillsTheViewAndTellsOfItsEnd) {
    player->Viewer->SetAspect(1.5f);
    Prepare("Reel");
    EXPECT_EQ(heard, "prepared ");
    EXPECT_EQ(player->Length(), 2);
    EXPECT_EQ(player->Time(), 0);
    // As high as the view, with more to both sides.
    auto film = FindComponent<Film>();
    EXPECT_EQ(film->Object().LocalScale(), Vector3(1, 1, 1));
    player->Viewer->SetAspect(3);
    player->Play();
    RunSeconds(1);
    // The film is 20 by 10, an aspect of 2. A view with an aspect of 3 needs 3 / 2 = 1.5 times
    // that width, and the height grows along with it.
    EXPECT_EQ(film->Object().LocalScale(), Vector3(1.5f, 1.5f, 1));
    EXPECT_NEAR(player->Time(), 1, 0.05);
    EXPECT_TRUE(player->Playing() && FindObject("Star"));
    RunSeconds(1.1f);
    EXPECT_FALSE(player->Playing());
    EXPECT_EQ(heard, "prepared end ");
}

TEST_F(FilmPlayerTest, WhatIsNoFilmFails) {
    Prepare("Missing");
    Write("Other.template", "{}");
    Prepare("Other");
    // The first name has no template, the second has one without a Film. Both end in the same
    // event.
    EXPECT_EQ(heard, "failed failed ");
    player->Play();
    EXPECT_FALSE(player->Playing());
}
}
