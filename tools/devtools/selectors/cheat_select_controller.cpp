/*
 * Fills a menu with buttons copied from two template buttons, and folds and filters them by
 * chapter. _chapterButtons holds the heads and _buttons the entries, and one index stands for the
 * same chapter in both. Begin locks the camera and listens to the filter, and Close unlocks it
 * again. Resize counts what has been added, so it belongs after the last AddChapter or AddEntry.
 */
#include "tools/devtools/selectors/cheat_select_controller.h"
#include "core/util/objects.h"
#include "core/util/text.h"
#include "engine/base/text.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"

static const Register<CheatSelectController> registered("CheatSelectController");

void CheatSelectController::Describe(Fields& fields) {
    ENGINE_FIELDS(Title, DefaultButton, ChapterButton, ContentRT, FilterInput);
    fields("Close", &CheatSelectController::CloseMenu);
}

// Takes only the references to the widgets, not the buttons already made. It has to come before
// Begin, which uses Title and FilterInput.
void CheatSelectController::TakeOver(const CheatSelectController& other) {
    Title = other.Title;
    DefaultButton = other.DefaultButton;
    ChapterButton = other.ChapterButton;
    ContentRT = other.ContentRT;
    FilterInput = other.FilterInput;
}

void CheatSelectController::Begin(const std::string& menuName) {
    CGUtil::SetText(Title, menuName);
    CameraManager->Lock(true);
    if (FilterInput) FilterInput->Changed.Register(this, [this](const std::string&) { OnFilterUpdated(); });
}
void CheatSelectController::Close() { CameraManager->Lock(false); }
void CheatSelectController::CloseMenu() {
    Close();
    MenuManager->PopMenu(&Object());
}

// ---------------------------------------------------------------------- What is in it

static Ref<engine::Label> TextOf(const Ref<engine::Button>& button) {
    // Hidden labels are included because the filter also reads entries that are hidden at the
    // moment. Without that they would count as having no label and never come back.
    return button ? button->Object().FindBelow<engine::Label>(Self::Include, Hidden::Include) : nullptr;
}

Ref<engine::Button> CheatSelectController::Copy(const Ref<engine::Button>& from, const std::string& text) {
    if (!from) return {};
    auto copy = engine::Copy(&from->Object(), from->Object().Parent());
    // The template may be switched off by SetPrefabButtonsActive, and its copy should show
    // regardless.
    copy->SetActive(true);
    Ref<engine::Button> button = copy->Find<engine::Button>();
    CGUtil::SetText(TextOf(button), text);
    return button;
}

void CheatSelectController::AddChapter(bool isShown) {
    // The number is read before either list grows. showChapter later uses it as an index into
    // both.
    int number = Chapters();
    auto head = Copy(ChapterButton, "<Chapter " + std::to_string(number) + ">");
    if (head) head->Clicked.Register(this, [this, number] { showChapter(number); });
    CGUtil::SetActive(head, isShown);
    // An empty head is stored as well, so that both lists keep the same length.
    _chapterButtons.push_back(head);
    _buttons.emplace_back();
}
void CheatSelectController::AddEntry(const std::string& name, Press press) {
    // A menu without chapters gets one list without a head, which is why other methods check the
    // two sizes separately. If there are chapters, the first must be added before any entry, or
    // heads and lists no longer match.
    if (_buttons.empty()) _buttons.emplace_back();
    auto button = Copy(DefaultButton, name);
    if (button) button->Clicked.Register(this, [name, press = std::move(press)] { press(name); });
    _buttons.back().push_back({.btn = button});
}

// The brackets of its head point inwards or outwards by turns.
static void TurnBrackets(const Ref<engine::Button>& head) {
    auto label = TextOf(head);
    if (!label) return;
    std::string text = label->Text();
    // Both places are found before either is changed. In "<Chapter 2>" they are 0 and 10; a search
    // for '>' after the first change would find 0.
    auto left = text.find('<'), right = text.find('>');
    if (left != text.npos) text[left] = '>';
    if (right != text.npos) text[right] = '<';
    label->SetText(text);
}

void CheatSelectController::showChapter(int chapter) {
    auto index = std::size_t(chapter);
    if (index < _chapterButtons.size()) TurnBrackets(_chapterButtons[index]);
    if (index >= _buttons.size()) return;
    // Each entry flips its own state. Those the filter has ruled out stay hidden.
    for (auto& entry : _buttons[index])
        if (entry.btn && !entry.filtered) entry.btn->Object().SetActive(!entry.btn->Object().Active());
}

void CheatSelectController::Resize() {
    constexpr float row = 46;
    std::size_t rows = _chapterButtons.size();
    // Hidden rows count too: 2 heads and 10 entries give 12 rows, or a height of 552.
    for (auto& chapter : _buttons) rows += chapter.size();
    if (ContentRT) ContentRT->SetSize({ContentRT->Size().x, float(rows) * row});
}

void CheatSelectController::SetPrefabButtonsActive(bool active) {
    for (auto& button : {DefaultButton, ChapterButton}) CGUtil::SetActive(button, active);
}
// Call this after the last button is added, since Copy needs the templates.
void CheatSelectController::ClearPrefabs() {
    for (auto& button : {DefaultButton, ChapterButton})
        if (button) engine::Destroy(&button->Object());
}
void CheatSelectController::ClearButtons() {
    for (auto& chapter : _buttons)
        for (auto& entry : chapter)
            if (entry.btn) engine::Destroy(&entry.btn->Object());
    for (auto& head : _chapterButtons)
        if (head) engine::Destroy(&head->Object());
    _buttons.clear();
    _chapterButtons.clear();
}

// ---------------------------------------------------------------------- Searching

void CheatSelectController::OnFilterUpdated() {
    std::string wanted = FilterInput ? engine::ToLower(FilterInput->Text()) : "";
    for (std::size_t i = 0; i < _buttons.size(); i++) {
        bool isAnyShown = false;
        for (auto& entry : _buttons[i]) {
            auto label = TextOf(entry.btn);
            // The result is kept in the entry so that showChapter can respect it. A match is shown
            // even if its chapter was folded.
            entry.filtered = !label || !CGUtil::Contains(engine::ToLower(label->Text()), wanted);
            CGUtil::SetActive(entry.btn, !entry.filtered);
            isAnyShown |= !entry.filtered;
        }
        if (i < _chapterButtons.size()) CGUtil::SetActive(_chapterButtons[i], isAnyShown);
    }
    if (ContentRT) ContentRT->SetPosition({0, 0});
}
