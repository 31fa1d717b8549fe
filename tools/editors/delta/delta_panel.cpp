/*
 * Compares two sets of level files and hands on the result as one delta text. Both ways in, chosen
 * files and a git tag, end in generateDeltaAndScreenshots, which either opens the complete dialog
 * at once or lets the ScreenshotDirector take pictures first. Taking pictures leaves the editor,
 * so the delta and its log are put into the global run, where OnStart finds them again. Steps that
 * read files or call git for a delta run inside TryTo, which turns an exception into a message for
 * the user.
 */
#include "tools/editors/delta/delta_panel.h"
#include "app/config/levels_resource_manager.h"
#include "core/constants/state_keys.h"
#include "core/log/assert.h"
#include "core/util/json.h"
#include "core/util/text.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "engine/platform/services.h"
#include "engine/render/text/label.h"
#include "services/client/qubo_client.h"
#include "services/service_manager.h"
#include "tools/editors/delta/screenshot_director.h"
#include "tools/editors/level/file_browser.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/spawner_maker.h"
#include "tools/editors/playtest/level_list.h"
#include "tools/editors/tutorial/tutorial_panel.h"
#include <cmath>

using ozm::git::GitWrapper;

static const Register<DeltaPanel> registered("DeltaPanel");

static constexpr auto EMPTY_DELTA_JSON = "[]", LEVEL_DIRECTORY = "/JsonCompressed";

namespace {
// What the panel needs again when the editor comes back from photographing.
struct Run {
    // Set just before the pictures are taken and cleared by the next OnStart, so the complete
    // dialog reopens by itself once only.
    bool isReturningFromScreenshots = false;
    // Filled only for the way through the pictures. OnStart moves it into _delta and leaves an
    // empty text behind.
    std::string persistingDelta;
    // This and the log are replaced by each new delta but not cleared by OnStart, so the title and
    // the changelog are still right after the return.
    bool hasFailures = false;
    std::vector<std::string> log;
};
constinit Global<Run> run;
}

void DeltaPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(Panel, DeltaErrorPopup, DeltaProgressPopup, DeltaCompletePopup, ChooseTagPopup, DeltaLogPopup,
                  OriginalFolderDeltaText, NewFolderDeltaText, TagDeltaText, FolderDeltaButton, TagDeltaButton,
                  DevButton, StagingButton, LoadLevelBrowser, MakeScreenshotsToggle);
    fields("Open", &DeltaPanel::Open);
    fields("Close", &DeltaPanel::Close);
    fields("OnChooseOriginalLevelsPressed", &DeltaPanel::OnChooseOriginalLevelsPressed);
    fields("OnChooseNewLevelsPressed", &DeltaPanel::OnChooseNewLevelsPressed);
    fields("OnChooseTagPressed", &DeltaPanel::OnChooseTagPressed);
    fields("OnCreateFolderDeltaPressed", &DeltaPanel::OnCreateFolderDeltaPressed);
    fields("OnCreateTagDeltaPressed", &DeltaPanel::OnCreateTagDeltaPressed);
    fields("OnUploadToDevPressed", &DeltaPanel::OnUploadToDevPressed);
    fields("OnUploadToStagingPressed", &DeltaPanel::OnUploadToStagingPressed);
    fields("OnViewChangelogPressed", &DeltaPanel::OnViewChangelogPressed);
    fields("TakeScreenshot", &DeltaPanel::TakeScreenshot);
}

// A button that isn't connected is passed over, so callers needn't check for null.
static void Enable(const Ref<engine::Button>& button, bool isUsable) {
    if (button) button->SetInteractable(isUsable);
}

void DeltaPanel::OnStart() {
    // Without a configuration, or without one of the two entries, the address stays empty and its
    // upload button is switched off below.
    if (auto config = JsonLoadingUtil::LoadServerConfig()) {
        if (auto* address = config->Find(GameConst::SERVER_CONFIG_DEV_URL)) _adminConfigUrlDev = *address;
        if (auto* address = config->Find(GameConst::SERVER_CONFIG_STAGING_URL)) _adminConfigUrlStaging = *address;
    }
    Enable(DevButton, !_adminConfigUrlDev.empty());
    Enable(StagingButton, !_adminConfigUrlStaging.empty());
    Enable(FolderDeltaButton, false);
    Enable(TagDeltaButton, false);
    // The exchange reads and clears the flag in one step. If it stayed set, every later start
    // would open the dialog again, with an empty delta.
    if (!std::exchange(run->isReturningFromScreenshots, false)) return;
    _delta = std::exchange(run->persistingDelta, "");
    Open();
    openDeltaCompleteDialog();
}

