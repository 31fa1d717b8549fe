/*
 * Lets a designer put together the goals of a level in rows and writes them into the level
 * definition. OnStart fills two grids with a button for each type and each colour that the
 * template offers. Pressing a button in a row remembers it and opens the matching grid, and the
 * choice made there becomes that button's text. The texts are the only store until OnSaveGoals
 * reads them back, adds the popsicles of the board and records the change.
 */
#include "tools/editors/panels/recipe_panel.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/board_model.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/level_editing.h"

static const Register<RecipeModePanel> registered("RecipeModePanel");

// The names tie the code to the children of a row in the scene. The dash marks an unset choice,
// and OnSaveGoals skips rows that still show it where a choice is needed.
static constexpr auto typeButton = "TypeSelectBtn", colorButton = "ColorSelectBtn", notSet = "-";

void RecipeModePanel::Describe(Fields& fields) {
    ENGINE_FIELDS(Goal1, Goal2, Goal3, Goal4, TypeSelector, ColorSelector, ChoiceButton);
    fields("OnTypeSelectPressed", &RecipeModePanel::OnTypeSelectPressed);
    fields("OnDelete", &RecipeModePanel::OnDelete);
    fields("OnSaveGoals", &RecipeModePanel::OnSaveGoals);
}

void RecipeModePanel::OnStart() {
    Offer(Editing->EditorTemplate.BlockTypeGoals, TypeSelector, &RecipeModePanel::OnTypeBtnClicked);
    Offer(Editing->EditorTemplate.BlockColorGoals, ColorSelector, &RecipeModePanel::OnColorBtnClicked);
}

// The method pointer decides whether a button sets a type or a colour. Each handler keeps its own
// copy of the name, so it doesn't depend on the list after this call.
void RecipeModePanel::Offer(const std::vector<std::string>& names, const Ref<SceneObject>& grid,
                            void (RecipeModePanel::*choose)(const std::string&)) {
    for (auto& name : names) {
        auto button = engine::Instantiate(ChoiceButton, grid, name);
        if (!button) return;
        // The search takes in hidden objects, so the label is found even while it is switched off.
        if (auto label = button->FindBelow<engine::Label>(Self::Skip, Hidden::Include)) label->SetText(name);
        if (auto press = button->Find<engine::Button>())
            press->Clicked.Register(this, [this, choose, name] { (this->*choose)(name); });
    }
}

// ---------------------------------------------------------------------- A row

static Ref<engine::Label> LabelOf(const Ref<SceneObject>& button) {
    return button ? button->FindBelow<engine::Label>(Self::Skip, Hidden::Include) : nullptr;
}
// A missing row, button or label reads like an unset one, so the caller needs no checks of its
// own.
static std::string TextOf(const Ref<SceneObject>& row, const char* button) {
    auto label = row ? LabelOf(row->Child(button)) : nullptr;
    return label ? label->Text() : notSet;
}
static Ref<engine::TextField> CountOf(const Ref<SceneObject>& row) {
    auto field = row ? row->Child("InputField") : nullptr;
    return field ? field->Find<engine::TextField>() : nullptr;
}

// Only a button named ColorSelectBtn opens the colours, and any other opens the types. One grid is
// hidden as the other appears, so a choice can't go to the wrong kind of button.
void RecipeModePanel::OnTypeSelectPressed(const Ref<SceneObject>& button) {
    currentSelector = button;
    bool isColor = button && button->Name() == colorButton;
    if (TypeSelector) TypeSelector->SetActive(!isColor);
    if (ColorSelector) ColorSelector->SetActive(isColor);
}

// Without a remembered button no text changes, but the grid still closes.
void RecipeModePanel::Choose(const std::string& name, const Ref<SceneObject>& grid) {
    if (auto label = LabelOf(currentSelector)) label->SetText(name);
    if (grid) grid->SetActive(false);
}

// Clears only what the row shows. The goals of the level change at the next OnSaveGoals.
void RecipeModePanel::OnDelete(const Ref<SceneObject>& button) {
    auto row = button ? button->Parent() : nullptr;
    if (!row) return;
    for (auto name : {typeButton, colorButton})
        if (auto label = LabelOf(row->Child(name))) label->SetText(notSet);
    if (auto count = CountOf(row)) count->SetSilently("");
}

// ---------------------------------------------------------------------- The goals

void RecipeModePanel::OnSaveGoals() {
    std::vector<Goal> goals;
    for (auto& row : Rows()) {
        auto type = TextOf(row, typeButton), color = TextOf(row, colorButton);
        auto kind = engine::ToLower(type);
        // These kinds need no colour. Setting it here keeps the row from being dropped for its
        // dash: "rainbow", "-" and "3" give a goal of three with the colour NONE.
        if (kind == "rainbow" || kind == "waffle") color = "NONE";
        auto field = CountOf(row);
        auto count = field ? engine::ToInteger(field->Text()) : std::nullopt;
        // Drops a row whose count can't be read or is too large for the int below, such as
        // 3000000000, and one with an unset choice. Ice is left out whatever its count.
        if (!count || std::abs(*count) > INT32_MAX || type == notSet || color == notSet || kind == "ice") continue;
        // A text that names no enum value falls back to RED or MATCH, so the row still gives a
        // goal.
        goals.push_back({Goal::GoalTypes::Break, engine::EnumOf<BlockColors>(color).value_or(BlockColors::RED),
                         engine::EnumOf<BlockTypes>(type).value_or(BlockTypes::MATCH), int(*count), 0});
    }
    // The popsicle goal is taken from the board and not from a row, so its count matches what the
    // board holds at the time of saving.
    auto& popsicles = Editing->Board().Popsicles;
    if (popsicles.HasPopsicles())
        goals.push_back(
            {Goal::GoalTypes::Collect, BlockColors::NONE, BlockTypes::POPSICLE, popsicles.NumPopsicles(), 0});
    Editing->LevelDef->Goals = goals;
    Log::Debug(this, "Added {0} Goals", int(goals.size()));
    // Comes after the goals are in the level, so that the record holds them.
    Editing->Record();
}
