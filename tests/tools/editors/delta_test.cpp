/*
 * Checks the way from two versions of a game's files to a delta, and from the delta back to a game
 * that plays it. Plain tests feed text to the git parsers and to LevelDelta::Make, while the
 * fixtures build what the wider tests need: a real repository, a backend behind a server, or the
 * level editor with its panel. Panel tests drive its buttons, popups and handlers, then read the
 * state that is left. Screenshot runs leave the editor scene and come back to it, so those tests
 * keep running frames until the editor is there again.
 */
#include "app/config/local_config.h"
#include "backend/backend.h"
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/areas/starting_colors.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/events/global_event.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"
#include "engine/platform/window.h"
#include "engine/render/text/label.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/client/qubo_client.h"
#include "services/environment.h"
#include "services/service_manager.h"
#include "tests/support/game_test.h"
#include "tests/tools/editors/editor_test.h"
#include "tools/editors/delta/delta_panel.h"
#include "tools/editors/delta/screenshot_director.h"
#include "tools/editors/level/file_browser.h"
#include "tools/editors/playtest/test_board.h"

using namespace gs::data;
using ozm::git::GitWrapper;

namespace {

// ---------------------------------------------------------------------- Git

TEST(GitOutput, IsReadIntoTagsAndCommits) {
    // The blank line gives no entry but "no tag" still counts, hence three. Name is what follows
    // the last slash, so "refs/tags/release/1.0" becomes "1.0" and only the qualified name keeps
    // the whole path.
    auto tags = GitWrapper::ParseTags("a1 refs/tags/release-2\n\nb2 refs/tags/release/1.0\nno tag\n");
    ASSERT_EQ(tags.size(), 3u);
    EXPECT_EQ(tags[0].Name, "release-2");
    EXPECT_EQ(tags[1].Name, "1.0");
    EXPECT_EQ(tags[1].FullyQualifiedName, "refs/tags/release/1.0");
    EXPECT_EQ(tags[1].Sha, "b2");
    EXPECT_TRUE(GitWrapper::ParseTags("").empty());

    // Headers end at the first blank line, so the indented "Date:" inside the message must not
    // replace the real one. The message loses its indentation, keeps the blank line in its middle
    // as "\n\n", and drops the one at its end.
    auto commits =
        GitWrapper::ParseCommits("commit f00 (HEAD)\nAuthor: Ada <ada@example.org>\nDate:   Thu Dec 24 09:17:00 2026\n"
                                 "\n    Levels: two more\n    \n    Date: none of this is a header\n\nM\ta b.json\n"
                                 "R100\told\tnew\nA\tc.json\n\ncommit ba5\nAuthor: Bo\n\n    First\n");
    ASSERT_EQ(commits.size(), 2u);
    EXPECT_EQ(commits[0].Sha, "f00");
    EXPECT_EQ(commits[0].Headers["Date"], "Thu Dec 24 09:17:00 2026");
    EXPECT_EQ(commits[0].Message, "Levels: two more\n\nDate: none of this is a header");
    // Three status lines lead to two entries. The status is split off at the tab and not at a
    // space, so "a b.json" stays one name.
    ASSERT_EQ(commits[0].Files.size(), 2u);
    EXPECT_EQ(commits[0].Files[0].Status + commits[0].Files[0].File, "Ma b.json");
    EXPECT_EQ(commits[1].Message, "First");
}

// Runs git in a folder, without the settings of whoever runs the tests.
void Git(const std::string& folder, const std::vector<std::string>& arguments) {
    // Set for the whole process and left that way, so programs started later that inherit the
    // environment don't see the global settings either.
    setenv("GIT_CONFIG_GLOBAL", "/dev/null", 1);
    // With the global settings hidden, a commit would find no identity, so it is given with each
    // call. Every argument is an item of its own, so a folder with quotes or spaces needs no
    // escaping here.
    std::vector<std::string> command{"git", "-C", folder, "-c", "user.name=Ada", "-c", "user.email=ada@example.org"};
    command.insert(command.end(), arguments.begin(), arguments.end());
    auto result = engine::RunProgram(command);
    // ASSERT_EQ returns from this helper only. The calling test is marked as failed but goes on
    // with its next line.
    ASSERT_EQ(result.Status, 0) << result.Errors;
}

// A game in a folder of a repository, whose name needs care in a shell.
class RepositoryTest : public EditorTest {
protected:
    // The members have their initial values before this body runs, so project can already be used.
    // The content folder has to exist before Layers.json is copied into it.
    RepositoryTest() {
        std::filesystem::create_directories(project + "/content/JsonCompressed");
        std::filesystem::copy(SourceDir("/content/Layers.json"), project + "/content");
        engine::Files->SetFolders(project + "/content", folder + "/kept", folder + "/tempo rary");
    }
    void WriteLevel(const std::string& name, const std::string& text) const {
        engine::Files->Write(project + "/content/JsonCompressed/" + name + ".json", text);
    }
    // The order counts: project is built from repository, so it must be declared after it. The
    // game lies one folder below the root of the repository, which makes paths in the repository
    // differ from paths in the game.
    std::string repository = folder + "/it's \"ours\"; exit", project = repository + "/the game";
};

TEST_F(RepositoryTest, AReleaseIsClonedAndCheckedOut) {
    EXPECT_TRUE(GitWrapper::IsGitInstalled());
    // These checks need the state before "git init": the project folder exists without a
    // repository, "nowhere" doesn't exist at all, and there is nothing to clone yet.
    EXPECT_FALSE(GitWrapper::IsGitDirectory(project));
    EXPECT_FALSE(GitWrapper::IsGitDirectory(folder + "/nowhere"));
    EXPECT_FALSE(GitWrapper::Clone(folder + "/clone"));
    WriteLevel("mt_1", "{\"Moves\": 20}");
    Git(repository, {"init"});
    EXPECT_TRUE(GitWrapper::IsGitDirectory(project));
    EXPECT_EQ(GitWrapper::PathInRepository(project + "/content"), "the game/content");
    EXPECT_TRUE(GitWrapper::GetTags().empty());
    Git(project, {"add", "."});
    Git(project, {"commit", "-m", "First"});
    // An annotated tag is an object with a hash of its own, apart from the commit it points to.
    // The checkout further down takes the hash that GetTags reports, so that hash has to lead to
    // the commit.
    Git(project, {"tag", "-a", "release/1.0", "-m", "Release"});
    WriteLevel("mt_1", "{\"Moves\": 15}");
    // "-a" stages only files that git already tracks, which mt_1.json is since the first commit.
    // The tag stays on the level with 20 moves while the branch moves on to 15.
    Git(project, {"commit", "-am", "Second"});

    auto tags = GitWrapper::GetTags();
    ASSERT_EQ(tags.size(), 1u);
    EXPECT_EQ(tags[0].Name, "1.0");
    // Asking for five when there are two gives both, the newest first.
    auto commits = GitWrapper::GetRecentCommits(5);
    ASSERT_EQ(commits.size(), 2u);
    EXPECT_EQ(commits[0].Message, "Second");

    auto clone = folder + "/a 'clone'";
    ASSERT_TRUE(GitWrapper::Clone(clone));
    // Each one fails in its own way: an unknown name, an option that must not be taken as one, and
    // a folder in the repository, which a bare "git checkout" would take as a path to restore.
    for (auto wrong : {"no such revision", "--force", "the game"})
        EXPECT_FALSE(GitWrapper::Checkout(wrong, clone)) << wrong;
    EXPECT_FALSE(GitWrapper::Checkout(tags[0].Sha, folder + "/nowhere"));
    ASSERT_TRUE(GitWrapper::Checkout(tags[0].Sha, clone));
    EXPECT_EQ(engine::Files->Read(clone + "/the game/content/JsonCompressed/mt_1.json"), "{\"Moves\": 20}");
    // Empty output means that the project's own working tree is untouched: the clone went back to
    // 20 moves, the project still has its committed 15.
    EXPECT_EQ(engine::RunProgram({"git", "-C", project, "status", "--porcelain"}).Output, "");

    // A machine without git.
    std::string path = getenv("PATH");
    // PATH belongs to the whole process. It was copied into a string first, as the pointer from
    // getenv may not outlive setenv, and it is put back below so that later tests find git again.
    // The checks between are EXPECT, which don't return early and skip that.
    setenv("PATH", "/nowhere", 1);
    EXPECT_FALSE(GitWrapper::IsGitInstalled());
    EXPECT_FALSE(GitWrapper::Clone(folder + "/other clone"));
    setenv("PATH", path.c_str(), 1);
}

// ---------------------------------------------------------------------- The changes

LevelDelta Compare(const std::string& name, const std::string& before, const std::string& after) {
    // "other" is only in the second list, and stands before the level there. So files have to be
    // matched by name and not by position, and one without a counterpart must add nothing.
    return LevelDelta::Make({{"", name, before}}, {{"", "other", "{}"}, {"", name, after}});
}

// Each row compares one file and expects the exact text of the delta. Levels go below
// "deltaConfigs", GameConfig goes to the root, and other configurations get a prefix such as "Cam"
// or "Events.Collection". Nested keys are joined with dots, so C in B becomes "B.C". Comments in
// the JSON don't count as changes, and a text that can't be parsed gives "[]".
TEST(LevelDeltaTest, EachFileHasItsPlaceInTheConfiguration) {
    struct {
        std::string name, before, after, delta;
    } cases[] = {
        {"mt_2", "{\"Moves\": 20} // easy", R"({"Moves": 15})", R"([["deltaConfigs.mt_2",[["Moves",15]]]])"},
        {"mt_2", "{\"Moves\": 20} // easy", R"({"Moves": 20})", "[]"},
        {"GameConfig", R"({"A": 1, "B": {"C": 2}})", R"({"A": 2, "B": {"C": 3}})", R"([["A",2],["B.C",3]])"},
        {"CameraConfig", R"({"FOVLandscape": 37})", R"({"FOVLandscape": 40})", R"([["Cam.FOVLandscape",40]])"},
        {"CollectionConfig", R"({"A": 1})", R"({"A": 2})", R"([["Events.Collection.A",2]])"},
        // A server that doesn't hold the list yet gets all of it.
        {"UIConfig", R"({"A": {"B": [1, 0.5, {"C": 2}], "D": [3]}})", R"({"A": {"B": [1, 0.5, {"C": 4}], "D": [3]}})",
         R"([["UI.A.B",[1,0.5,{"C":4}]]])"},
        // The SDK reads it, and not as a part of the configuration.
        {"QuestConfig", R"({"A": 1})", R"({"A": 2})", "[]"},
        {"mt_2_b", R"({"A": 1})", R"({"A": 2})", "[]"},
        {"CameraConfig", R"({"FOVLandscape": 37})", "{", "[]"},
    };
    LogLines log;
    for (auto& [name, before, after, delta] : cases) EXPECT_EQ(Compare(name, before, after).Json, delta) << name;
    // The other way round: a level that is only in the old list gives no change either.
    EXPECT_EQ(LevelDelta::Make({{"", "mt_1", "{}"}}, {}).Json, "[]");
}

TEST(LevelDeltaTest, OldGamesGetTheFormOfTheirTime) {
    LogLines log;
    // Builds the same level in the form of each version. Version 1 keys both maps by the number,
    // version 2 lists the one of the spawners, and version 3 lists the one of the board too. The
    // weight of RED is the only real difference between two levels of one version.
    auto level = [](int version, int weight) {
        std::string red = "{\"RED\": " + std::to_string(weight) + ", \"BLUE\": 1}";
        std::string listed = R"({"a": {"SWITCH": "0.5", "DICT": )" + red + "}}", keyed = "{\"0.5\": " + red + "}";
        return "{\"EditorVersion\": " + std::to_string(version) + R"(, "LevelSpawners": {"top": {"DColorRatioMap": )" +
               (version > 1 ? listed : keyed) + R"(}}, "BoardModel": {"ColorRatioMap": )" +
               (version > 2 ? listed : keyed) + "}}";
    };
    // Six pairs, from 1 to 1 up to 3 to 3, where the new file is never of an older version than
    // the old one.
    for (int before = 1; before <= 3; before++)
        for (int after = before; after <= 3; after++) {
            auto delta = Compare("mt_1", level(before, 1), level(after, 2));
            ASSERT_EQ(delta.Levels.size(), 1u) << before << " " << after;
            auto changes = JSON::Parse<List>(delta.Levels[0].Delta);
            // The delta is laid over the old level as a game would do it. The result must equal
            // the old form with the new weight: from version 1 to 3, the maps stay keyed and only
            // RED goes from 1 to 2. Parsing and writing the expected text again removes
            // differences in spacing.
            auto made = QuboClient::OverlayDeltaFromRawObject(changes, level(before, 1));
            EXPECT_EQ(made, JSON::Stringify(JSON::Parse(level(before, 2))));
            EXPECT_FALSE(delta.HasFailures());
        }
    // The old file is of version 3 and the new one of version 1, so the new one would have to be
    // raised and not lowered. That is reported as a failure, and the delta stays empty.
    auto newer = Compare("mt_1", level(3, 1), level(1, 2));
    EXPECT_EQ(newer.Json, "[]");
    EXPECT_EQ(newer.Log, std::vector<std::string>{"Level mt_1 FAILED, could not be downgraded."});
    EXPECT_TRUE(newer.HasFailures());
    EXPECT_TRUE(Compare("mt_1", "{}", "{").HasFailures());
}

// ---------------------------------------------------------------------- The game that gets them

class InstalledGameTest : public GameTest {
protected:
    // Held by the fixture, as the server's callback reaches it through this for as long as
    // questions come in.
    std::unique_ptr<backend::Backend> world;
};

TEST_F(InstalledGameTest, PlaysAnOldLevelWithTheChanges) {
    auto shipped = *engine::Files->Read(LevelFile::PathOf("mt_2"));
    // Makes sure that the shipped file has comments, so the comparison below runs on a real
    // annotated level and not just on bare JSON.
    ASSERT_NE(shipped.find("//"), std::string::npos);
    auto file = LevelFile::Open("mt_2");
    auto level = file->Level();
    int moves = level->Moves;
    level->Moves -= 5;
    auto delta = Compare("mt_2", shipped, file->With(*level));
    // What the server's administration does with it.
    auto configuration = JSON::Parse<Dictionary>(*engine::Files->Read(SourceDir("/backend/configuration.json")));
    // The delta is a list of path and value pairs, applied to the "tree" part alone. The rest of
    // the configuration is written back as it was read.
    auto tree = Data::ApplyDelta(Data::Get<Dictionary>(configuration, "tree"), JSON::Parse<List>(delta.Json));
    configuration.Set("tree", tree);
    // Must be written before the backend is made on this folder below, so that it finds the
    // changed tree there.
    engine::Files->Write(folder + "/backend/configuration.json", JSON::Stringify(configuration));

    world = std::make_unique<backend::Backend>(
        backend::Backend::Options{folder + "/backend", [] { return engine::Time->WallTime(); }, [](auto&) {}});
    StartServer([&](const backend::HttpQuestion& question) { return world->Answer(question); });
    engine::Time->SetStepped(true);
    auto environment = CreateLocalhostConfig();
    environment->HasCompanion = false;
    // Url() belongs to the server started above, and the environment has to be set before the
    // scene is loaded, or the game would start with another address.
    environment->GSAddress = Url() + "/gs/";
    ServiceManager::SetEnvironment(environment);
    ASSERT_TRUE(engine::LoadScene("GameMain"));
    auto movesNow = [] {
        auto text = ResourceLevel("mt_2").GetJson();
        return LevelDefinition::FromJson(*text, true, "mt_2")->Moves;
    };
    // The changes come from the server at some time after the scene has loaded, so the level is
    // read anew on each try, up to the limit of 30.
    EXPECT_TRUE(engine::RunUntil([&] { return movesNow() == moves - 5; }, 30));
}

// ---------------------------------------------------------------------- The panel

class DeltaPanelTest : public EditorTest {
protected:
    // Has to be called after the editor is open. It also fills panel, which the other helpers use
    // without a check.
    void OpenPanel() {
        Press("Bar/Changes");
        panel = engine::FindComponent<DeltaPanel>();
        ASSERT_TRUE(panel && panel->Panel->Active());
    }
    // Reading also closes the popup, so each call tells only what came up since the last one. An
    // empty string means that no error was shown.
    std::string Message() {
        auto& popup = panel->DeltaErrorPopup;
        bool isOpen = popup->Object().Active();
        popup->Close();
        return isOpen ? popup->Text->Text() : "";
    }
    // Opens the browser and goes into these folders.
    void Browse(const std::string& button, const std::vector<std::string>& names) {
        Press("DeltaPanel/Panel/Plate/Files/" + button);
        for (auto& name : names) {
            // The rows are replaced when a folder is entered, so a frame is run and the list is
            // fetched anew for each name. Names must match the label exactly, folders with their
            // slash at the end.
            engine::RunFrames(1);
            auto rows = panel->LoadLevelBrowser->List->Children();
            auto row = std::ranges::find(rows, name,
                                         [](auto& each) { return each->template FindBelow<engine::Label>()->Text(); });
            ASSERT_NE(row, rows.end()) << name;
            (*row)->Find<engine::Button>()->Press();
        }
    }
    // The two files that are compared, as they are now.
    void Compare(const std::string& before, const std::string& after) {
        engine::Files->Write(folder + "/old/mt_1.json", before);
        engine::Files->Write(folder + "/new/mt_1.json", after);
        panel->OriginalDeltaFiles = {{folder + "/old/mt_1.json", "mt_1", ""}};
        panel->NewDeltaFiles = {{folder + "/new/mt_1.json", "mt_1", ""}};
        panel->OnCreateFolderDeltaPressed();
    }
    bool IsComplete() const { return panel->DeltaCompletePopup->Object().Active(); }
    // Found anew after a screenshot run, since that loads other scenes and the old panel goes with
    // them.
    Ref<DeltaPanel> panel;
};

TEST_F(DeltaPanelTest, TellsWhatHasChanged) {
    Open();
    OpenPanel();
    EXPECT_FALSE(panel->FolderDeltaButton->Interactable());
    EXPECT_FALSE(panel->DevButton->Interactable());
    Compare("{\"Moves\": 20}", "{\"Moves\": 20}");
    EXPECT_EQ(Message(), "Delta was empty.");
    EXPECT_FALSE(panel->DeltaLogPopup->Object().Active());
    // An edit of the open level doesn't count before it is saved.
    Editing->LevelDef->Moves++;
    // Record makes the edit known to the editor without saving it. Both files are equal here, so
    // the second line of the message can only come from that edit.
    Editing->Record();
    Compare("{\"Moves\": 20}", "{\"Moves\": 20}");
    EXPECT_EQ(Message(), "Delta was empty.\nOnly saved levels count.");
    // Takes the edit back, or the hint about saved levels would also stand in the messages checked
    // below.
    editor->OnUndo();
    // Not because nothing was changed.
    Compare("{}", "{");
    EXPECT_EQ(Message(), "Delta was empty.");
    EXPECT_TRUE(panel->DeltaLogPopup->Object().Active());
    panel->DeltaLogPopup->Close();
    EXPECT_FALSE(IsComplete());

    Compare("{\"Moves\": 20}", "{\"Moves\": 15}");
    EXPECT_EQ(Message(), "");
    ASSERT_TRUE(IsComplete());
    auto& popup = *panel->DeltaCompletePopup;
    // The delta has 38 characters, which is 0.04 when shown in KB with two places.
    EXPECT_EQ(popup.SizeText->Text(), "Size: 0.04 KB");
    // Kept to check further down that the title about errors doesn't stay for the next delta.
    auto title = popup.TitleText->Text();
    popup.CopyToClipboardButton->Press();
    EXPECT_EQ(popup.CopyToClipboardText->Text(), "Copied");
    EXPECT_EQ(engine::Services->Calls.back(), R"(Clipboard.Set [["deltaConfigs.mt_1",[["Moves",15]]]])");

    // One level fails, the other counts. The next time all is well again.
    engine::Files->Write(folder + "/old/mt_2.json", "{}");
    engine::Files->Write(folder + "/new/mt_2.json", "{");
    // mt_1 still goes from 20 to 15, so there is a delta to show even though mt_2 can't be parsed.
    // That is why the popup opens with another title instead of an error message.
    panel->OriginalDeltaFiles.push_back({folder + "/old/mt_2.json", "mt_2", ""});
    panel->NewDeltaFiles.push_back({folder + "/new/mt_2.json", "mt_2", ""});
    panel->OnCreateFolderDeltaPressed();
    EXPECT_EQ(popup.TitleText->Text(), "There were errors!  See log.");
    EXPECT_NE(panel->DeltaLogPopup->TextBox->Text().find("Level mt_2 FAILED"), std::string::npos);
    Compare("{\"Moves\": 20}", "{\"Moves\": 16}");
    EXPECT_EQ(popup.TitleText->Text(), title);

    // The lists still name the file, so the handler has to cope with one that vanished after it
    // was chosen, and say which.
    engine::Files->Delete(folder + "/new/mt_1.json");
    panel->OnCreateFolderDeltaPressed();
    EXPECT_NE(Message().find("mt_1.json"), std::string::npos);
}

TEST_F(DeltaPanelTest, ComparesAFolderWithAFile) {
    Open();
    OpenPanel();
    Browse("Old", {"content/", "JsonCompressed/"});
    // Accept takes the folder that the browser stands in. A file needs no Accept, pressing its row
    // is enough.
    panel->LoadLevelBrowser->Accept();
    EXPECT_EQ(panel->OriginalFolderDeltaText->Text(), "JsonCompressed (folder)");
    auto count = panel->OriginalDeltaFiles.size();
    EXPECT_GT(count, 20u);
    // Whoever chooses again compares with the last choice alone.
    Browse("Old", {"content/", "JsonCompressed/", "mt_2.json"});
    EXPECT_EQ(panel->OriginalDeltaFiles.size(), count);
    // Only the old side has been chosen so far, and the button needs both.
    EXPECT_FALSE(panel->FolderDeltaButton->Interactable());
    Browse("New", {"content/", "JsonCompressed/", "mt_2.json"});
    EXPECT_EQ(panel->NewFolderDeltaText->Text(), "mt_2");
    ASSERT_TRUE(panel->FolderDeltaButton->Interactable());
    panel->FolderDeltaButton->Press();
    EXPECT_EQ(Message(), "Delta was empty.");
}

TEST_F(DeltaPanelTest, FindsWhatChangedSinceARelease) {
    // Works on a copy in the test's folder, as this test makes a repository there and saves
    // levels.
    OpenOnCopy();
    OpenPanel();
    panel->OnChooseTagPressed();
    EXPECT_TRUE(Message().starts_with("No repository found."));
    Git(folder, {"init"});
    panel->OnChooseTagPressed();
    EXPECT_TRUE(Message().starts_with("No tags were found."));
    Git(folder, {"add", "content/JsonCompressed"});
    Git(folder, {"commit", "-m", "First"});
    for (auto release : {"release/1.0", "release/0.9"}) Git(folder, {"tag", release});

    panel->OnChooseTagPressed();
    auto& tags = *panel->ChooseTagPopup;
    tags.OnChoosePressed();
    EXPECT_EQ(tags.Error->Text->Text(), "You must choose a tag.");
    tags.Error->Close();
    // Both tags end up in the list, and the filter leaves only the one whose name contains the
    // text.
    tags.Filter->Set("1.0");
    std::vector<Ref<DeltaTagElement>> shown = tags.Content->FindAllBelow<DeltaTagElement>();
    ASSERT_EQ(shown.size(), 1u);
    shown[0]->Toggle->Set(true);
    tags.OnChoosePressed();
    EXPECT_EQ(panel->TagDeltaText->Text(), "1.0");
    ASSERT_TRUE(panel->TagDeltaButton->Interactable());

    // The popup with the progress must be there right after the press and gone a moment later, so
    // the work is spread over frames and needs time to run before the result is read.
    auto create = [&] {
        panel->TagDeltaButton->Press();
        EXPECT_TRUE(panel->DeltaProgressPopup->Active());
        engine::RunSeconds(0.2f);
        EXPECT_FALSE(panel->DeltaProgressPopup->Active());
    };
    create();
    EXPECT_EQ(Message(), "Delta was empty.");
    // A look at the tags changes nothing.
    panel->OnChooseTagPressed();
    tags.Close();
    // Each edit is in the next comparison.
    for (int moves : {31, 32}) {
        Editing->ImportLevelCompressed("mt_2");
        Editing->LevelDef->Moves = moves;
        Editing->Record();
        editor->OnSaveCompressed();
        create();
        auto delta = JSON::Parse<List>(panel->Delta());
        ASSERT_EQ(delta.Count(), 1u) << panel->Delta();
        auto changes = delta[0].AsList()[1].AsList();
        auto changed = QuboClient::OverlayDeltaFromRawObject(changes, *engine::Files->Read(LevelFile::PathOf("mt_3")));
        EXPECT_EQ(Data::Get<int>(JSON::Parse(changed), "Moves"), moves);
    }
}

// ---------------------------------------------------------------------- Pictures

TEST_F(DeltaPanelTest, PicturesGetTheFirstFreeName) {
    // The folder has both a number in brackets and a dot, which must not be mistaken for those of
    // the file name. The number goes before the extension and counts up while the name is taken:
    // (1), then (2).
    auto path = folder + "/a(1).b/mt_1.png";
    EXPECT_EQ(ScreenshotDirector::getNextFileName(path), path);
    engine::Files->Write(path, "");
    EXPECT_EQ(ScreenshotDirector::getNextFileName(path), folder + "/a(1).b/mt_1(1).png");
    engine::Files->Write(folder + "/a(1).b/mt_1(1).png", "");
    EXPECT_EQ(ScreenshotDirector::getNextFileName(path), folder + "/a(1).b/mt_1(2).png");
}

TEST_F(DeltaPanelTest, BoardsDifferOnlyWhereTheirLevelsDo) {
    // It brings the pieces.
    Open();
    *StartingColors::GoByCell = true;
    auto colors = [](bool isChanged) {
        BoardModel board(9, 9);
        board.FillBoardWithAnyMatchObjects();
        // The one difference between the two boards. Both are filled anew from scratch, so the
        // colors of all other cells have to come out the same without sharing any state.
        if (isChanged) board.GetTile(2, 3)->AddBlock(NewBlock("rocks_2"));
        board.StartingColors.ReplaceAnyBlocks(*board.Spawners.InitialColorRatio);
        return board.ActiveBoardText();
    };
    auto before = colors(false), after = colors(true);
    int differences = 0;
    for (std::size_t i = 0; i < before.size(); i++) differences += before[i] != after[i];
    // The three letters of a cell.
    EXPECT_GT(differences, 0);
    EXPECT_LE(differences, 3) << before << after;
}

TEST_F(DeltaPanelTest, ABoardThatNeverRestsIsPhotographedAllTheSame) {
    Open();
    double start = engine::Time->GameTime();
    auto level = std::make_shared<CachedLevel>("mt_1", *engine::Files->Read(LevelFile::PathOf("mt_1")));
    ServiceManager::ScreenshotDirector().GenerateShots({{level, ""}});
    // The editor is still the current scene when the run is asked for. Without these frames the
    // wait below could end at once, before the run has begun.
    engine::RunFrames(2);
    ASSERT_TRUE(engine::RunUntil([] {
        // Set again on every try, so the board never comes to rest by itself and only the timeout
        // can lead to the picture. The pointer is null while no board is there.
        if (auto* board = BoardUtil::BoardModel()) board->SetMyState(BoardModel::BoardState::SHIFTING);
        return engine::SceneName() == "LevelEditor";
    }));
    EXPECT_NEAR(engine::Time->GameTime() - start, ScreenshotDirector::SCREENSHOT_TIMEOUT_SECONDS, 0.5);
}

// Neither its own lesson nor the one of all endless paths lies over the board.
TEST_F(DeltaPanelTest, ALevelIsPhotographedWithoutItsLesson) {
    // Lessons are switched on, so a silent run is the work of the director. The check at the end
    // makes sure that it leaves this setting as it was.
    LocalConfig::instance()->SkipFTUE = false;
    auto shown = std::make_shared<std::string>();
    // The text is shared with the callback, which is registered for nobody and so may live longer
    // than this test's own variables.
    GlobalEvent->TutorialPlayed.Register(engine::Nobody, [shown](const std::string& lesson) { *shown = lesson; });
    Open();
    for (auto name : {"mt_1", "en_2"}) {
        auto level = std::make_shared<CachedLevel>(name, *engine::Files->Read(LevelFile::PathOf(name)));
        ServiceManager::ScreenshotDirector().GenerateShots({{level, ""}});
        engine::RunFrames(2);
        ASSERT_TRUE(engine::RunUntil([] { return engine::SceneName() == "LevelEditor"; }));
        EXPECT_EQ(*shown, "") << name;
    }
    EXPECT_FALSE(LocalConfig::instance()->SkipFTUE);
}

// Without the tour through the areas, and with the clouds of all.
TEST_F(DeltaPanelTest, AllAreasArePhotographedAtOnce) {
    Open();
    auto level = LevelDefinition::FromJson(*engine::Files->Read(LevelFile::PathOf("mt_80")));
    level->BoardModel->GetTile(4, 2)->AddBlock(NewBlock("web_builder"));
    double start = engine::Time->GameTime();
    ServiceManager::ScreenshotDirector().GenerateShots({{std::make_shared<CachedLevel>("mt_80", level->ToJson()), ""}});
    engine::RunFrames(2);
    float size = 0;
    ASSERT_TRUE(engine::RunUntil([&] {
        auto* board = BoardScene::BoardView();
        auto tile = board ? board->GetTile(4, 2, true) : nullptr;
        auto cloud = tile ? tile->GetBlockForLayer(TileModel::OBSTACLE_BUILDER_LAYER) : nullptr;
        // The board is gone once the editor is back, so the size is noted on each try and the last
        // one seen counts. It has to be 1, the full size.
        if (cloud) size = cloud->GetChildTransform()->LocalScale().x;
        return engine::SceneName() == "LevelEditor";
    }));
    EXPECT_EQ(size, 1);
    EXPECT_LT(engine::Time->GameTime() - start, 5);
}

TEST_F(DeltaPanelTest, WhoGoesBackEndsTheRun) {
    Open();
    auto level = std::make_shared<CachedLevel>("mt_1", *engine::Files->Read(LevelFile::PathOf("mt_1")));
    auto& director = dynamic_cast<ScreenshotDirector&>(ServiceManager::ScreenshotDirector());
    // Two pictures are asked for, so the run still has work left when the player goes back during
    // the first one.
    director.GenerateShots({{level, ""}, {level, ""}});
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<TestBoardManager>()); }));
    engine::RunFrames(3);
    ASSERT_TRUE(director.IsRunning());
    engine::FindComponent<TestBoardManager>()->ReturnToLevelEditor();
    AwaitEditor();
    EXPECT_FALSE(director.IsRunning());
}