void DeltaPanel::Complain(const std::string& text) const {
    if (DeltaErrorPopup) DeltaErrorPopup->Show(text);
}

// Covers only what the step does before it returns. Work that a step puts off, such as a callback
// after saving, runs outside of the try block.
void DeltaPanel::TryTo(const std::function<void()>& step) const {
    try {
        step();
    } catch (const std::exception& error) {
        Log::Error(this, error.what());
        Complain(error.what());
    }
}

void DeltaPanel::Open() {
    Object().SetSiblingIndex(INT32_MAX);
    if (Panel) Panel->SetActive(true);
}
void DeltaPanel::Close() {
    if (Panel) Panel->SetActive(false);
}

// ---------------------------------------------------------------------- Files

// Adds them to those that were chosen before. Of two with one name the later counts, as the panel says.
static void Load(const std::vector<std::string>& chosen, std::vector<FileLoadInfo>& files) {
    for (auto& path : FileBrowser::FilesOf(chosen, ".json")) {
        // The file is read before the older entry is erased, so if reading throws, that entry is
        // still there. The erasing must come before push_back, or it would remove the new entry as
        // well. Choosing "a/mt_6.json" and then "b/mt_6.json" leaves only the one from "b", at the
        // end of the list.
        FileLoadInfo file{path, LevelBtnsPanel::GetFileName(path), JsonLoadingUtil::LoadJsonFromFileSystem(path)};
        std::erase_if(files, [&](auto& other) { return other.FileName == file.FileName; });
        files.push_back(std::move(file));
    }
}

// Counts paths, not files: three chosen files give "(3 files)", but one folder is a single path
// and is shown by its name, however much lies in it.
static std::string Describe(const std::vector<std::string>& paths) {
    if (paths.empty()) return "Choose files/folder...";
    if (paths.size() > 1) return "(" + std::to_string(paths.size()) + " files)";
    return LevelBtnsPanel::GetFileName(paths[0]) + (FileBrowser::IsFolder(paths[0]) ? " (folder)" : "");
}

// The callback keeps a reference to the list and uses it after this method has returned. So the
// list must be a member of the panel, as both callers pass, and never a local one. The label is
// captured by value.
void DeltaPanel::Choose(std::vector<FileLoadInfo>& files, const Ref<engine::Label>& text) {
    if (!LoadLevelBrowser) return;
    LoadLevelBrowser->OpenFileBrowser(
        LoadLevelBrowser->DefaultPath(),
        [this, &files, text](const std::vector<std::string>& paths) {
            // The "::" is needed because DeltaPanel::Describe hides the free function in here. The
            // label names the latest choice only, while the list also keeps the files of earlier
            // ones.
            if (text) text->SetText(::Describe(paths));
            TryTo([&] { Load(paths, files); });
            // Reached even if loading failed, since TryTo catches the exception. One file on each
            // side is enough; whether any names match shows only when the delta is made.
            Enable(FolderDeltaButton, !OriginalDeltaFiles.empty() && !NewDeltaFiles.empty());
        },
        [this] { Log::Debug(this, "File browser window closed"); }, {".json"});
}
void DeltaPanel::OnChooseOriginalLevelsPressed() { Choose(OriginalDeltaFiles, OriginalFolderDeltaText); }
void DeltaPanel::OnChooseNewLevelsPressed() { Choose(NewDeltaFiles, NewFolderDeltaText); }

void DeltaPanel::OnCreateFolderDeltaPressed() {
    // If reading one of the files again throws, no delta is made from a mixture of old and new
    // texts, and the user sees the reason.
    TryTo([&] {
        // They may have been edited since they were chosen.
        for (auto* files : {&OriginalDeltaFiles, &NewDeltaFiles})
            for (auto& file : *files) file.Text = JsonLoadingUtil::LoadJsonFromFileSystem(file.Path);
        generateDeltaAndScreenshots(OriginalDeltaFiles, NewDeltaFiles);
    });
}

// ---------------------------------------------------------------------- A release

