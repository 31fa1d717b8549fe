/*
 * Checks the places where animals stand when they talk: that neither scenery nor another animal
 * hides them from the camera, and that they can be reached on foot. ReadAll takes the story
 * scripts as plain text and makes a Scene of each, with the point that the camera looks at and the
 * locators of the animals. The two tests of the view move the camera with LookAt and project
 * points onto the screen, while the third asks the navigation mesh. The world has to be loaded
 * before ReadAll, because Read looks up locators in it.
 */
#include "effects/standing_picture.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/platform/files.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "tests/support/game_test.h"
#include "ui/camera_manager.h"
#include "world/stream_loader.h"
#include "world/task_state_manager.h"
#include <sstream>

namespace {

// The places in the shipped world to which stories send animals before they talk.
class TalkPlacesTest : public GameTest {
protected:
    struct Scene {
        Vector3 middle;
        // After a task the camera is still close.
        bool isTask = false;
        std::vector<std::string> places;
        // Where each animal went last. Nobody, when the story has a view of its own.
        std::map<std::string, std::string> stands;
    };
    // What the camera looks at, and who stands there. Without a talk there are no places.
    static Scene Read(const std::string& script) {
        Scene scene;
        bool talks = false, hasOwnView = false;
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) {
            std::istringstream words(line);
            std::string command, first, second;
            // Words that a line doesn't have stay empty.
            words >> command >> first >> second;
            if (command == "run_animal") {
                // Each stop of an animal goes into places, so that all of them are checked against
                // the scenery, while stands keeps just its last one.
                scene.places.push_back(second);
                scene.stands[first] = second;
            }
            // A later command replaces the middle of an earlier one, so a story with several views
            // is judged by its last.
            if (command == "move_to_loc" || command == "play_task")
                scene.middle = StreamLoader::GetLocator(first, true).pos;
            // Once set it stays set, even if a move_to_loc follows the task.
            scene.isTask |= command == "play_task";
            talks |= command == "start_conversation";
            hasOwnView |= command == "move_camera_in";
        }
        // Decided after the last line, because the talk or the camera's move may come after the
        // animals have run.
        if (!talks) scene.places.clear();
        // A view of the story's own can't be rebuilt by LookAt, so animals aren't compared there.
        // Its places are still checked against the scenery.
        if (!talks || hasOwnView) scene.stands.clear();
        return scene;
    }

    static void LookAt(const Scene& scene) {
        constexpr float close = 0.14f;
        // Tilted by 30 degrees and turned by 180. For a task the camera stands 15 units back along
        // this line of sight, which puts the middle into the centre of the picture.
        auto view = engine::FromAngles({30, 180, 0});
        if (scene.isTask)
            CameraManager->MoveIn(scene.middle + view * Vector3(0, 0, -15), view, 0.1f);
        else
            CameraManager->MoveAbove(scene.middle, close, 0.1f);
        // The camera has to come to rest first, as points projected on its way would lie
        // elsewhere.
        engine::RunSeconds(2);
    }

    // Whether the body of an animal at one place lies over the eyes of another.
    static bool Hides(Vector3 front, Vector3 back) {
        auto camera = CameraManager->GetCamera();
        // Sizes are measured along the camera's own axes, so they lie flat in the picture however
        // the camera is tilted.
        Vector3 up = camera->Object().Rotation() * Vector3(0, 1, 0),
                right = camera->Object().Rotation() * Vector3(1, 0, 0);
        // The z of a screen point is its depth. Who stands further back, or at the same depth,
        // hides nobody.
        if (camera->WorldToScreen(front).z >= camera->WorldToScreen(back).z) return false;
        Vector3 eyes = camera->WorldToScreen(back + up * 1.5f), foot = camera->WorldToScreen(front);
        float halfWidth = std::abs(camera->WorldToScreen(front + right * 1.1f).x - foot.x);
        // How far up the front body the other's eyes are, with 0 at the foot and 1 at the top.
        // With the foot at 100, the top at 330 and the eyes at 215 it is 115 / 230 = 0.5, which is
        // hidden if the eyes also lie within the half width.
        float height = (eyes.y - foot.y) / (camera->WorldToScreen(front + up * 2.3f).y - foot.y);
        return std::abs(eyes.x - foot.x) < halfWidth && height > 0 && height < 1;
    }

