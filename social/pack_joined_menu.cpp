/*
 * Shows the name of a clan and leads on to its chat. Init fills the label; ChatPressed finds the
 * social panel through the HUD, closes the clan info, turns the panel to the clan's page or the
 * no-clan page, and then closes this menu.
 */
#include "social/pack_joined_menu.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "social/friends/clan_info.h"
#include "social/social_panel_controller.h"
#include "ui/menu_base.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

static const Register<PackJoinedMenuController> registered("PackJoinedMenuController");
void PackJoinedMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(PackLabel);
    fields("ChatPressed", &PackJoinedMenuController::ChatPressed);
    fields("Close", &PackJoinedMenuController::Close);
}

void PackJoinedMenuController::Init(const std::string& name) {
    // Tags are taken out of the name first, so that markup in it can't end the colour or restyle
    // the label.
    CGUtil::SetText(PackLabel, "<color=#144C99FF>" + WithoutTags(name) + "</color>");
}

void PackJoinedMenuController::ChatPressed() {
    auto info = ClanInfo::instance();
    auto hud = WorldButtons::instance();
    // Hidden objects are searched too. If there is no panel, the press does nothing and this menu
    // stays open.
    auto panel = hud ? hud->Object().FindBelow<SocialPanelController>(Self::Include, Hidden::Include) : nullptr;
    if (!info || !panel) return;
    info->CloseInfo(false);
    // The server may not have told of it yet. Then the clan's page takes the place of the other one as soon as it has.
    if (ServiceManager::ClanService().MyClan())
        panel->OpenClan();
    else if (panel->CurrentTab() != SocialPanelTabs::NoClan)
        panel->ShowNoClanPanel();
    Close();
}
void PackJoinedMenuController::Close() { Object().Find<MenuBase>()->Close(); }
