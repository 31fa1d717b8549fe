/*
 * Checks that labels show the text of their term in the current language. The fixture writes two
 * small term files and builds a menu with an active entry, an inactive one and one without a term.
 * The tests switch the language, wake objects or set a term, and then read the labels in order,
 * hidden ones included.
 */
#include "core/text/localize.h"
#include "core/text/script_localization.h"
#include "engine/render/text/label.h"
#include "tests/engine/scene/content_folder.h"

namespace {

class LocalizeTest : public ContentFolderTest {
protected:
    LocalizeTest() {
        Write("Terms/English.json", R"({"yes": "Yes", "no": "No"})");
        Write("Terms/German.json", R"({"yes": "Ja", "no": "Nein"})");
        menu = engine::Instantiate(Template::Read(R"({
            "children": [
                {"name": "Yes", "Label": {}, "Localize": {"Term": "yes"}},
                {"name": "No", "active": false, "Label": {"Text": "?"}, "Localize": {"Term": "no"}},
                {"name": "Name", "Label": {"Text": "Leo"}, "Localize": {}},
            ],
        })",
                                                  "Menu.template"));
    }
    std::string Texts() {
        std::string texts;
        for (auto& label : menu->FindAllBelow<engine::Label>(Self::Skip, Hidden::Include)) texts += label->Text() + " ";
        return texts;
    }
    Ref<SceneObject> menu;
};

TEST_F(LocalizeTest, LabelsFollowTheLanguage) {
    EXPECT_EQ(Texts(), "Yes ? Leo ");
    ScriptLocalization::SetCurrentLanguage("German");
    // The inactive entry has not been awake yet, so it still shows the "?" of its template.
    EXPECT_EQ(Texts(), "Ja ? Leo ");
    menu->Child("No")->SetActive(true);
    EXPECT_EQ(Texts(), "Ja Nein Leo ");
    menu->Child("No")->SetActive(false);
    ScriptLocalization::SetCurrentLanguage("English");
    // A sleeping entry misses the switch and keeps "Nein" until it is activated again.
    EXPECT_EQ(Texts(), "Yes Nein Leo ");
    menu->Child("No")->SetActive(true);
    menu->Child("Name")->Find<Localize>()->SetTerm("no");
    EXPECT_EQ(Texts(), "Yes No No ");
    EXPECT_EQ(Logged(), "");
}

// Scripts that the font can't join or reverse are fixed here.
TEST_F(LocalizeTest, ALabelMayBeFixedAfterEachText) {
    auto label = menu->Child("Yes")->Find<engine::Label>();
    menu->Child("Yes")->Find<Localize>()->Localized.Register(label, [label] { label->SetText("<" + label->Text()); });
    ScriptLocalization::SetCurrentLanguage("German");
    // The callback runs after the new text is set; a "<" put there earlier would have been
    // overwritten by "Ja".
    EXPECT_EQ(label->Text(), "<Ja");
}
}
