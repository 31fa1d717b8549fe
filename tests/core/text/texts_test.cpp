/*
 * Checks how terms, configurations, tables, rewards and manifests are read. Most tests write small
 * files into the fixture's folder or pass strings, while those about shipped data point the
 * engine's folders at the real content first. Logged() hands over what was logged since it was
 * last asked, so a test that calls it repeatedly checks one stretch at a time. Records come in two
 * ways: laid over an existing object with ReadOver, or put into a dictionary with Overwrite, and
 * the two treat malformed text differently.
 */
#include "core/records/manifests.h"
#include "core/records/rewards.h"
#include "core/text/internationalizer.h"
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "core/util/csv.h"
#include "core/util/json.h"
#include "engine/base/json.h"
#include "engine/base/random.h"
#include "engine/platform/device.h"
#include "gs/data/data.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

namespace {

class TextsTest : public ContentFolderTest {};

TEST_F(TextsTest, KeysBecomeTextsOfTheCurrentLanguage) {
    Write("Terms/English.json", R"({"moves": "%v0 moves", "move": "one move", "only": "here", "empty": ""})");
    Write("Terms/German.json", R"({"moves": "%v0 Züge"})");
    EXPECT_EQ(Localizer::Key("moves", {"12"}), "12 moves");
    EXPECT_EQ(Localizer::PluralKey("move", "moves", false), "one move");
    // The flag picks between the two keys, and the arguments go into the text of the chosen one.
    EXPECT_EQ(Localizer::PluralKey("move", "moves", true, {"2"}), "2 moves");
    EXPECT_EQ(Logged(), "");

    EXPECT_EQ(ScriptLocalization::Languages(), (std::vector<std::string>{"English", "German"}));
    // A language without a file of terms is refused, and the current one stays.
    EXPECT_FALSE(ScriptLocalization::SetCurrentLanguage("Spanish"));
    EXPECT_EQ(Localizer::Key("moves", {"12"}), "12 moves");
    EXPECT_TRUE(ScriptLocalization::SetCurrentLanguage("German"));
    EXPECT_EQ(Localizer::Key("moves", {"12"}), "12 Züge");
    // There is no falling back to English, which does have this term.
    EXPECT_FALSE(Localizer::HasKey("only"));
    EXPECT_EQ(Logged(), "");
    engine::Device->Locale = "en_US";
    // The code comes from the device's locale, not from the current language, and begins with a
    // space.
    EXPECT_EQ(Localizer::GetLocalizationCode(), " en_US");
}

TEST_F(TextsTest, MissingTextsShowTheirKey) {
    Write("Terms/English.json", R"({"empty": ""})");
    // Asking whether a key exists logs nothing, unlike fetching its text. A term with an empty
    // text counts as missing in both.
    EXPECT_FALSE(Localizer::HasKey("empty"));
    EXPECT_EQ(Logged(), "");
    EXPECT_EQ(Localizer::Key("empty"), "*empty*");
    // The arguments are filled in even when the key itself has to serve as the text.
    EXPECT_EQ(Localizer::Key("no %v0", {"luck"}), "*no luck*");
    // The 5000 letters and two asterisks: a long key is not cut.
    EXPECT_EQ(Localizer::Key(std::string(5000, 'x')).size(), 5002u);
    EXPECT_TRUE(Logged().starts_with("Missing localization key: empty\nMissing localization key: no %v0\n"));
}

// A language that lacks a term, or a place in it, shows the player a key or an unfinished sentence.
TEST_F(TextsTest, EveryShippedLanguageHasAllTermsAndPlaces) {
    engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
    // Collects the places of a text, such as "%v0", as views into it, so the text has to outlive
    // the result. They are sorted because a translation may change their order: "%v1 of %v0"
    // equals "%v0: %v1", but a place that is dropped or repeated shows up.
    auto places = [](std::string_view text) {
        std::vector<std::string_view> found;
        for (auto at = text.find("%v"); at != text.npos; at = text.find("%v", at + 1))
            found.push_back(text.substr(at, 3));
        std::sort(found.begin(), found.end());
        return found;
    };
    auto termsOf = [](const std::string& language) {
        auto file = *JsonLoadingUtil::LoadJsonFromResources("Terms/" + language);
        auto terms = CGUtil::JsonToDict(file);
        // The dictionary holds a name once while the parsed file keeps each occurrence, so the
        // counts differ when a term is repeated.
        EXPECT_EQ(engine::Json::Parse(file, language).keys.size(), std::size_t(terms.Count())) << "one is there twice";
        return terms;
    };
    auto english = termsOf("English");
    // With one language the loop would just compare English with itself.
    EXPECT_GT(ScriptLocalization::Languages().size(), 1u);
    for (auto& language : ScriptLocalization::Languages()) {
        auto terms = termsOf(language);
        // Equal counts, together with the search for each English term below, also rule out terms
        // that English doesn't have.
        EXPECT_EQ(terms.Count(), english.Count()) << language;
        for (auto& [term, text] : english) {
            auto* translated = terms.Find(term);
            EXPECT_TRUE(translated && !translated->empty() && places(*translated) == places(text))
                << language << ": " << term;
        }
    }
}

TEST_F(TextsTest, EachLanguageHasItsOwnNumbersAndArticles) {
    engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
    for (auto [language, numbers, names] : {std::tuple("English", "-1,234,567 999 ×1,800 33%", "The zebra, Hare"),
                                            {"German", "-1.234.567 999 ×1.800 33 %", "Das Zebra, Hase"}}) {
        ScriptLocalization::SetCurrentLanguage(language);
        EXPECT_EQ(Localizer::Number(-1234567) + " " + Localizer::Number(999) + " " + Localizer::Times(1800) + " " +
                      Localizer::Percent(33),
                  numbers);
        // The zebra gets an article in both languages, while the hare's name comes back without
        // one.
        EXPECT_EQ(Localizer::WithArticle("animal_zebra") + ", " + Localizer::WithArticle("animal_hare"), names);
    }
}

TEST_F(TextsTest, FlatDictionariesKeepWhatStandsBeforeAMistake) {
    struct Case {
        const char* text;
        const char* members;
        bool warns = false;
    };
    // Strings are gathered from objects at any depth, even inside arrays, under their own name
    // without a path; numbers, null and bare strings in arrays are skipped. Of two equal names the
    // later wins, so "b" is "y". In the second text the comma after "3" is missing, so reading
    // ends there and "e" is lost, but "a", "c" and "d" stay. Empty text gives nothing and no
    // warning.
    for (auto& [text, members, warns] :
         {Case{R"({"a": 1, "b": "x", "b": "y", "c": {"d": "z"}, "e": ["f", {"g": "w"}], "h": null})", "b=x d=z g=w "},
          {R"({"a": "1", "b": {"c": "2"}, "d": "3" "e": "4"})", "a=1 c=2 d=3 ", true},
          {R"({"a": "1", "b": "2)", "a=1 ", true},
          {"", ""},
          {"a", "", true}}) {
        std::string read;
        for (auto& [name, value] : CGUtil::JsonToDict(text)) read += name + "=" + value + " ";
        EXPECT_EQ(read, members);
        EXPECT_EQ(Logged(), warns ? "Malformed json file.\n" : "") << text;
    }
    // A missing server configuration is an empty result, whereas a missing file in the file system
    // throws, as the end of this test shows.
    EXPECT_EQ(JsonLoadingUtil::LoadServerConfig(), std::nullopt);
    Write("ServerConfig.json", R"({"AdminConfigUrlDev": "https://example.org"})");
    engine::ResetEngine();
    engine::Files->SetFolders(folder, folder + "_kept", folder + "_temporary");
    auto config = JsonLoadingUtil::LoadServerConfig();
    ASSERT_TRUE(config);
    CGUtil::DictToJson(*config, folder + "/copy.json");
    EXPECT_EQ(JsonLoadingUtil::LoadJsonFromFileSystem(folder + "/copy.json"),
              "{\n    \"AdminConfigUrlDev\": \"https://example.org\"\n}");
    EXPECT_THROW(JsonLoadingUtil::LoadJsonFromFileSystem(folder + "/none.json"), gs::IOError);
}

struct Offer {
    // A default other than zero shows in the tests whether an offer was made anew or kept its old
    // price.
    int Price = 10;
    std::string Name;
    JsonBackedSerializableDictionary<int> Extras;
    void Describe(engine::Fields& fields) { ENGINE_FIELDS(Price, Name, Extras); }
};
struct Shop {
    JsonBackedSerializableDictionary<Offer> Offers;
    void Describe(engine::Fields& fields) { ENGINE_FIELDS(Offers); }
};

// Otherwise an offer that the server takes back would stay.
TEST_F(TextsTest, EachLayerOfAConfigurationReplacesItsDictionaries) {
    // One shop goes through all the layers, so each row starts from what the row before left. The
    // second layer drops "a" and gives "b" the default price of 10. A dictionary may also come as
    // text in a member called "json"; if that text is empty, an array or malformed, "d" stays, as
    // it does when a layer doesn't mention the offers. An empty object clears them.
    Shop shop;
    for (auto [layer, left] : {std::pair(R"({"Offers": {"a": {"Price": 1}}})", "a1 "),
                               {R"({"Offers": {"b": {"Name": "Leaf"}, "c": {"Price": 3}}})", "b10 c3 "},
                               {R"({"Offers": {"json": "{\"d\": {\"Price\": 4}}"}})", "d4 "},
                               {R"({"Offers": {"json": ""}})", "d4 "},
                               {R"({"Offers": {"json": "[1]"}})", "d4 "},
                               {R"({"Offers": {"json": "{"}})", "d4 "},
                               {R"({"Other": {}})", "d4 "},
                               {R"({"Offers": {}})", ""}}) {
        engine::ReadOver(shop, engine::Json::Parse(layer, "layer"), "layer");
        std::string offers;
        for (auto& [id, offer] : shop.Offers) offers += id + std::to_string(offer.Price) + " ";
        EXPECT_EQ(offers, left) << layer;
    }
    // Of the layers that changed nothing, just the malformed "{" is reported.
    EXPECT_EQ(Logged(), "a dictionary:1: expected a name in quotes or '}'\n");
}

TEST_F(TextsTest, DictionariesOfRecordsAreReplacedWhole) {
    JsonBackedSerializableDictionary<Offer> offers;
    offers.Overwrite(R"({"old": {"Price": 1}, "kept": {"Price": 2, "Extras": {"a": 1}}})");
    offers.Overwrite(R"({"kept": {"Name": "Leaf", "Extras": {"b": 2}}})");
    // "old" is gone, and "kept" was not merged with its former self: its price is back at 10 and
    // its extras have lost "a".
    EXPECT_EQ(engine::WriteRecord<engine::OrderedMap<Offer>>(offers),
              R"({"kept":{"Price":10,"Name":"Leaf","Extras":{"b":2}}})");
    // Well-formed JSON that isn't an object is passed over without an exception.
    offers.Overwrite("[1]");
    EXPECT_EQ(offers.Count(), 1u);
    EXPECT_THROW(offers.Overwrite("{"), engine::JsonError);
    // The malformed text threw before anything was replaced.
    EXPECT_EQ(offers.Count(), 1u);
    offers.Overwrite(gs::data::Data::Obj("new", gs::data::Data::Obj("Price", std::int64_t(7))));
    EXPECT_EQ(offers.Find("new")->Price, 7);

    Write("Foo.json", R"({"Price": 3})");
    // The file lies at the top of the folder, yet it is found under a path with another folder in
    // front.
    EXPECT_EQ(CGUtil::FromJson<Offer>("Configs/Foo.json")->Price, 3);
    EXPECT_FALSE(CGUtil::FromJson<Offer>("Configs/Bar.json"));
}

TEST_F(TextsTest, TablesAreSplitAtCommas) {
    using Fields = std::vector<std::string>;
    // An empty field counts at the start or in the middle of a line, but a comma at the end adds
    // none: "a," gives one field. A carriage return or line feed yields an empty field of its own.
    // Quotes around a field protect its commas and are removed, and a doubled quote inside becomes
    // a single one. A quote that is never closed stays as a plain character, and the comma after
    // it splits again.
    for (auto& [line, fields] : {std::pair<const char*, Fields>{"a,,b", {"a", "", "b"}},
                                 {"a,", {"a"}},
                                 {",a", {"", "a"}},
                                 {"a\r", {"a", ""}},
                                 {"a,\r", {"a", ""}},
                                 {"a\r\nb", {"a", "", "", "b"}},
                                 {R"("a,b",c)", {"a,b", "c"}},
                                 {R"("say ""hi""",c)", {R"(say ""hi"")", "c"}},
                                 {R"("",c)", {R"("")", "c"}},
                                 {R"("a"b,c)", {"a", "b", "c"}},
                                 {R"("a""b)", {"a", R"("b)"}},
                                 {R"("open,c)", {R"("open)", "c"}},
                                 {"", {}}})
        EXPECT_EQ(CSVUtil::SplitCsvLine(line), fields) << line;

    auto grid = CSVUtil::SplitCsvGrid("a,b,c\n\"say \"\"hi\"\"\",d");
    // The first index is the column and the second the row. There is one column more than the
    // longest line has fields, and each column checked has one row more than there are lines.
    ASSERT_EQ(grid.size(), 4u);
    ASSERT_EQ(grid[0].size(), 3u);
    EXPECT_EQ(grid[0][1], R"(say "hi")");
    // The second line has two fields, so its third cell is empty rather than an empty string.
    EXPECT_EQ(grid[2][1], std::nullopt);
    CSVUtil::DebugOutputGrid(grid);
    // The spare column and row are not printed, and the missing cell leaves nothing before its
    // bar.
    EXPECT_EQ(Logged(), "a|b|c|\nsay \"hi\"|d||\n\n");
}

TEST_F(TextsTest, RewardsAreDrawnAndWritten) {
    WeightedList list{{{{"coins", 5}, 0}, {{"leaves", 1}, 0}, {{"moves", 3}, 5}}};
    // These draws cover both ends of the range and its middle; entries with a weight of 0 must not
    // come up even at the ends.
    engine::Random->Script({0, 1, 0.5f});
    for (int i = 0; i < 3; i++) EXPECT_EQ(list.Pick()->Id, "moves");
    EXPECT_FALSE(WeightedList().Pick());

    using Item = SerializedRedeemableItem;
    // Without a number after the colon the count is 1, spaces around the number don't matter, and
    // whatever follows a second colon is ignored. Text without a colon gives no item.
    for (auto& [text, item] : {std::pair<const char*, std::optional<Item>>{"coins:250", Item{"coins", 250}},
                               {"coins: -2 ", Item{"coins", -2}},
                               {"coins:", Item{"coins", 1}},
                               {"a:5:9", Item{"a", 5}},
                               {"coins", {}},
                               {"", {}}})
        EXPECT_EQ(Item::FromColonSeparatedString(text), item) << text;
    EXPECT_EQ((Item{"BOMB", 3}.ColonSeparatedString()), "BOMB:3");
}

TEST_F(TextsTest, TheShippedManifestsNameTheirBundles) {
    engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
    auto assets = CGUtil::FromJson<InternalAssetManifest>("AssetManifest");
    auto bundles = CGUtil::FromJson<InternalBundleManifest>("BundleManifest");
    // The test stops here if a manifest is missing, since both are dereferenced below; an empty
    // list would leave the loop nothing to check.
    ASSERT_TRUE(assets && bundles && !assets->assetList.empty());
    for (auto& asset : assets->assetList) {
        auto bundle = std::ranges::find(bundles->bundleList, asset.BundleName, &InternalBundleInfo::Name);
        // This has to end the test, because the next check reads through the iterator.
        ASSERT_NE(bundle, bundles->bundleList.end()) << asset.AssetName;
        EXPECT_TRUE(bundle->IsResident());
    }
}

TEST_F(TextsTest, AccentsShowWhatWasTranslated) {
    Write("Terms/English.json", R"({"ask": "Question %v0?"})");
    EXPECT_EQ(Localizer::Key("ask", {"1"}), "Question 1?");
    *Internationalizer::InternalizationEnabled = true;
    // The vowels, the "n" and the question mark are exchanged, while the argument still lands in
    // its place. Plain letters on the screen thus give away a text that didn't come through here.
    EXPECT_EQ(Localizer::Key("ask", {"1"}), "Qúéstíóñ 1¿");
}
}
