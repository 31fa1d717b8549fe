/*
 * Fills two columns with level buttons, keeps them in step with the level open in the editor, and
 * opens another one by click or arrow key. PopulateLevelButtons makes the buttons through Build,
 * and each button draws its search words from the text of its file. Choosing goes through
 * OnLevelSelected, which imports the level and then has Highlight mark its button and scroll to
 * it. Search results and the two selected indexes are positions in the columns, so whatever
 * reorders a column must renew them.
 */
#include "tools/editors/playtest/level_list.h"
#include "app/config/animals/animal_config.h"
#include "app/config/levels_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/text/localizer.h"
#include "engine/input/input.h"
#include "engine/platform/files.h"
#include "engine/render/text/label.h"
#include "tools/editors/editor_panel.h"
#include "tools/editors/level/file_browser.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/level_editor_controller.h"
#include "tools/editors/panels/place_panels.h"
#include "tools/editors/playtest/level_tags.h"

static const Register<EditorLevelButton> button("EditorLevelButton");
static const Register<LevelBtnsPanel> panel("LevelBtnsPanel");

// ---------------------------------------------------------------------- The words of a level

static void Add(std::vector<std::string>& tags, std::span<const std::string_view> words) {
    tags.insert(tags.end(), words.begin(), words.end());
}

// Runs again when the level is opened, so the tags of the earlier text are cleared first. A text
// that gives no level leaves the button with the ring shown and without tags.
void EditorLevelButton::ShowLevel(const std::string& json) {
    auto file = LevelFile::Read(json, Object().Name());
    MyLevel = file ? file->Level() : nullptr;
    if (auto ring = Object().Child("Wrong")) ring->SetActive(!MyLevel);
    MyTags.clear();
    if (!MyLevel) return;
    LevelType = MyLevel->GetLevelModeName();
    PopulateLevelTags();
    PopulateBlockTags(json);
    OtherTags();
}
// The kinds add up: a long level with a companion gets both sets of words. With a companion path,
// the rival path decides between the path words and the race words, so a level never gets both of
// these.
void EditorLevelButton::PopulateLevelTags() {
    if (!MyLevel) return;
    auto add = [this](const char* kind) { Add(MyTags, LevelTags::WordsOf(LevelTags::LevelTagData(), kind)); };
    if (MyLevel->IsLongLevel) add(LevelTags::TAG_FOCAL_LEVEL);
    if (MyLevel->InfinitePath) MyTags.emplace_back(LevelSearcher::InfinitePath);
    auto* board = MyLevel->BoardModel.get();
    if (!board || board->Walkers.CompanionPath.empty()) return;
    add(board->Walkers.RivalPath.empty() ? LevelTags::TAG_PATH_LEVEL : LevelTags::TAG_RACE_LEVEL);
}
// Looks for each key as plain text anywhere in the file, without parsing it. A level that contains
// "rocket" gets "butterfly" once, however often the rocket occurs. Words shared by several
// entries, such as "line", can come more than once.
void EditorLevelButton::PopulateBlockTags(std::string_view levelJson) {
    for (auto& entry : LevelTags::BlockTagData())
        if (levelJson.find(entry.key) != levelJson.npos) Add(MyTags, entry.words);
}
void EditorLevelButton::OtherTags() {
    if (!MyLevel) return;
    auto config = AnimalConfig::instance();
    for (auto& name : MyLevel->SuggestedAnimals) {
        MyTags.push_back(name);
        // Some have no name that players read.
        if (auto key = config ? config->GetLocKey(name) : ""; !key.empty()) MyTags.push_back(Localizer::Key(key));
    }
}

// ---------------------------------------------------------------------- The columns

void LevelBtnsPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(ButtonTemplate, SearchTool, LoadLevelBrowser, Content, NoFiles);
    fields("OnReverseLevelOrder", &LevelBtnsPanel::OnReverseLevelOrder);
    fields("OnLoadLevelButtonPressed", &LevelBtnsPanel::OnLoadLevelButtonPressed);
}