TEST_F(DeltaPanelTest, LevelsArePhotographedBeforeAndAfter) {
    // SDL reads the variable when its video starts, so it has to be set before the window is
    // opened. The same holds for the size of the screen below.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    // Each frame is drawn without a chip, so it shall be small.
    engine::Device->ScreenWidth = 320;
    engine::Device->ScreenHeight = 180;
    engine::Window->Open("Test");
    Open();
    OpenPanel();
    panel->MakeScreenshotsToggle->Set(true);
    auto eye = [] {
        auto camera = engine::Camera::Main();
        return std::pair(camera->Object().Position(), camera->Size);
    };
    auto lookedFrom = eye();
    auto level = *engine::Files->Read(LevelFile::PathOf("mt_1"));
    auto changed = level;
    Compare(level, QuboClient::OverlayDeltaFromRawObject(JSON::Parse<List>(R"([["Moves", 7]])"), level));
    // With pictures wanted, the result has to wait for the run, so nothing is complete right after
    // the handler returns.
    EXPECT_FALSE(IsComplete());
    engine::RunFrames(2);
    AwaitEditor();
    EXPECT_TRUE(eye() == lookedFrom) << "the board lies below the panels";
    auto pictures = engine::Files->List(ScreenshotDirector::getPath());
    EXPECT_EQ(pictures, (std::vector<std::string>{"mt_1(after).png", "mt_1(before).png"}));
    // The run has loaded the editor scene again, so the panel is another one. It must still show
    // the delta that was made before the scenes changed.
    panel = engine::FindComponent<DeltaPanel>();
    ASSERT_TRUE(IsComplete());
    EXPECT_EQ(panel->Delta(), R"([["deltaConfigs.mt_1",[["Moves",7]]]])");
    // Nothing goes on after a run.
    engine::RunSeconds(1);
    EXPECT_EQ(engine::SceneName(), "LevelEditor");
}
}
