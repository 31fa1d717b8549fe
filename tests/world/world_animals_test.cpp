/*
 * Lets the animals of the world stroll, stay, be tapped, fade and be loaded anew, and checks where
 * they are, which clip they show and how many figures exist. The fixture counts the loads that
 * WorldAnimalsLoadedEvent announces in told. A test usually calls BeginWorld and then Wait, which
 * runs frames until a load is told of and sets the count back. After a reload an animal has to be
 * looked up by name again, since another figure may have taken its place.
 */
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/events/global_event.h"
#include "effects/standing_picture.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include "services/asset_manager.h"
#include "tests/world/world_test.h"
#include "world/animals/animal_low_res.h"
#include "world/stream_loader.h"
#include "world/walking_figure.h"
#include "world/world_animal_animations.h"

namespace {

using engine::Ref, engine::SceneObject, engine::Vector3;

// It is an Owner too, so that it can be registered with the event as the listener.
class WorldAnimalsTest : public WorldTest, public engine::Owner {
protected:
    WorldAnimalsTest() { Listen(); }
    // Called once by the constructor, and again by a test that restarts the game, before
    // BeginWorld loads the animals.
    void Listen() { GlobalEvent->WorldAnimalsLoadedEvent.Register(this, &WorldAnimalsTest::OnLoaded); }
    void OnLoaded() { told++; }
    // Gives the load 10 s at most. The count goes back to 0 on success, so loads that come later
    // can be seen in told. A failed ASSERT leaves only this method, and the calling test goes on.
    void Wait(int count = 1) {
        ASSERT_TRUE(engine::RunUntil([=, this] { return told >= count; }, 10));
        told = 0;
    }
    Ref<WorldAnimalAnimations> Animal(const char* name) { return world->Animals.GetWorldAnimal(name); }
    // Returns the lion standing at (-3, 0, 0). The second that is run lets the figure arrive
    // there, as it may follow later than the object.
    Ref<WorldAnimalAnimations> LionInSight() {
        BeginWorld();
        Wait();
        Animal("Lion")->StayAtLocation({{-3, 0, 0}, {}}, "", false);
        engine::RunSeconds(1);
        return Animal("Lion");
    }
    // Hidden figures count too, otherwise one that was left behind inactive would go unnoticed.
    static std::size_t Figures() {
        return engine::FindComponents<WorldAnimalAnimations>(engine::Hidden::Include).size();
    }
    int told = 0;
};

TEST_F(WorldAnimalsTest, ThePlayersAnimalsStrollOnTheLandWithoutFog) {
    for (auto name : {"Lion", "Zebra", "GirlParakeet"}) PlayerState::UnlockAnimal(name);
    BeginWorld();
    Wait();
    ASSERT_EQ(world->Animals.GetWorldAnimals().size(), 3u);
    // Nobody may begin on top of another. The comparison with itself is left out, since that
    // distance is 0.
    for (auto& one : world->Animals.GetWorldAnimals())
        for (auto& other : world->Animals.GetWorldAnimals())
            EXPECT_TRUE(one == other || Distance(one->Object().Position(), other->Object().Position()) > 1.9f);
    std::vector<float> ways(3);
    std::vector<Vector3> last(3);
    // Ten minutes.
    for (int step = 0; step < 6000; step++) {
        engine::RunFrame(0.1f);
        // The ways are summed up by index, which needs the list to keep its order from frame to
        // frame.
        auto animals = world->Animals.GetWorldAnimals();
        for (std::size_t i = 0; i < 3; i++) {
            Vector3 place = animals[i]->Object().Position();
            // In the first step there is no last place yet, and the distance from the origin would
            // count as a way.
            if (step) ways[i] += Distance(place, last[i]);
            last[i] = place;
            auto tile = world->UI.GetNearestTile(place);
            ASSERT_TRUE(tile && tile->IsRevealed()) << place.x << " " << place.z;
        }
    }
    // Walking more than 100 in 600 s shows that nobody stood still for long, which would pass the
    // check for fog as well.
    for (float way : ways) EXPECT_GT(way, 100);
}

// They walk past each other at the very edge of the land that is clear.
TEST_F(WorldAnimalsTest, NobodyIsPushedIntoTheFog) {
    for (auto name : {"Lion", "Zebra"}) PlayerState::UnlockAnimal(name);
    BeginWorld();
    Wait();
    auto lion = Animal("Lion"), zebra = Animal("Zebra");
    // Feels its way along z at x = 0, in steps of 0.05, to the last place that is clear.
    float edge = 0;
    while (world->Render.IsClear({0, 0, edge + 0.05f})) edge += 0.05f;
    // The zebra stands a little inside, on and a little beyond the edge. The lion goes along the
    // edge from x = -3 to 3 and has to get round her, but by less than 0.1 towards the fog.
    for (float side : {-0.3f, 0.f, 0.3f}) {
        zebra->StayAtLocation({{0, 0, edge + side}, {}}, "", false);
        lion->Object().SetPosition({-3, 0, edge});
        lion->GoToAndStay({{3, 0, edge}, {}}, false);
        float highest = 0;
        // The loop ends half a unit before his goal, when he is well past the zebra.
        while (lion->Object().Position().x < 2.5f) {
            engine::RunFrames(1);
            highest = std::max(highest, lion->Object().Position().z);
        }
        EXPECT_LT(highest, edge + 0.1f) << side;
    }
}

TEST_F(WorldAnimalsTest, WhoIsPutElsewhereInSightFades) {
    auto lion = LionInSight();
    // The object jumps to the new place at once, while the picture below it fades out at the old
    // place and comes back at the new one. So the two are looked at separately.
    auto& figure = lion->Object().FindBelow<StandingPicture>()->Object();
    auto shown = [&] { return figure.FindBelow<engine::Renderer>()->Alpha(); };
    // The full alpha is measured, not taken to be 1.
    float whole = shown();
    lion->StayAtLocation({{3, 0, 0}, {}}, "", false);
    engine::RunSeconds(0.1f);
    EXPECT_EQ(lion->Object().Position().x, 3);
    EXPECT_EQ(figure.Position().x, -3);
    EXPECT_LT(shown(), whole * 0.9f);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(figure.Position().x, 3);
    EXPECT_EQ(shown(), whole);
}

// A story lets somebody come from afar, but the player sees him standing there.
TEST_F(WorldAnimalsTest, WhoIsSeenNearHisPlaceSetsOutFromThere) {
    auto lion = LionInSight();
    auto& figure = lion->Object().FindBelow<StandingPicture>()->Object();
    float whole = figure.FindBelow<engine::Renderer>()->Alpha();
    // The object is put to x = 6, but the figure is still seen at -3. As the goal is another
    // place, 1, he walks from where he is seen: after 0.2 s the figure is still left of -2 and
    // hasn't faded.
    lion->PutTo({{6, 0, 0}, {}});
    lion->GoToAndStay({{1, 0, 0}, {}}, true);
    engine::RunSeconds(0.2f);
    EXPECT_LT(figure.Position().x, -2);
    EXPECT_EQ(figure.FindBelow<engine::Renderer>()->Alpha(), whole);
    // Whoever is put to his place sits there.
    lion->PutTo({{5, 0, 0}, {}});
    // Here the goal is where he has just been put, so there is no way to go and he is idle at
    // once. Only the figure needs a moment to follow.
    lion->GoToAndStay({{5, 0, 0}, {}}, true);
    EXPECT_EQ(lion->State(), WorldAnimalAnimations::AnimalWorldState::IDLE);
    engine::RunSeconds(0.6f);
    EXPECT_EQ(figure.Position().x, 5);
}

// The fog lifts only after they have come.
TEST_F(WorldAnimalsTest, WhoLivesAroundAPlaceBeginsThere) {
    auto home = engine::SceneObject::Make("Spring");
    home->SetPosition({0, 0, 8});
    home->Add<StreamObject>();
    // The zone is saved before the world begins, because the first place is chosen while the
    // animals load. He has to start within its radius of 2, with 0.1 to spare.
    PlayerState::SetAnimalWorldZone("Lion", "Spring", 2);
    BeginWorld();
    Wait();
    EXPECT_LT(Distance(Animal("Lion")->Object().Position(), home->Position()), 2.1f);
}

// Beyond the last tiles the fog never lifts.
TEST_F(WorldAnimalsTest, WhoLivesAtTheEndOfTheWorldStaysInSight) {
    BeginWorld(1);
    Wait();
    auto home = engine::SceneObject::Make("Spring");
    home->SetPosition({0, 0, 11});
    home->Add<StreamObject>();
    auto lion = Animal("Lion");
    lion->Object().SetPosition(home->Position());
    lion->WanderOnZone("Spring", 5, false);
    float way = 0;
    // Runs 300 s and checks each step, as one wrong goal would be enough to take him out of sight.
    for (int step = 0; step < 3000; step++) {
        Vector3 last = lion->Object().Position();
        engine::RunFrame(0.1f);
        Vector3 place = lion->Object().Position();
        way += Distance(place, last);
        ASSERT_LT(Distance(place, world->UI.GetNearestTile(place)->position()), 5) << place.x << " " << place.z;
    }
    // Without this a lion that never moves would pass.
    EXPECT_GT(way, 20);
}

// There is no Wait after BeginWorld, so the first load is overtaken as well.
TEST_F(WorldAnimalsTest, ManyChangesOfClothesLeaveOneLion) {
    BeginWorld();
    auto* lion = AnimalConfig::instance()->GetAnimal("Lion");
    for (int i = 0; i < 10; i++) {
        GlobalEvent->ReloadWorldAnimalEvent.Invoke(lion);
        // A frame is run after the changes 0, 3, 6 and 9 only. So some loads are overtaken at once
        // and others when they have already had a frame.
        if (i % 3 == 0) engine::RunFrames(1);
    }
    Wait();
    // A load that was overtaken but still finished would be told of in this second, since Wait has
    // set the count to 0.
    engine::RunSeconds(1);
    EXPECT_EQ(told, 0) << "only the last load counts";
    EXPECT_EQ(Figures(), 1u);
    EXPECT_EQ(world->Animals.GetAnimals().size(), 1u);
    world->Reset(false);
    // What Reset removes is counted only after a frame, which gives it time to go.
    engine::RunFrames(1);
    EXPECT_EQ(Figures(), 0u);
}

TEST_F(WorldAnimalsTest, NewClothesCallNobodyWhoIsStillToBeEarned) {
    BeginWorld();
    Wait();
    for (bool isEarned : {false, true}) {
        if (isEarned) PlayerState::UnlockAnimal("Zebra");
        GlobalEvent->ReloadWorldAnimalEvent.Invoke(AnimalConfig::Find("Zebra"));
        // The load is announced for a locked animal too. The figures tell the difference: the lion
        // alone, or the lion and the zebra.
        Wait();
        engine::RunSeconds(1);
        EXPECT_EQ(Figures(), isEarned ? 2u : 1u);
    }
}

TEST_F(WorldAnimalsTest, TheyAreFoundWhereTheyStay) {
    PlayerState::UnlockAnimal("Zebra");
    BeginWorld();
    Wait();
    PRTransform place{{4, 0, -3}, engine::FromAngles({0, 90, 0})};
    // Looks the zebra up at each call, because the checks go on across changes of resolution and a
    // restart.
    auto isThere = [&] {
        auto& zebra = Animal("Zebra")->Object();
        return Distance(zebra.Position(), place.pos) < 0.01f && std::abs(zebra.Angles().y - 90) < 0.1f;
    };
    Animal("Zebra")->StayAtLocation(place, "CS_Wave_01", true);
    engine::RunSeconds(20);
    EXPECT_TRUE(isThere()) << "it stays";
    Animal("Zebra")->TapInteract(true);
    engine::RunSeconds(3);
    // The clip of its place must come back after the tap, also when the animation is started anew.
    Animal("Zebra")->Object().Find<AnimalLowRes>()->RestartAnimation();
    engine::RunSeconds(0.5f);
    auto shows = [&] { return Animal("Zebra")->Object().FindBelow<engine::Animator>()->State(); };
    EXPECT_EQ(shows(), "CS_Wave_01") << "it has given a present";
    Animal("Zebra")->StayAtLocation(place, "", false);
    engine::RunSeconds(0.5f);
    // Which clip it shows here follows from the angle of the place: 90 degrees give the look to
    // the left, and the same position without a turn gives the plain idle clip.
    EXPECT_EQ(shows(), "W_Look_Left_01") << "its place is turned to the left";
    Animal("Zebra")->StayAtLocation({place.pos, {}}, "", false);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(shows(), "W_Idle_Default_01");
    Animal("Zebra")->StayAtLocation(place, "CS_Wave_01", true);
    // Each change of resolution loads the animals again and is awaited on its own, or the second
    // would overtake the first.
    for (bool hiRes : {true, false}) {
        world->Animals.ChangeRes(hiRes);
        Wait();
        EXPECT_TRUE(isThere());
    }
    // On the board the animals are switched off, and back in the world they must stand where they
    // stood.
    for (auto state : {GameState::BOARD, GameState::WORLD}) {
        GameManager->SetState(state);
        EXPECT_EQ(Animal("Zebra")->Object().Active(), state == GameState::WORLD);
        engine::RunSeconds(0.5f);
    }
    EXPECT_TRUE(isThere());
    // The new game knows the place only from what was saved.
    Restart();
    Listen();
    BeginWorld();
    Wait();
    EXPECT_TRUE(isThere());
    Animal("Zebra")->GoToAndStay({{8, 0, 8}, {}}, true);
    // The way from (4, 0, -3) to (8, 0, 8) is about 11.7 long and must be done in 6 s, ending
    // exactly on the goal.
    engine::RunSeconds(6);
    EXPECT_EQ(Animal("Zebra")->Object().Position(), Vector3(8, 0, 8));
    // Ends the stay. Having moved more than 0.5 after 10 s shows that it really strolls again.
    Animal("Zebra")->ResumeWander();
    engine::RunSeconds(10);
    EXPECT_FALSE(Animal("Zebra")->IsStaying());
    EXPECT_GT(Distance(Animal("Zebra")->Object().Position(), Vector3(8, 0, 8)), 0.5f);
}

TEST_F(WorldAnimalsTest, OneThatStrollsGoesOnWhereItWas) {
    BeginWorld();
    Wait();
    Vector3 home = Animal("Lion")->Object().Position();
    // It has to be more than 3 away from its start first. Otherwise going back there could pass
    // for staying within 0.5.
    ASSERT_TRUE(engine::RunUntil([&] { return Distance(Animal("Lion")->Object().Position(), home) > 3; }, 60));
    Vector3 place = Animal("Lion")->Object().Position();
    world->Animals.ChangeRes(true);
    Wait();
    EXPECT_LT(Distance(Animal("Lion")->Object().Position(), place), 0.5f);
    // The place is read anew, as it may have walked a little since the change.
    place = Animal("Lion")->Object().Position();
    GameManager->SetState(GameState::BOARD);
    // However long the player is on the board, the animal must not get on with its way meanwhile.
    engine::RunSeconds(30);
    GameManager->SetState(GameState::WORLD);
    engine::RunFrames(1);
    EXPECT_LT(Distance(Animal("Lion")->Object().Position(), place), 0.5f);
}

TEST_F(WorldAnimalsTest, OneThatIsTappedTurnsToThePlayerAndGoesOn) {
    BeginWorld();
    Wait();
    auto lion = Animal("Lion");
    using State = WorldAnimalAnimations::AnimalWorldState;
    // The tap has to come while it walks, otherwise standing still afterwards would prove nothing.
    ASSERT_TRUE(engine::RunUntil([&] { return lion->State() == State::WANDER; }, 20));
    engine::RunSeconds(0.2f);
    lion->TapInteract(false);
    Vector3 place = lion->Object().Position();
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(lion->IsBusy());
    EXPECT_NEAR(lion->Object().Angles().y, 0, 0.1f);
    EXPECT_EQ(lion->Animal()->Anim()->State(), "W_Tap");
    EXPECT_EQ(lion->Object().Position(), place);
    // This makes 1.8 s since the tap, just short of the 2 s, and the next step makes 2.5 s.
    engine::RunSeconds(1.3f);
    EXPECT_TRUE(lion->IsBusy());
    engine::RunSeconds(0.7f);
    EXPECT_FALSE(lion->IsBusy()) << "the player has it for 2 s";
    ASSERT_TRUE(engine::RunUntil([&] { return lion->State() == State::WANDER; }, 6));
}

// It talks in the foreground while it still walks to its place.
TEST_F(WorldAnimalsTest, OneThatFadesIsGoneAlsoWhenItsWalkEndsMeanwhile) {
    BeginWorld();
    Wait();
    auto lion = Animal("Lion");
    lion->FadeTo(0, 0.4f);
    engine::RunSeconds(0.2f);
    // In the middle of the fade a clip is started and the walk stopped. Neither may end the fade
    // or bring the animal back: at 0.6 s all its parts must be gone.
    lion->PlayAnimForState(DialogueAnimType::HAPPY);
    lion->Stop();
    engine::RunSeconds(0.4f);
    auto parts = lion->Object().FindAllBelow<engine::Renderer>();
    for (auto& part : parts) EXPECT_EQ(part->Alpha(), 0);
    // Its figure shows itself again.
    for (auto& part : parts) part->SetAlpha(0.4f);
    // The alpha of 0 has to be set again after the fade is over, because other code may show the
    // parts at any time.
    engine::RunFrames(1);
    for (auto& part : parts) EXPECT_EQ(part->Alpha(), 0);
    lion->FadeTo(1, 0.4f);
    engine::RunSeconds(0.5f);
    for (auto& part : parts) EXPECT_EQ(part->Alpha(), 1);
}

TEST_F(WorldAnimalsTest, WithoutWayTheyStayAndTryAgain) {
    BeginWorld();
    Wait();
    // Takes the mesh away and keeps it, so that no way can be found until it is put back.
    auto mesh = std::exchange(engine::Navigation->Mesh, nullptr);
    auto lion = Animal("Lion");
    lion->Idle();
    Vector3 place = lion->Object().Position();
    engine::RunSeconds(8);
    EXPECT_EQ(lion->Object().Position(), place);
    engine::Navigation->Mesh = mesh;
    // Nobody tells the lion that there are ways again, so he must try by himself within these 8 s.
    engine::RunSeconds(8);
    EXPECT_NE(lion->Object().Position(), place);
}

// The clip that has brought it there trembles a little at its end.
TEST_F(WorldAnimalsTest, WhoRestsInACutsceneLooksStraightAhead) {
    auto figure = SceneObject::Make("Zebra");
    // It is carried by something else and has to tell from its own movement where to look.
    figure->Add<WalkingFigure>()->IsCarried = true;
    // Three steps of 0.1 in 0.1 s are a speed of 1 to the left, and the rest tremble at a
    // thousandth of that. The last three even go the same way, and still must not count as walking
    // left, which would mirror the figure.
    for (float step : {-0.1f, -0.1f, -0.1f, 1e-4f, -1e-4f, 1e-4f, -1e-4f, -1e-4f, -1e-4f}) {
        figure->SetPosition(figure->Position() + Vector3(step, 0, 0));
        engine::RunFrame(0.1f);
    }
    EXPECT_EQ(figure->LocalScale(), Vector3(1, 1, 1));
}

}
