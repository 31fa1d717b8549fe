/*
 * Fills one entry of the icon list and passes its press on. Init has to run first: until then
 * there is no controller and a press does nothing.
 */
#include "hud/settings/profile_icon_select_controller.h"
#include "app/config/animals/player_icon_config.h"
#include "core/util/objects.h"
#include "engine/ui/image.h"
#include "hud/settings/settings_menu_controller.h"

static const Register<ProfileIconSelectController> registered("ProfileIconSelectController");

void ProfileIconSelectController::Describe(Fields& fields) {
    ENGINE_FIELDS(Icon, LockPanel, SelectedPanel);
    fields("OnPress", &ProfileIconSelectController::OnPress);
}

void ProfileIconSelectController::Init(const PlayerIconData& iconData, bool locked, bool selected,
                                       Ref<SettingsMenuController> controller) {
    _controller = controller;
    _iconId = iconData.ID;
    _locked = locked;
    SetSelected(selected);
    CGUtil::SetActive(LockPanel, locked);
    if (Icon) Icon->SetPicture(iconData.Icon);
}

// Changes the mark alone. The menu calls it on its entries after a press, so that the old choice
// loses its mark.
void ProfileIconSelectController::SetSelected(bool selected) { CGUtil::SetActive(SelectedPanel, selected); }

void ProfileIconSelectController::OnPress() {
    if (_controller && !_locked) _controller->OnIconPressed(_iconId);
}
