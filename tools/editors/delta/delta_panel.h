#pragma once
#include "tools/editors/delta/delta_dialogs.h"
#include "tools/editors/delta/level_delta.h"

class FileBrowser;

// Finds out how the levels differ from older ones, in files or in a release of the project, and gives the changes that a
// server sends to games that ship the older ones. Each changed level can be photographed before and after; the editor is
// left meanwhile.
class DeltaPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    void Open();
    void Close();
    void OnChooseOriginalLevelsPressed();
    void OnChooseNewLevelsPressed();
    void OnChooseTagPressed();

    // From the chosen files, as they are by now.
    void OnCreateFolderDeltaPressed();

    // From the levels of the chosen tag to those of the project.
    void OnCreateTagDeltaPressed();

    void OnUploadToDevPressed() const;
    void OnUploadToStagingPressed() const;
    void OnViewChangelogPressed() const;

    // Photographs all levels that ship.
    void TakeScreenshot();

    // The last changes, as a text.
    const std::string& Delta() const { return _delta; }

    std::vector<FileLoadInfo> OriginalDeltaFiles, NewDeltaFiles;
    Ref<ErrorPopup> DeltaErrorPopup;
    Ref<SceneObject> Panel, DeltaProgressPopup;
    Ref<::DeltaCompletePopup> DeltaCompletePopup;
    Ref<::ChooseTagPopup> ChooseTagPopup;
    Ref<::DeltaLogPopup> DeltaLogPopup;
    Ref<engine::Label> OriginalFolderDeltaText, NewFolderDeltaText, TagDeltaText;
    Ref<engine::Button> FolderDeltaButton, TagDeltaButton, DevButton, StagingButton;
    Ref<FileBrowser> LoadLevelBrowser;
    Ref<engine::Toggle> MakeScreenshotsToggle;

private:
    void Choose(std::vector<FileLoadInfo>& files, const Ref<engine::Label>& text);
    void Complain(const std::string& text) const;

    // Shows why, when the step fails: a file can't be read, say.
    void TryTo(const std::function<void()>& step) const;

    void TakeTag();
    void CreateTagDelta();
    void generateDeltaAndScreenshots(const std::vector<FileLoadInfo>& original,
                                     const std::vector<FileLoadInfo>& changed);
    void openDeltaCompleteDialog();
    std::string _delta, _adminConfigUrlDev, _adminConfigUrlStaging;

    // The release that the levels are compared with.
    std::optional<ozm::git::Tag> _tag;
};
