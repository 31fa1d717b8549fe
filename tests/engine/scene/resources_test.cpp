/*
 * Tests how assets come out of the content folder that the fixture fills: at once, a folder at a
 * time, in a later frame or ahead of need. A path is given without its ending, and the class asked
 * for decides which endings fit. Loaded assets are shared, so equal pointers show that a file was
 * not loaded again. A load that fails yields null or a failed handle, and the tests read the log
 * to see what was said about it.
 */
#include "engine/base/work.h"
#include "engine/scene/read_ahead.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {

class Balance : public Record {
public:
    // A record gives Growth and Note as paths, and they arrive here as loaded assets.
    void Describe(Fields& fields) override { ENGINE_FIELDS(Lives, Growth, Note); }
    int Lives = 5;
    std::shared_ptr<SharedCurve> Growth;
    std::shared_ptr<Text> Note;
};
const Register<Balance> balance("Balance");

// An asset that takes long to decode, and says where that was done.
class Song : public Asset {
public:
    std::string Notes;
    bool OnWorker = false;
};
// Loads in two stages. The first only wraps the bytes; the second decodes them and may throw,
// which fails the load with that text. In an asynchronous load the second stage runs on a worker.
const AssetLoader songs(
    typeid(Song), ".song",
    [](std::string bytes, std::string_view) -> std::shared_ptr<Asset> {
        auto song = std::make_shared<Song>();
        song->Notes = std::move(bytes);
        return song;
    },
    [](Asset& asset, std::string_view file) {
        auto& song = static_cast<Song&>(asset);
        song.OnWorker = !OnMainThread();
        if (song.Notes == "noise") throw std::runtime_error(std::string(file) + ":1: expected notes");
        // Decoding the same song twice would show as a second mark.
        song.Notes += "!";
    });

class ResourcesTest : public ContentFolderTest {
protected:
    ResourcesTest() {
        Write("Texts/b.txt", "B");
        Write("Texts/a.json", "A");
        Write("Texts/c.template", "{}");
        Write("Texts/More/d.txt", "D");
        // Begins with the same letters as Texts, so a folder search that compares without the
        // slash would take it in.
        Write("Textsy.txt", "no text of that folder");
        Write("La.song", "la la");
        Write("Noise.song", "noise");
    }
};

}

TEST_F(ResourcesTest, RefusesPathsThatLeadOutside) {
    // A real file beside the content folder, so null below means refused and not merely missing.
    Files->Write(folder + "_kept/secret.txt", "secret");
    // If folder ended in /content, this would be ../content_kept/secret.
    std::string up = "../" + folder.substr(folder.rfind('/') + 1) + "_kept/secret";
    for (std::string path : {up, "Texts/../" + up, folder + "_kept/secret", std::string("Texts\\b"),
                             std::string("/Texts/b"), std::string()}) {
        EXPECT_EQ(Resources->Load<Text>(path), nullptr) << path;
        // The empty path is let off here, since as a folder it may yield something.
        EXPECT_TRUE(Resources->LoadFolder<Text>(path).empty() || path.empty()) << path;
        bool answered = false;
        Resources->LoadAsync<Text>(path, Nobody, [&](std::shared_ptr<Text> text) { answered = !text; });
        EXPECT_TRUE(RunUntil([&] { return answered; }, 1)) << path;
    }
}

TEST_F(ResourcesTest, SharesWhatItLoadedAndReleasesTheUnused) {
    auto text = Resources->Load<Text>("Texts/b");
    EXPECT_EQ(text->Content, "B");
    EXPECT_EQ(text->Path(), "Texts/b");
    EXPECT_EQ(Resources->Load<Text>("Texts/b"), text);
    // The pointer to the second text dies with this statement, so only Resources keeps that text
    // until ReleaseUnused.
    std::weak_ptr<Text> held = text, unused = Resources->Load<Text>("Texts/a");
    Resources->ReleaseUnused();
    EXPECT_FALSE(held.expired());
    EXPECT_TRUE(unused.expired());
    EXPECT_EQ(Resources->Load<Text>("Texts/a")->Content, "A");
}

// Tools write levels and pictures and want to see them at once.
TEST_F(ResourcesTest, FindsWhatWasWrittenMeanwhile) {
    auto old = Resources->Load<Text>("Texts/b");
    // Asks before the file exists, so that a remembered miss would show once it is written.
    EXPECT_EQ(Resources->Peek<Text>("Texts/new"), nullptr);
    Write("Texts/new.txt", "N");
    Write("Texts/b.txt", "B2");
    EXPECT_EQ(Resources->Load<Text>("Texts/new")->Content, "N");
    EXPECT_EQ(Resources->Load<Text>("Texts/b")->Content, "B2");
    EXPECT_EQ(old->Content, "B") << "who holds the old one keeps it";

    Files->Move(folder + "/Texts", folder + "/Moved");
    EXPECT_FALSE(Resources->Has("Texts/b"));
    EXPECT_EQ(Resources->Load<Text>("Moved/More/d")->Content, "D");
    Files->Delete(folder + "/Moved/More");
    // These are a, b, c and new; d went with the folder More.
    EXPECT_EQ(Resources->Paths("Moved").size(), 4u);

    bool answered = false;
    Files->ReplaceAsync(Nobody, folder + "/Late.txt", "L", [&](bool) { answered = true; });
    EXPECT_TRUE(RunUntil([&] { return answered; }));
    EXPECT_EQ(Resources->Load<Text>("Late")->Content, "L");
}

