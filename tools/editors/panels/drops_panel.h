#pragma once
#include "tools/editors/editor_panel.h"

class DropdownManager;

// How many shoes and wildboxes come down in a level. The loot stands beside them.
class SpecialDropPanel : public EditorPanel {
public:
    void InitWithData() override;

    // Also saves what the loot panel shows.
    void OnSave() override;

protected:
    void Write() override;

private:
    // The number fields of one kind, on a panel of their own.
    struct Kind {
        Field most, moves, total;
    };
    static Kind KindOn(const char* panel);
    void Fill(const Kind& kind, const DropdownManager* manager);

    // The old one where nothing was edited. False: a field can't be read.
    bool TakeManager(const Kind& kind, int onBoard, std::shared_ptr<DropdownManager>& manager) const;
};