void LevelBtnsPanel::OnStart() {
    PopulateLevelButtons("");
    // It scrolls there, which needs the layout.
    After(0, [this] { HighlightOpened(); });
    Editing->Changed.Register(this, &LevelBtnsPanel::OnLevelChanged);
    Editing->LevelReplaced.Register(this, &LevelBtnsPanel::MarkOpened);
    if (!SearchTool) return;
    SearchTool->SetSearchSpace(_levels);
    SearchTool->LevelSearchDoneEvent.Register(this, &LevelBtnsPanel::ShowSearchResults);
}
// Each registration made in OnStart needs its counterpart here, or the events would go on calling
// a panel that is gone.
void LevelBtnsPanel::OnDestroyed() {
    Editing->Changed.UnRegister(this, &LevelBtnsPanel::OnLevelChanged);
    Editing->LevelReplaced.UnRegister(this, &LevelBtnsPanel::MarkOpened);
    if (SearchTool) SearchTool->LevelSearchDoneEvent.UnRegister(this, &LevelBtnsPanel::ShowSearchResults);
}

// A new level was saved for the first time.
void LevelBtnsPanel::OnLevelChanged() {
    // A project level that already has its button needs no rebuild, so ordinary edits end here.
    if (!Editing->File.IsInProject() || ButtonOfOpened()) return;
    PopulateLevelButtons("");
    if (SearchTool) SearchTool->OnInput();
    HighlightOpened();
}

// Compares names within one column only, because a project level and a local one may have the same
// name. Null when the opened level has no button, for example while it is new.
Ref<SceneObject> LevelBtnsPanel::ButtonOfOpened() const {
    auto& file = Editing->File;
    auto& column = file.IsInProject() ? _levels : _local;
    auto found = std::ranges::find_if(column, [&](auto& each) { return each && each->Name() == file.Name(); });
    return found == column.end() ? nullptr : *found;
}
void LevelBtnsPanel::MarkOpened() { Mark(ButtonOfOpened()); }
void LevelBtnsPanel::HighlightOpened() { Highlight(ButtonOfOpened()); }

// Rebuilds both columns from nothing. Nothing is marked as open afterwards, so OnStart and
// OnLevelChanged follow it with HighlightOpened.
void LevelBtnsPanel::PopulateLevelButtons(std::string_view filter) {
    auto levels = LevelsResourceManager::GetLevelsJsonCompressedAsCached();
    for (auto* column : {&_levels, &_local}) {
        for (auto& each : *column)
            if (each) engine::Destroy(each);
        column->clear();
    }
    // The old indexes pointed at buttons that were just destroyed.
    _selected = _localSelected = -1;
    auto passes = [&](const std::string& name) { return name.find(filter) != name.npos; };
    for (auto& [name, level] : Editing->LocalLevels)
        if (passes(name)) Build(name, *level.GetJson(), true);
    for (auto& level : levels)
        if (passes(level.Name())) Build(level.Name(), *level.GetJson(), false);
    Arrange(_local, true);
    Arrange(_levels, false);
    if (NoFiles) NoFiles->SetActive(_local.empty());
    // The search answers with indexes into _levels, so it must know the new list.
    if (SearchTool) SearchTool->SetSearchSpace(_levels);
}

// Appends one button without placing it; the caller runs Arrange when all are made. If the button
// can't be made or has no EditorLevelButton, the column just stays one shorter.
void LevelBtnsPanel::Build(const std::string& name, const std::string& json, bool local) {
    auto made = Content ? engine::Instantiate(ButtonTemplate, &Content->Object(), name) : nullptr;
    auto level = made ? made->Find<EditorLevelButton>() : nullptr;
    if (!level) return;
    level->ShowLevel(json);
    if (auto label = made->FindBelow<engine::Label>()) label->SetText(name);
    // The click comes long after Build has returned, so the lambda keeps its own copies of the
    // name and the button.
    if (auto press = made->Find<engine::Button>())
        press->Clicked.Register(this, [this, name, local, made] { OnLevelSelected(name, local, made); });
    (local ? _local : _levels).push_back(made);
}

// Only shown buttons take a row, so search results close up without gaps. The first three rows lie
// at -30, -75 and -120; the local column is at x = -72 and the project column at 72.
void LevelBtnsPanel::Arrange(const Buttons& buttons, bool local) {
    int shown = 0;
    for (auto& each : buttons) {
        if (!each || !each->Active()) continue;
        if (auto rect = each->Find<engine::UIRect>())
            rect->SetPosition({local ? -X_OFFSET : X_OFFSET, -BUTTON_GAP - BUTTON_HEIGHT * float(shown)});
        shown++;
    }
    FitContent();
}
// Takes the longer column and counts hidden buttons too, so a search doesn't shrink the content.
// With 20 buttons the height is 15 + 45 * 20 = 915.
void LevelBtnsPanel::FitContent() {
    auto count = std::max(_levels.size(), _local.size());
    if (Content) Content->SetSize({Content->Size().x, BUTTON_GAP / 2 + BUTTON_HEIGHT * float(count)});
}