TEST_F(ResourcesTest, NamesOnceWhatIsMissingAndWhoAsked) {
    // Each question is asked twice but logged once, and Peek says nothing about a missing file,
    // which leaves two lines.
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Resources->Load<Text>("Texts/x"), nullptr);
        // This asset is of another kind.
        EXPECT_EQ(Resources->Load<Template>("Texts/b"), nullptr);
        EXPECT_EQ(Resources->Peek<Text>("Texts/y"), nullptr);
    }
    auto lines = log.Take();
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].find("there is no .txt .json .csv .bytes file 'Texts/x', asked for by "), 0u) << lines[0];
    // The asker is named by its function, which contains the name of this test. Whoever renames
    // the test must change this text too.
    EXPECT_NE(lines[0].find("NamesOnceWhatIsMissingAndWhoAsked"), std::string::npos) << lines[0];
    EXPECT_EQ(lines[1].find("there is no .template .scene file 'Texts/b'"), 0u) << lines[1];
}

TEST_F(ResourcesTest, LoadsAFolderInNameOrder) {
    for (auto name : {"Texts", "Texts/"}) {
        std::string found;
        for (auto& text : Resources->LoadFolder<Text>(name))
            found += std::string(text->FileName()) + "=" + text->Content + " ";
        // Sorted by the whole path, in which the capital M of More comes before the small a. c is
        // a template and no Text.
        EXPECT_EQ(found, "d=D a=A b=B ");
    }
    EXPECT_EQ(Resources->Paths("Texts"),
              (std::vector<std::string>{"Texts/More/d.txt", "Texts/a.json", "Texts/b.txt", "Texts/c.template"}));
}

TEST_F(ResourcesTest, ReadsRecordsByTheirClass) {
    Write("Balance.record", R"({"Balance": {"Lives": 3, "Growth": "Growth", "Note": "Texts/b"}})");
    Write("Growth.curve", "[[0, 1], [10, 2]]");
    // The breaks put the unknown field on the second line and the missing file on the third, as
    // the messages must say.
    Write("Bad.record", "{\"Balance\": {\n\"Lifes\": 3,\n\"Note\": \"Texts/x\"}}");
    Write("Odd.record", R"({"Ballance": {}})");
    auto balance = Resources->Load<Balance>("Balance");
    ASSERT_TRUE(balance);
    EXPECT_EQ(balance->Lives, 3);
    EXPECT_FLOAT_EQ(balance->Growth->Content.At(5), 1.5f);
    EXPECT_EQ(balance->Note->Content, "B");
    EXPECT_EQ(Resources->Load<Record>("Balance"), balance);
    EXPECT_EQ(Logged(), "");
    // Both mistakes are logged, yet the record is loaded, and Lives keeps its default.
    EXPECT_EQ(Resources->Load<Balance>("Bad")->Lives, 5);
    EXPECT_EQ(Logged(), "content/Bad.record:2: Balance has no field 'Lifes'\ncontent/Bad.record:3: there is no .txt "
                        ".json .csv .bytes file 'Texts/x'\n");
    // Peek is silent about a file that is missing, but not about one whose content is wrong.
    EXPECT_EQ(Resources->Peek<Balance>("Odd"), nullptr);
    EXPECT_EQ(Logged(), "content/Odd.record:1: no record class is called 'Ballance'\n");
}

