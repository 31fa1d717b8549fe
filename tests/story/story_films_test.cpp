/*
 * Plays a chapter at the pace of a reader and writes it as one strip of pictures. Begin brings the
 * player to its start: the chapters before it are told without pictures, and their animals are
 * unlocked, washed and sent to their zones. The test then looks four times a second whether a line
 * of dialog, a new bubble or a long silence calls for a picture, and GoOn leads the story on.
 * NewLine joins the two sides, as the game reports a line there and the loop takes its key away.
 */
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/store/player_currency.h"
#include "services/analytics.h"
#include "story/animal_chat_controller.h"
#include "story/story_script_manager.h"
#include "tests/support/screens_test.h"
#include "tests/support/source_dir.h"
#include "tests/support/story_player.h"
#include "world/story_util.h"
#include <filesystem>
#include <sstream>

namespace {

// The last line in the box that nobody has filmed yet.
struct NewLine : IAnalytics {
    // Lines of dialog arrive here as tutorial steps of one source, and steps of other sources are
    // passed over. A key that hasn't been filmed is replaced by the next one.
    void TutorialStep(std::string_view step, std::string_view source) override {
        if (source == GameConst::GAME_TUTORIALSTEP_DIALOG) key = step;
    }
    std::string key;
};
const engine::Register<NewLine> registeredNewLine("NewLine");

// Each chapter as somebody watches it who reads all: a film strip in the folder for temporary files, with a picture of each
// line, and of what happens between them.
class StoryFilmsTest : public StoryPlayer<ScreensTest>, public testing::WithParamInterface<int> {
protected:
    void Begin(int chapter) {
        Launch();
        OpenWrittenChapters();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        for (int told = 1; told < chapter; told++) {
            TellChapter(told);
            SendHome(told);
        }
        StoryUtil::SetPlayerChapter(chapter);
        for (auto& animal : AnimalConfig::instance()->AnimalList) {
            // For chapter 3, animals with UnlockChapter 1 or 2 are unlocked and washed, but not
            // those with 0 or 3.
            if (animal.UnlockChapter <= 0 || animal.UnlockChapter >= chapter) continue;
            PlayerState::UnlockAnimal(animal.Name);
            PlayerState::CleanAnimal(animal.Name, {}, true);
        }
        // Set after the earlier chapters have been told, so that none of their lines is left as a
        // key.
        ServiceManager::SetAnalytics(line);
        EnterWorld();
        // Its opening comes before all tasks. For the first chapter EnterWorld has told it.
        if (chapter == 1) StoryScriptManager::PlayStory("opening", false, Read("Arrival") + Read("FirstWin"));
        ASSERT_TRUE(engine::RunUntil([] { return GameManager->HUDState() == HUDState::NONE; }, 10));
        PlayerState::AddLeaves(GameConfig::MaxPlayableLevel());
    }

    // Whoever lives somewhere since then strolls there, and not through all that follows.
    static void SendHome(int chapter) {
        auto graph = engine::Resources->Load<StoryGraph>("Story/Chapter" + std::to_string(chapter));
        for (auto* story : graph->GetAllNodes<StoryNode>()) {
            // The commands are read as text and not played. Other commands have fewer or different
            // words, which does no harm, because the words are used for walk_animal_around alone.
            std::istringstream script(story->GetCommands());
            for (std::string command; std::getline(script, command);) {
                std::istringstream words(command);
                std::string name, animal, place;
                float radius = 0;
                words >> name >> animal >> place >> radius;
                if (name == "walk_animal_around") PlayerState::SetAnimalWorldZone(animal, place, radius);
            }
        }
    }

    // Without the level that follows it.
    static std::string Read(const std::string& story) {
        auto script = *engine::Files->Read(SourceDir("/content/Story/" + story + ".txt"));
        // Without "skip false" in the text, find gives npos and the whole script is kept.
        return script.substr(0, script.find("skip false"));
    }

    std::shared_ptr<NewLine> line = std::make_shared<NewLine>();
};

TEST_P(StoryFilmsTest, CanBeWatched) {
    constexpr float toRead = 2.5f, toPopUp = 0.5f, silence = 2, step = 0.25f;
    const int chapter = GetParam();
    Begin(chapter);
    // A failed ASSERT in Begin leaves just Begin, so the test has to ask for itself.
    if (HasFatalFailure()) return;
    // The screen gets the size of the film's rectangle, so a shot takes in the whole picture.
    engine::Screen->SetSize(640, 360);
    ::Film film({0, 0, 640, 360});
    engine::Ref<AnimalChatController> filmed;
    float quiet = 0;
    // The 300 pictures bound a chapter that never ends, since during a story silence alone adds
    // one about every two seconds.
    while (StoryUtil::GetPlayerChapter() == chapter && film.Shots() < 300 && !HasFailure()) {
        // A hidden HUD alone isn't enough, because the journal may be open instead.
        bool isStory = GameManager->HUDState() == HUDState::NONE && !engine::FindComponent<AdventureMenuController>();
        auto bubble = engine::FindComponent<AnimalChatController>();
        quiet += step;
        if (!line->key.empty()) {
            engine::RunSeconds(toRead);
            // Emptying the key lets the same line count as new when it comes again.
            film.ShootAs(std::exchange(line->key, ""));
            quiet = 0;
        } else if (isStory && ((bubble && bubble != filmed) || quiet >= silence)) {
            // A bubble that has changed gets half a second to pop up, while a silence with the
            // same bubble is filmed at once.
            if (bubble != filmed) engine::RunSeconds(toPopUp);
            film.ShootAs("");
            filmed = bubble;
            quiet = 0;
        }
        GoOn();
        engine::RunSeconds(step);
    }
    // The loop also ends at 300 pictures or after a failure, so this tells whether the chapter was
    // really finished.
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), chapter + 1);
    // Written even if the check above fails, since EXPECT goes on; the strip then shows how far
    // the story came.
    film.Write(testing::TempDir() + "story_" + std::to_string(chapter) + ".png", 3);
}

// Also of a chapter that players can't reach yet.
int FirstChapterWithoutGraph() {
    // With graphs for chapters 1 to 3 this gives 4, and Range(1, 4) leaves out its end, so
    // chapters 1, 2 and 3 are filmed.
    int chapter = 1;
    while (std::filesystem::exists(SourceDir("/content/Story/Chapter" + std::to_string(chapter) + ".graph"))) chapter++;
    return chapter;
}
INSTANTIATE_TEST_SUITE_P(Chapters, StoryFilmsTest, testing::Range(1, FirstChapterWithoutGraph()));

}
