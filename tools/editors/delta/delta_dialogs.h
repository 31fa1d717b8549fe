#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "engine/ui/controls.h"
#include "tools/editors/delta/git_wrapper.h"
#include "tools/editors/level/editor_util.h"

// The dialogs around the changes of levels (DeltaPanel).

// Says that the changes are ready, and how large they are.
class DeltaCompletePopup : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void Init(std::function<void()> copy, std::function<void()> viewScreenshots);
    void Close() { Object().SetActive(false); }

    Ref<engine::Label> TitleText, SizeText, CopyToClipboardText;
    Ref<engine::Button> CopyToClipboardButton, ViewScreenshotsButton;

private:
    void OnCopyPressed();
    void OnViewPressed();
    std::function<void()> _copy, _viewScreenshots;
};

// What became of each level.
class DeltaLogPopup : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const std::vector<std::string>& lines) const;
    void Close() { Object().SetActive(false); }
    Ref<engine::Label> TextBox;
};

// A row with a tag.
class DeltaTagElement : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    Ref<engine::Label> Text;
    Ref<engine::Toggle> Toggle;
    std::optional<ozm::git::Tag> Tag;
    OzmEvent<ozm::git::Tag> TagSelectedEvent;

private:
    void OnToggled(const bool& on);
};

// Asks for one of many tags.
class ChooseTagPopup : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void Init(const std::vector<ozm::git::Tag>& tags, std::function<void()> closed);
    void OnChoosePressed();
    void Close() { Object().SetActive(false); }

    std::optional<ozm::git::Tag> SelectedTag;
    std::shared_ptr<Template> Row;
    Ref<SceneObject> Content;
    Ref<engine::ToggleGroup> Group;
    Ref<engine::TextField> Filter;
    Ref<ErrorPopup> Error;

private:
    // Only tags whose names contain the text.
    void ShowMatching(const std::string& filter);
    std::function<void()> _closed;
    std::vector<Ref<DeltaTagElement>> _rows;
};