TEST_F(ResourcesTest, AnswersAsynchronousLoadsInALaterFrame) {
    std::string answers;
    auto ask = [&](std::string path) {
        // The answer comes in a later frame, when the argument is gone, so it holds a copy of
        // path.
        return Resources->LoadAsync<Song>(path, Nobody, [&answers, path](std::shared_ptr<Song> song) {
            answers += path + "=" + (song ? song->Notes : "none") + " ";
        });
    };
    auto first = ask("La"), second = ask("La"), noise = ask("Noise"), missing = ask("Lo");
    EXPECT_EQ(answers, "");
    EXPECT_FALSE(first->Done());
    EXPECT_EQ(first->Progress(), 0);
    EXPECT_TRUE(RunUntil([&] { return first->Done() && noise->Done() && missing->Done(); }, 1));
    // Two orders are right, depending on which load ends first.
    EXPECT_TRUE(answers == "Lo=none La=la la! La=la la! Noise=none " ||
                answers == "Lo=none Noise=none La=la la! La=la la! ")
        << answers;
    EXPECT_TRUE(first->ResultAs<Song>()->OnWorker);
    // The file was read only once.
    EXPECT_EQ(first->Result(), second->Result());
    EXPECT_EQ(first->Progress(), 1);
    EXPECT_TRUE(noise->Failed());
    EXPECT_EQ(noise->Error(), "content/Noise.song:1: expected notes");
    EXPECT_TRUE(missing->Failed());
    EXPECT_EQ(missing->Error(), "there is no .song file 'Lo'");

    // What is there already is not answered inside the call either.
    answers.clear();
    ask("La");
    EXPECT_EQ(answers, "");
    RunFrames(2);
    EXPECT_EQ(answers, "La=la la! ");

    // Who joins a load in the very frame in which it ends is answered in the next one.
    auto early = Resources->LoadAsync<Text>("Texts/a", Nobody);
    Probed("Joiner");
    std::shared_ptr<AssetLoad> late;
    // Asks from a start hook, in the middle of the very frame that completes early.
    journal->acts["Joiner start"] = [&] { late = Resources->LoadAsync<Text>("Texts/a", Nobody); };
    RunFrames(1);
    EXPECT_TRUE(early->Done() && !late->Done());
    RunFrames(1);
    EXPECT_TRUE(late->Done() && late->Result() == early->Result());
}

TEST_F(ResourcesTest, ReadsOneTemplateInAFrameAheadOfNeed) {
    Write("Menus/Shop.template", R"({"children": [{"template": "Menus/Row"}, {"template": "Menus/Price"}]})");
    Write("Menus/Row.template", R"({"children": [{"template": "Menus/Price"}]})");
    Write("Menus/Price.template", "{}");
    Write("Scenes/Street.scene", R"([{"template": "Menus/Shop"}])");
    auto ahead = ReadAhead("Scenes/Street");
    // With the workers finished, the number of frames below does not hang on how fast the disk is.
    FinishWorkers();
    int frames = 0;
    while (!ahead->Done() && frames < 10) {
        RunFrames(1);
        frames++;
    }
    // Street, Shop, Row and Price take one frame each. Price is named twice but counts once.
    EXPECT_EQ(frames, 4);
    // Removed without Files, through which Resources would notice the change. The loads below must
    // be served from what was read ahead.
    for (auto* name : {"Shop", "Row", "Price"}) std::filesystem::remove(folder + "/Menus/" + name + ".template");
    EXPECT_TRUE(Resources->Load<Template>("Menus/Shop") && Resources->Load<Template>("Scenes/Street"));
    EXPECT_EQ(Logged(), "");
}

TEST_F(ResourcesTest, AnswersNobodyWhoIsGoneOrHasCancelled) {
    int answers = 0;
    auto count = [&](std::shared_ptr<Text>) { answers++; };
    auto owner = Make("Owner"), other = Make("Other");
    // Two askers for one path: cancelling the one must not end the load of the other.
    auto orphan = Resources->LoadAsync<Text>("Texts/a", owner, count),
         cancelled = Resources->LoadAsync<Text>("Texts/a", other, count);
    // Held so that b is loaded already, and the next two calls ask for something that is there.
    auto cached = Resources->Load<Text>("Texts/b");
    Resources->LoadAsync<Text>("Texts/b", owner, count);
    Resources->LoadAsync<Text>("Texts/b", other, count)->Cancel();
    DestroyNow(owner);
    cancelled->Cancel();
    // Whoever waits for it goes on.
    EXPECT_TRUE(cancelled->Failed());
    EXPECT_TRUE(RunUntil([&] { return orphan->Done(); }, 1));
    RunFrames(5);
    EXPECT_EQ(answers, 0);
}

// A hook of the last moment must not open a menu.
TEST_F(ResourcesTest, LoadsNothingWhileShuttingDown) {
    auto held = Resources->Load<Template>("Texts/c");
    bool ran = false;
    Probed("Last");
    // Runs inside ShutDown. Even a template that is loaded and held is refused, and no line is
    // logged about it.
    journal->acts["Last destroyed"] = [&] {
        ran = true;
        EXPECT_EQ(Resources->Load<Template>("Texts/c"), nullptr);
        EXPECT_EQ(Instantiate(held), nullptr);
        EXPECT_TRUE(Resources->LoadAsync<Text>("Texts/a", Nobody)->Failed());
    };
    ShutDown([] {});
    // Without this the test would also pass if the hook never ran.
    EXPECT_TRUE(ran);
    EXPECT_EQ(Logged(), "");
}