void DeltaPanel::OnChooseTagPressed() {
    // Asked first, because the next check runs git itself and would blame the repository if only
    // the program were missing.
    if (!GitWrapper::IsGitInstalled())
        return Complain("Git is not installed!  You must install git and clone the repository to use this feature.");
    if (!GitWrapper::IsGitDirectory(engine::Files->Content()))
        return Complain("No repository found.  You must be running the level editor from a git repository to use this "
                        "feature.");
    auto tags = GitWrapper::GetTags();
    if (!ChooseTagPopup) return;
    if (tags.empty())
        return Complain(
            "No tags were found.  If this is unexpected, check to make sure you have git installed and have "
            "the repository checked out.");
    ChooseTagPopup->Object().SetActive(true);
    ChooseTagPopup->Init(tags, [this] { TakeTag(); });
}

void DeltaPanel::TakeTag() {
    // An empty selection replaces an earlier tag too, and so turns the button off again.
    _tag = ChooseTagPopup->SelectedTag;
    Enable(TagDeltaButton, _tag.has_value());
    if (_tag && TagDeltaText) TagDeltaText->SetText(_tag->Name);
}

void DeltaPanel::OnCreateTagDeltaPressed() {
    // CreateTagDelta dereferences _tag without a check and relies on this line.
    if (!_tag) return Log::Error(this, "Tag delta button should not be interactable if there is no tag selected");
    // The popup is seen before git holds everything up.
    constexpr float aFrame = 0.033f;
    if (DeltaProgressPopup) DeltaProgressPopup->SetActive(true);
    After(aFrame, [this] {
        TryTo([this] { CreateTagDelta(); });
        // Also reached when the tag could not be checked out or an exception was thrown, as TryTo
        // catches it. Otherwise the progress popup would stay open.
        if (DeltaProgressPopup) DeltaProgressPopup->SetActive(false);
    });
}

void DeltaPanel::CreateTagDelta() {
    // A fixed folder that is emptied each time, as git clones only into one that is empty or
    // missing.
    auto folder = engine::Files->Temporary() + "/temp/";
    LevelEditorUtil::RecreateFolder(folder);
    // Checkout runs only if the clone succeeded. It gets the hash rather than the name, so a
    // branch with the same name as the tag can't be taken by mistake.
    if (!GitWrapper::Clone(folder) || !GitWrapper::Checkout(_tag->Sha, folder))
        return Complain("Error: The tag could not be checked out.");
    // The content lies at the same place in both.
    auto content = engine::Files->Content();
    // If the content is "/work/game/content" and the repository "/work", the path in it is
    // "game/content", and the old content lies in "/temp/game/content" below the temporary folder.
    auto contentThen = folder + GitWrapper::PathInRepository(content);
    // Local lists, so the files chosen for the other kind of delta are neither used nor changed.
    std::vector<FileLoadInfo> original, changed;
    Load({contentThen + LEVEL_DIRECTORY}, original);
    // Read from the working folder and not from a commit, so levels that are saved but not
    // committed count as well.
    Load({content + LEVEL_DIRECTORY}, changed);
    generateDeltaAndScreenshots(original, changed);
}

// ---------------------------------------------------------------------- The changes

// First all levels as they were, then all as they are.
static std::vector<ScreenshotLevel> PicturesOf(const std::vector<LevelDelta::Level>& levels) {
    // Levels "mt_1" and "mt_2" give four pictures: both with "(before)", then both with "(after)".
    std::vector<ScreenshotLevel> pictures;
    auto add = [&](const FileLoadInfo& file, std::string json, const char* suffix) {
        pictures.push_back({std::make_shared<CachedLevel>(file.FileName, std::move(json)), suffix});
    };
    for (auto& level : levels) add(level.Original, level.Original.Text, "(before)");
    for (auto& level : levels) {
        // The second picture is the old level with the delta laid over it, not the changed file.
        // So it shows what the delta itself brings about.
        auto delta = gs::data::JSON::Parse<gs::data::List>(level.Delta);
        add(level.Original, QuboClient::OverlayDeltaFromRawObject(delta, level.Original.Text), "(after)");
    }
    return pictures;
}

// The editor is left for that, and keeps the level with what was typed for a spawner. It keeps no tutorial that isn't
// saved.
static void WhenReadyToLeave(std::function<void()> go) {
    // If the spawner's form can't save, this ends here and go is never called.
    auto form = engine::FindComponent<SpawnerMaker>();
    if (form && !form->SaveChanges()) return;
    auto tutorial = engine::FindComponent<TutorialPanel>(Hidden::Include);
    if (!tutorial) return go();
    // From here on the panel decides when go runs, possibly long after the caller has returned. So
    // go must own what it captures.
    tutorial->WhenSaved("take the pictures", std::move(go));
}