// The place is a distance from the top of the content, while the view wants 1 for the top and 0
// for the bottom. With content 1000 high, a view of 400 and scale 1, 600 is hidden, so place 150
// gives 1 - 150 / 600 = 0.75. Content that fits entirely stays at the top.
void LevelBtnsPanel::Scroll(float place) {
    auto view = Content ? Content->Object().FindAbove<engine::ScrollView>() : nullptr;
    if (!view) return;
    // The view's height is divided by the content's scale to bring both into the units of the
    // content.
    float hidden = Content->Size().y - (view->View() ? view->View()->Size().y / Content->Object().LocalScale().y : 0);
    view->SetVerticalPosition(hidden > 0 ? std::clamp(1 - place / hidden, 0.f, 1.f) : 1);
}

// ---------------------------------------------------------------------- Choosing one

void LevelBtnsPanel::OnLevelSelected(const std::string& name, bool local, const Ref<SceneObject>& chosen) {
    // Everything is captured by value, because WhenSettled may run this after the caller's
    // references have ended.
    auto open = [this, name, local, chosen] {
        bool isThere = local ? Editing->ImportLocalLevel(name) : Editing->ImportLevelCompressed(name);
        // A failed import leaves the earlier mark and scroll position alone.
        if (!isThere) return;
        // Somebody may have changed its file since it was listed.
        if (auto level = chosen ? chosen->Find<EditorLevelButton>() : nullptr) level->ShowLevel(Editing->File.Text());
        auto scaling = engine::FindObject("ScalingPanel");
        if (auto view = scaling ? scaling->Find<ScalingPanel>() : nullptr) view->ResetCameraPos();
        Highlight(chosen);
    };
    if (auto editor = engine::FindComponent<LevelEditorController>())
        editor->WhenSettled(open);
    else
        open();
}

// The chosen button is the only one that can't be pressed. Without a chosen one, all can be.
void LevelBtnsPanel::Mark(const Ref<SceneObject>& chosen) {
    for (auto* column : {&_levels, &_local})
        for (auto& each : *column)
            if (auto press = each ? each->Find<engine::Button>() : nullptr) press->SetInteractable(each != chosen);
    auto place = [&](const Buttons& column) {
        auto found = std::ranges::find(column, chosen);
        return found == column.end() ? -1 : int(found - column.begin());
    };
    // At most one of the two indexes is set for a chosen button, and the arrow keys read from them
    // which column is the present one.
    _selected = place(_levels);
    _localSelected = place(_local);
}
// A missing or hidden button changes nothing, not even the mark. Row 10 lies at -480, so it
// scrolls to 480 - 135 = 345, where row 7 begins.
void LevelBtnsPanel::Highlight(const Ref<SceneObject>& chosen) {
    if (!chosen || !chosen->Active()) return;
    Mark(chosen);
    // Three rows stand above it.
    if (auto rect = chosen->Find<engine::UIRect>()) Scroll(-rect->Position().y - 3 * BUTTON_HEIGHT);
}

// Takes indexes into _levels as last given to SetSearchSpace. Local levels aren't searched and
// stay shown.
void LevelBtnsPanel::ShowSearchResults(const std::vector<int>& found) {
    Scroll(0);
    for (std::size_t i = 0; i < _levels.size(); i++)
        if (_levels[i]) _levels[i]->SetActive(std::ranges::find(found, int(i)) != found.end());
    Arrange(_levels, false);
}

void LevelBtnsPanel::OnReverseLevelOrder() {
    for (auto [column, selected] : {std::pair(&_levels, &_selected), {&_local, &_localSelected}}) {
        std::ranges::reverse(*column);
        // The opened level keeps its mark at the mirrored place: in a column of 10, index 2
        // becomes 7. The value -1 stays.
        if (*selected >= 0) *selected = int(column->size()) - 1 - *selected;
    }
    // Without the reversed list, the next results would point at the wrong buttons.
    if (SearchTool) SearchTool->SetSearchSpace(_levels);
    Arrange(_levels, false);
    Arrange(_local, true);
    Scroll(0);
}

// ---------------------------------------------------------------------- The arrow keys

bool LevelBtnsPanel::IsInFront() const {
    auto page = engine::FindObject("ImportPanel");
    auto parent = page ? page->Parent() : nullptr;
    return parent && page->SiblingIndex() == parent->ChildCount() - 1;
}

