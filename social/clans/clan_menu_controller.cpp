/*
 * Switches between the three tabs of the clan menu: each button's handler leads to Show, which
 * activates one panel and its button's marker and turns the others off.
 */
#include "social/clans/clan_menu_controller.h"
#include "core/constants/sfx_names.h"
#include "services/sound_manager.h"

static const Register<ClanMenuController> registered("ClanMenuController");

void ClanMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(ChatPanel, PackPanel, RankPanel, ChatSelected, ChatUnselected, PackSelected, PackUnselected,
                  RankSelected, RankUnselected);
    fields("ChatPressed", &ClanMenuController::ChatPressed);
    fields("PackPressed", &ClanMenuController::PackPressed);
    fields("RankPressed", &ClanMenuController::RankPressed);
}

void ClanMenuController::Show(ClanTabs tab) {
    // Chat is current from the start, so pressing it first does nothing and makes no sound.
    if (tab == _currentTab) return;
    _currentTab = tab;
    // In the order of ClanTabs, as int(tab) is the index.
    const Ref<SceneObject>* panels[] = {&ChatPanel, &PackPanel, &RankPanel};
    if (ChatPanel && PackPanel && RankPanel)
        for (int i = 0; i < 3; i++) (*panels[i])->SetActive(i == int(tab));
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    std::pair<const Ref<SceneObject>*, const Ref<SceneObject>*> markers[] = {
        {&ChatSelected, &ChatUnselected}, {&PackSelected, &PackUnselected}, {&RankSelected, &RankUnselected}};
    // One missing marker leaves all six as they are; the panels have been switched by then.
    for (auto& [selected, unselected] : markers)
        if (!*selected || !*unselected) return;
    for (int i = 0; i < 3; i++) {
        (*markers[i].first)->SetActive(i == int(tab));
        (*markers[i].second)->SetActive(i != int(tab));
    }
}
