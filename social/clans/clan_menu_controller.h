#pragma once
#include "core/engine.h"

ENGINE_ENUM(ClanTabs, Chat, Pack, Rank)

// The player's clan: its chat, its members, and how it stands. The social panel shows it.
class ClanMenuController : public Component {
public:
    void Describe(Fields& fields) override;

    void ChatPressed() { Show(ClanTabs::Chat); }
    void PackPressed() { Show(ClanTabs::Pack); }
    void RankPressed() { Show(ClanTabs::Rank); }

    ClanTabs CurrentTab() const { return _currentTab; }

    Ref<SceneObject> ChatPanel, PackPanel, RankPanel;

    // How the buttons of the tabs look while theirs is shown, and while it isn't.
    Ref<SceneObject> ChatSelected, ChatUnselected, PackSelected, PackUnselected, RankSelected, RankUnselected;

private:
    void Show(ClanTabs tab);
    ClanTabs _currentTab = ClanTabs::Chat;
};