void LevelBtnsPanel::OnUpdate() {
    auto& input = *engine::Input;
    // The cheap test for pressed keys comes first, so the search for the page by name is skipped
    // in frames without one.
    if (input.Pressed().empty() || !IsInFront() || EditorFields::IsTyping()) return;
    if (input.WasPressed(engine::Key::Down)) Go(1);
    if (input.WasPressed(engine::Key::Up)) Go(-1);
    if (input.WasPressed(engine::Key::Left) || input.WasPressed(engine::Key::Right)) SwitchColumn();
}

// Starts from the opened level and takes the next shown button in that direction, passing over
// hidden ones. At the end of the column, or with nothing selected, it does nothing.
void LevelBtnsPanel::Go(int step) {
    bool local = _selected < 0;
    auto& column = local ? _local : _levels;
    int from = local ? _localSelected : _selected;
    if (from < 0) return;
    for (int i = from + step; i >= 0 && i < int(column.size()); i += step)
        if (auto& next = column[std::size_t(i)]; next && next->Active())
            return OnLevelSelected(next->Name(), local, next);
}

// Opens the level beside the present one in the other column. It needs a selected level on this
// side and at least one button on the other.
void LevelBtnsPanel::SwitchColumn() {
    bool toLocal = _selected >= 0 && !_local.empty();
    if (!toLocal && (_localSelected < 0 || _levels.empty())) return;
    auto& column = toLocal ? _local : _levels;
    // A shorter column limits the row: from row 8 into a column of 5 it starts at row 4.
    int place = std::min(toLocal ? _selected : _localSelected, int(column.size()) - 1);
    auto isShown = [&](int i) { return column[std::size_t(i)] && column[std::size_t(i)]->Active(); };
    int found = place;
    while (found >= 0 && !isShown(found)) found--;
    // Nothing is shown at that row or above it, so the search goes downwards. If that fails too,
    // found ends at the column's size.
    if (found < 0)
        for (found = place; found < int(column.size()) && !isShown(found);) found++;
    // An opened one marks itself. Whoever keeps the present level goes on from there.
    if (found < int(column.size()))
        return OnLevelSelected(column[std::size_t(found)]->Name(), toLocal, column[std::size_t(found)]);
    (toLocal ? _localSelected : _selected) = place;
    (toLocal ? _selected : _localSelected) = -1;
}

// ---------------------------------------------------------------------- Levels from other files

std::string LevelBtnsPanel::GetFileName(std::string_view path) {
    auto slash = path.rfind('/');
    if (slash == path.npos) return std::string(path);
    auto name = path.substr(slash + 1);
    // Cuts at the first dot of the name, so "a.b.json" in a folder becomes "a".
    return std::string(name.substr(0, name.find('.')));
}

void LevelBtnsPanel::OnLoadLevelButtonPressed() {
    if (!LoadLevelBrowser) return;
    LoadLevelBrowser->OpenFileBrowser(
        LoadLevelBrowser->DefaultPath(), [this](std::vector<std::string> paths) { LoadFiles(std::move(paths)); },
        [this] { Log::Debug(this, "File browser window closed"); }, {".json"});
}

// Adds what can be read and collects the failures into one message at the end, so a bad file
// doesn't stop the others. A name that is already listed is skipped with a warning, and the first
// level stays.
void LevelBtnsPanel::LoadFiles(std::vector<std::string> paths) {
    std::string mistakes;
    for (auto& path : FileBrowser::FilesOf(paths, ".json")) {
        auto name = GetFileName(path);
        if (Editing->LocalLevels.contains(name)) {
            Log::Warning(this, "A local level with name '" + name + "' already exists");
            continue;
        }
        auto text = engine::Files->Read(path);
        // This reason holds when the file itself can't be read; LevelFile::Read gets the same
        // string for its own reason.
        std::string why = path + " can't be read";
        if (text && LevelFile::Read(*text, name, &why)) {
            // Build has to come first, because the next line moves the text away.
            Build(name, *text, true);
            Editing->LocalLevels.emplace(name, CachedLevel(name, std::move(*text)));
        } else {
            mistakes += why + "\n";
        }
    }
    if (!mistakes.empty()) Editing->Message.Invoke("Some files can't be opened:\n" + mistakes);
    // Sorting moves buttons to other indexes, so MarkOpened finds the opened one again. It also
    // puts a reversed column back into ascending order.
    std::ranges::sort(_local, {}, [](auto& each) { return each ? each->Name() : ""; });
    MarkOpened();
    Arrange(_local, true);
    if (NoFiles) NoFiles->SetActive(_local.empty());
}
