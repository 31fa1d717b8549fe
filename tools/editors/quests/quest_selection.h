#pragma once
#include "tools/editors/quests/object_map_list.h"

namespace engine {
class Label;
class Toggle;
}
class QuestEditPanel;

// A quest in the list.
class QuestSelectionElement : public ObjectMapElementBase {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void initInternal() override;
    void Rename() { RenamedEvent.Invoke(this); }

    // Asks first.
    void OnDeleted();

    // Marks it without a word.
    void ShowSelected(bool isSelected) const;

    OzmEvent<Ref<QuestSelectionElement>> SelectedEvent, RenamedEvent;

private:
    Ref<engine::Label> _text;
    Ref<engine::Toggle> _toggle;
};

// The list of all quests. They are made, renamed, found and chosen here.
class QuestSelectionPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void Init(const gs::data::Dictionary& quests);
    void OnFilterChanged(std::string_view filter) const;
    void OnCreateQuestPressed();
    void SelectQuest(const std::string& id);

    // The names of those whose formulas ask about a quest. Empty when none does.
    std::string WhoAsksAbout(const std::string& id) const;

private:
    using Row = Ref<QuestSelectionElement>;
    void AddRow(const std::string& id, const gs::data::Dictionary& quest);
    void CreateQuest(const std::string& id);
    void OnRenamePressed(const Row& row);
    void RenameQuest(const Row& row, const std::string& id);
    void DeleteQuest(const std::string& id);
    bool IsFree(const std::string& id) const;
    void Select(const Row& row);
    void ClearSelection();
    void ShowCount();
    Ref<ObjectMapList> _list;
    Ref<engine::Label> _questCountText;
    Ref<QuestEditPanel> _editPanel;
    gs::data::Dictionary _context;
    Row _selectedQuest;
};
