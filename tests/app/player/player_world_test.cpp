/*
 * Checks what the player's saved state keeps about the world: which animals are unlocked, clean
 * and chosen, where they stood, which objects were placed and how far the work on an object has
 * come. Values go in through the functions of PlayerState and are read back through their
 * counterparts, at once or after a Restart. Broken data is put in with SetValue, which writes to a
 * path directly. A value that is missing reads back as a default, such as a zero position or an
 * empty name.
 */
#include "app/player/player_animals.h"
#include "app/player/player_world.h"
#include "core/engine.h"
#include "core/events/global_event.h"
#include "gs/data/data.h"
#include "tests/support/player_test.h"

namespace {

using Lines = std::vector<std::string>;

// Writes down the animal events with their ids in the order they come, so that a case can compare
// the whole course at once and also see which calls stay silent.
class PlayerWorldTest : public PlayerTest {
protected:
    PlayerWorldTest() {
        GlobalEvent->AnimalUnlocked.Register(&listener, [this](auto& id) { heard.push_back("unlocked " + id); });
        GlobalEvent->AnimalFavorited.Register(&listener, [this](auto& id) { heard.push_back("favourite " + id); });
        GlobalEvent->AnimalDirtyEvent.Register(&listener, [this](auto& id) { heard.push_back("dirty " + id); });
        GlobalEvent->AnimalCleanedEvent.Register(&listener,
                                                 [this](auto& id, bool, float) { heard.push_back("clean " + id); });
    }
    engine::Owner listener;
    Lines heard;
};

TEST_F(PlayerWorldTest, AnimalsAreUnlockedCleanedAndChosen) {
    using namespace PlayerState;
    // Unicorn is an id that the state doesn't take: neither unlocking nor cleaning it raises the
    // count, and neither leaves a line in heard.
    UnlockAnimal("Unicorn");
    CleanAnimal("Unicorn", {}, true);
    EXPECT_EQ(GetUnlockedAnimalCount(), 0);
    UnlockAnimal("Zebra");
    EXPECT_TRUE(IsAnimalUnlocked("Zebra") && !IsAnimalUnlocked("") && !IsAnimalUnlocked("Lion"));
    CleanAnimal("Zebra", {}, true);
    EXPECT_TRUE(GetAnimalClean("Zebra"));
    CleanAnimal("Zebra", {}, false);
    LockAnimal("Zebra");
    EXPECT_FALSE(IsAnimalUnlocked("Zebra") || GetAnimalClean("Zebra"));
    // The cleaned ones are an entry, too.
    EXPECT_EQ(GetUnlockedAnimalCount(), 2);
    // Choosing Lion leaves no event and choosing Zebra does, though Zebra was locked again above.
    // The current animal is a value apart from the favourite and stays Lion.
    SetFavoriteAnimal("Lion");
    SetFavoriteAnimal("Zebra");
    EXPECT_EQ(GetFavoriteAnimal() + " " + GetFavoriteAnimalLocalized() + " " + GetCurrentAnimal(), "Zebra Zebra Lion");
    EXPECT_EQ(heard, (Lines{"unlocked Zebra", "clean Zebra", "dirty Zebra", "favourite Zebra"}));
}

TEST_F(PlayerWorldTest, AnimalsStayWhereTheyWere) {
    using namespace PlayerState;
    auto hut = SceneObject::Make("Hut");
    hut->SetPosition({1, 2, 3});
    hut->SetAngles({0, 90, 0});
    SaveAnimalWorldPos("Zebra", hut);
    SaveAnimalParent("Zebra", hut);
    SetAnimalWorldZone("Zebra", "meadow", 3);
    SetAnimalWorldIdleAnim("Zebra", "Sleep");
    Restart();
    EXPECT_EQ(GetAnimalWorldPos("Zebra").pos, engine::Vector3(1, 2, 3));
    EXPECT_NEAR(engine::ToAngles(GetAnimalWorldPos("Zebra").rot).y, 90, 0.01f);
    EXPECT_EQ(GetAnimalWorldZone("Zebra") + GetAnimalWorldAnimIdle("Zebra"), "meadowSleep");
    EXPECT_EQ(GetAnimalWorldZoneRadius("Zebra"), 3);
    // The saved parent outlives the restart, but its object doesn't. The lookup gives nothing
    // until a Hut exists again, and then it finds the new one.
    EXPECT_FALSE(GetAnimalParent("Zebra"));
    hut = SceneObject::Make("Hut");
    EXPECT_EQ(GetAnimalParent("Zebra"), hut);

    // Empty values are how zone, animation and parent are cleared. The position has a call of its
    // own for that.
    SetAnimalWorldZone("Zebra", "", 3);
    SetAnimalWorldIdleAnim("Zebra", "");
    SaveAnimalParent("Zebra", {});
    RemoveSavedAnimalWorldPos("Zebra");
    EXPECT_EQ(GetAnimalWorldPos("Zebra").pos, engine::Vector3());
    EXPECT_EQ(GetAnimalWorldZone("Zebra") + GetAnimalWorldAnimIdle("Zebra"), "");
    EXPECT_FALSE(GetAnimalParent("Zebra"));
}

TEST_F(PlayerWorldTest, BrokenObjectsOfTheWorldAreRemoved) {
    using namespace PlayerState;
    PersistedObjectModel bench{.id = "a.bench", .prefabName = "pfBench.prefab", .position = {1, 2, 3}, .anim = "Sway"};
    SaveWorldObject(bench);
    // This entry has an id and nothing else, and the next is a text where an object belongs. The
    // first read logs both and drops them, so the second read logs nothing.
    SaveWorldObject({.id = "nothing"});
    SetValue("main.worldObj.text", "a text");
    LogLines log;
    EXPECT_EQ(GetWorldObjects(), std::vector{bench});
    EXPECT_EQ(log.Take().size(), 2u);
    EXPECT_EQ(GetWorldObjects(), std::vector{bench});
    EXPECT_EQ(log.Take(), Lines());
    // The dot in the id mustn't split it into two steps, as dots do in the paths given to
    // SetValue.
    EXPECT_EQ(GetWorldObject("a.bench"), bench);
    RemoveWorldObject(bench);
    EXPECT_FALSE(GetWorldObject("a.bench"));
    // A field of no use costs only itself, also that of an animal's place.
    SetValue("main.worldObj.bench", gs::data::Data::Obj("prefabName", "pfBench.prefab", "px", "here", "py", 2));
    // The text in px counts as 0 and so does the missing pz, while py keeps its 2.
    EXPECT_EQ(GetWorldObjects().at(0).position, engine::Vector3(0, 2, 0));
    SetValue("animal_world_pos.loc.Zebra", gs::data::Data::Obj("px", "here", "py", 2));
    EXPECT_EQ(GetAnimalWorldPos("Zebra").pos, engine::Vector3(0, 2, 0));
    // A number in place of the whole collection gives an empty list, and the number is left where
    // it is.
    SetValue("main.worldObj", 5);
    EXPECT_TRUE(GetWorldObjects().empty() && HasValue("main.worldObj"));
}

TEST_F(PlayerWorldTest, ProgressWithAnObjectIsForgottenAsAWhole) {
    using namespace PlayerState;
    EXPECT_EQ(GetWorldSaturation(), 1);
    SetWorldSaturation(0.25f);
    EXPECT_EQ(GetWorldSaturation(), 0.25f);
    auto progress = [] {
        return std::tuple(GetWorldObjectProgress("fence"), GetWorldObjectRevealed("fence"),
                          GetWorldObjectStreak("fence"), GetWorldObjectComplete("fence"), HasWorldObjectChoice("fence"),
                          GetWorldObjectChoice("fence"), GetWorldObjectTaskComplete("fence", "paint"));
    };
    // Taken before anything is set, so the comparison at the end holds whatever the defaults are.
    auto none = progress();
    SetWorldObjectProgress("fence", 2);
    SetWorldObjectRevealed("fence", true);
    SetWorldObjectStreak("fence", 3);
    SetWorldObjectComplete("fence", true);
    SetWorldObjectChoice("fence", 1);
    CompleteWorldObjectTask("fence", "paint");
    EXPECT_EQ(progress(), std::tuple(2, true, 3, true, true, 1, true));
    RemoveWorldObjectProgress("fence");
    EXPECT_EQ(progress(), none);
}
}