static bool IsList(const std::string& json) {
    try {
        // Text that can't be parsed and text that holds something other than a list both count as
        // no list.
        return bool(gs::data::JSON::Parse(json).AsList());
    } catch (const std::exception&) {
        return false;
    }
}

void DeltaPanel::generateDeltaAndScreenshots(const std::vector<FileLoadInfo>& original,
                                             const std::vector<FileLoadInfo>& changed) {
    auto delta = LevelDelta::Make(original, changed);
    // Stored before the checks below, so the changelog also explains a run that ends without a
    // delta.
    run->log = delta.Log;
    run->hasFailures = delta.HasFailures();
    if (!IsList(delta.Json)) return Complain("Unknown error: the resulting delta was invalid!");
    // Compared as text, so this relies on Stringify writing an empty list without blanks.
    if (delta.Json == EMPTY_DELTA_JSON) {
        run->log.emplace_back("Delta was empty.");
        // Levels may have changed all the same.
        if (run->hasFailures) OnViewChangelogPressed();
        return Complain(Editing->HasWorkToLose() ? "Delta was empty.\nOnly saved levels count." : "Delta was empty.");
    }
    // A delta of settings alone has no levels, so there is nothing to photograph and the dialog
    // opens directly.
    if (MakeScreenshotsToggle && MakeScreenshotsToggle->On() && !delta.Levels.empty())
        return WhenReadyToLeave([delta] {
            // The run is marked only here, when leaving is certain. Marked earlier, a save that
            // fails or is refused would make the next OnStart open a dialog for pictures that were
            // never taken.
            run->persistingDelta = delta.Json;
            run->isReturningFromScreenshots = true;
            ServiceManager::ScreenshotDirector().GenerateShots(PicturesOf(delta.Levels));
        });
    // Set before the dialog opens, which shows its size.
    _delta = delta.Json;
    openDeltaCompleteDialog();
}

// "1.5" for 1536 bytes.
static std::string InKilobytes(std::size_t bytes) {
    // Rounded to two decimals: 2000 bytes are 1.953125, times 100 and rounded 195, so "1.95".
    return engine::ToText(std::round(double(bytes) / 1024 * 100) / 100);
}

void DeltaPanel::openDeltaCompleteDialog() {
    if (!DeltaCompletePopup) return;
    // Captures the panel and not the text, so pressing the button copies what _delta holds at that
    // moment.
    auto copy = [this] {
        Assert::That(!_delta.empty(),
                     "It's expected that if the complete dialog is open, there is a valid delta that was "
                     "processed.  Check why the delta doesn't exist here.");
        engine::Services->Clipboard->Set(_delta);
    };
    DeltaCompletePopup->Object().SetActive(true);
    DeltaCompletePopup->Init(copy, [] { ServiceManager::ScreenshotDirector().OpenScreenshotsFolder(); });
    // The folder may stem from an earlier run, so the pictures can be opened even if none were
    // taken for this delta.
    Enable(DeltaCompletePopup->ViewScreenshotsButton, engine::Files->IsFolder(ScreenshotDirector::getPath()));
    if (DeltaCompletePopup->SizeText)
        DeltaCompletePopup->SizeText->SetText("Size: " + InKilobytes(_delta.size()) + " KB");
    if (DeltaCompletePopup->TitleText)
        DeltaCompletePopup->TitleText->SetText(run->hasFailures ? "There were errors!  See log."
                                                                : "The changes are ready");
    if (run->hasFailures) OnViewChangelogPressed();
}

void DeltaPanel::OnViewChangelogPressed() const {
    if (!DeltaLogPopup) return;
    DeltaLogPopup->Object().SetActive(true);
    DeltaLogPopup->Init(run->log);
}

// ---------------------------------------------------------------------- Elsewhere

void DeltaPanel::OnUploadToDevPressed() const { CGUtil::OpenUrl(_adminConfigUrlDev); }
void DeltaPanel::OnUploadToStagingPressed() const { CGUtil::OpenUrl(_adminConfigUrlStaging); }

void DeltaPanel::TakeScreenshot() {
    std::vector<ScreenshotLevel> levels;
    for (auto& level : LevelsResourceManager::GetLevelsJsonCompressed()) {
        std::string name(level->FileName());
        levels.push_back({std::make_shared<CachedLevel>(name, level->Content), ""});
    }
    // Checked first, so that nobody is asked to save for pictures that won't be taken.
    if (levels.empty()) return;
    WhenReadyToLeave([levels = std::move(levels)] { ServiceManager::ScreenshotDirector().GenerateShots(levels); });
}