    // The thing before an animal that stands there, or an empty text.
    static std::string WhatHides(Vector3 place) {
        // Its face and its paws.
        for (Vector3 part : {Vector3(0, 1.7f, 0), Vector3(-0.5f, 1, 0), Vector3(0.5f, 1, 0)})
            if (auto name = WhatHides(place, part); !name.empty()) return name;
        return {};
    }
    // Tests a single point of the animal. The part is turned with the camera, so its x goes
    // sideways in the picture and not in the world.
    static std::string WhatHides(Vector3 place, Vector3 part) {
        auto camera = CameraManager->GetCamera();
        auto view = camera->Object().Rotation();
        Vector3 up = view * Vector3(0, 1, 0), seen = camera->WorldToScreen(place + view * part);
        // The depth is that of the foot and not of the part, because the pictures are compared by
        // their own position as well.
        float depth = camera->WorldToScreen(place).z;
        for (auto& thing : engine::FindComponents<StandingPicture>()) {
            auto sprite = thing->Object().Find<engine::Renderer>();
            float distance = camera->WorldToScreen(thing->Object().Position()).z;
            // A thing at or behind the camera, or behind the animal, can't cover it.
            if (!sprite || distance <= 0 || distance >= depth) continue;
            // Trees are round.
            auto bounds = sprite->WorldBounds();
            // Half the size would be 0.5; with 0.42 the empty corners around a round crown don't
            // count. A picture 2 wide covers 0.84 to each side of its middle.
            Vector3 half = (view * Vector3(bounds.size.x, 0, 0) + up * bounds.size.y) * 0.42f;
            Vector3 middle = camera->WorldToScreen(bounds.center), corner = camera->WorldToScreen(bounds.center + half);
            bool isBeside = std::abs(seen.x - middle.x) > std::abs(corner.x - middle.x);
            bool isAbove = std::abs(seen.y - middle.y) > std::abs(corner.y - middle.y);
            // The first hit is enough for the message and needn't be the nearest thing.
            if (!isBeside && !isAbove) return thing->Object().Parent()->Name() + "/" + thing->Object().Name();
        }
        return {};
    }

    // All stories, with their names.
    static std::vector<std::pair<std::string, Scene>> ReadAll() {
        std::vector<std::pair<std::string, Scene>> scenes;
        // The order of a directory isn't fixed. That doesn't matter, because the camera is placed
        // anew for each scene whose view is checked.
        for (auto& entry : std::filesystem::directory_iterator(SourceDir("/content/Story")))
            if (entry.path().extension() == ".txt")
                scenes.emplace_back(entry.path().stem(), Read(*engine::Files->Read(entry.path().string())));
        return scenes;
    }
};

TEST_F(TalkPlacesTest, NothingStandsBeforeWhoTalks) {
    ReachWorld();
    GameManager->SetState(GameState::CUTSCENE);
    int checked = 0;
    for (auto& [story, scene] : ReadAll()) {
        LookAt(scene);
        // Comes after the camera's move and before the measuring, since the bounds of a picture
        // depend on how it is turned.
        StandingPicture::TurnAll();
        for (auto& name : scene.places) {
            EXPECT_EQ(WhatHides(StreamLoader::GetLocator(name, true).pos), "") << "before " << name << " in " << story;
            checked++;
        }
    }
    // Without this the test would pass with nothing checked, for example if the scripts used other
    // commands.
    EXPECT_GT(checked, 20);
}

// The front row is asked not to stand before the others.
TEST_F(TalkPlacesTest, NobodyStandsBeforeAnother) {
    ReachWorld();
    GameManager->SetState(GameState::CUTSCENE);
    int checked = 0;
    for (auto& [story, scene] : ReadAll()) {
        if (scene.stands.size() < 2) continue;
        LookAt(scene);
        for (auto& [front, frontPlace] : scene.stands)
            for (auto& [back, backPlace] : scene.stands) {
                // Which of the two is nearer isn't known yet. The loops bring each pair in both
                // orders, and Hides answers false for the wrong one.
                Vector3 near = StreamLoader::GetLocator(frontPlace, true).pos;
                Vector3 far = StreamLoader::GetLocator(backPlace, true).pos;
                EXPECT_FALSE(front != back && Hides(near, far))
                    << front << " at " << frontPlace << " hides " << back << " at " << backPlace << " in " << story;
                // Pairs of an animal with itself are counted too: two animals add 4, of which 2
                // are really compared.
                checked++;
            }
    }
    EXPECT_GT(checked, 50);
}

// Who can't get there would slide the rest of the way, through all that stands between.
TEST_F(TalkPlacesTest, AnimalsReachTheirPlaces) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    // Set between the menu and the world, so that the world is entered with the task already done
    // and not changed afterwards.
    TaskStateManager::SetWorldTaskState("ch1_savethornvale", TaskState::COMPLETE);
    EnterWorld();
    auto onMesh = [](const std::string& name) {
        // Looks for the mesh within 5 units, and the result is used unasked, so a locator must not
        // lie further away than that.
        Vector3 place = StreamLoader::GetLocator(name, true).pos, near = *engine::Navigation->Nearest(place, 5);
        // Height is left out, as a locator may float above the mesh. An offset of 0.5 in both x
        // and z is 0.71 and still passes.
        EXPECT_LT(std::hypot(place.x - near.x, place.z - near.z), 0.75f) << name;
        // The way is sought between points of the mesh and not between the locators, which may lie
        // slightly beside it.
        return Vector2(near.x, near.z);
    };
    auto start = onMesh("WellPath");
    for (auto& [story, scene] : ReadAll())
        for (auto& name : scene.places) {
            std::vector<Vector2> way;
            EXPECT_TRUE(engine::Navigation->Mesh->FindWay(start, onMesh(name), way)) << name << " in " << story;
        }
}
}
