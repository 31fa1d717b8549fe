#pragma once
#include "tools/editors/quests/object_map_list.h"
#include "tools/editors/widgets.h"

// The dialogs of the quest editor. They lie in its panel and close when they are answered. Where there is no such dialog,
// nothing happens.
namespace QuestPopupUtil {
constexpr auto QUEST_EDITOR_ROOT = "QuestEditor", QUEST_EDITOR_PANEL_ROOT = "QuestEditor/Panel";
constexpr auto ENTRY_DIALOG = "EntryDialog", CONFIRMATION_DIALOG = "ConfirmationDialog",
               SMART_SELECTION_DIALOG = "SmartSelectionDialog", DETAILED_ERROR_DIALOG = "ErrorDialog";

using Answer = EntryDialog::Answer;

void OpenEntry(const std::string& title, const std::string& description, const std::string& okText,
               const std::string& defaultText, Answer onOk, Answer onCancel = {});
void OpenConfirmation(const std::string& title, const std::string& description, const std::string& okText,
                      Answer onOk = {}, Answer onCancel = {});
void OpenDetailedError(const std::string& title, const std::string& description, const std::string& okText,
                       Answer onOk = {});

// Asks for one of the keys in a tree, or for any other text.
void OpenSmartSelection(const std::string& title, const std::string& description, const std::string& defaultText,
                        const gs::data::Dictionary& state, Answer onOk);
}

// Lists the keys of a tree. What is written below filters them.
class SmartSelectionDialog : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void Init(const gs::data::Dictionary& state);

private:
    void AddKeys(const std::string& path, const gs::data::Dictionary& branch, const gs::data::Dictionary& state);
    Ref<ObjectMapList> _list;
    Ref<engine::TextField> _input;
};

// A key, and what it holds.
class SmartSelectionElement : public ObjectMapElementBase {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void initInternal() override;

    OzmEvent<Ref<SmartSelectionElement>> SelectedEvent;

private:
    Ref<engine::Toggle> _toggle;
    Ref<engine::Label> _key, _value;
};
