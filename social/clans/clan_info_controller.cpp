/*
 * Runs a popup with a panel for a clan and one for a member, which may lie in front of the clan.
 * Opening stores a model, takes over the back key, fills the panel and animates it in; CloseInfo
 * undoes this. The model pointers tell what is open, and _isClanShowing whether closing a member
 * leads back to a clan. For the player's own clan, or one he has asked to join, OnClanUpdate
 * listens to the clan service and refreshes or closes the panels. Open settings lie in front and
 * close first.
 */
#include "social/clans/clan_info_controller.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/animation/animator.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "services/sound_manager.h"
#include "social/clans/clan_texts.h"
#include "social/clans/find_clan_controller.h"
#include "social/friends/other_players.h"
#include "ui/menu_manager.h"
#include "ui/physical_back_button.h"

static const Register<ClanInfoController> registered("ClanInfoController");

using Buttons = WarningController::ButtonCategories;

Ref<ClanInfoController> ClanInfoController::instance() {
    return dynamic_cast<ClanInfoController*>(ClanInfo::instance().Get());
}

void ClanInfoController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnimator, PlayerPackController, PackController, SettingsPanel);
    fields("CloseInfo", &ClanInfoController::CloseInfo);
    fields("KickPressed", &ClanInfoController::KickPressed);
    fields("ReportButtonPressed", &ClanInfoController::ReportButtonPressed);
    fields("CloseClanSettings", &ClanInfoController::CloseClanSettings);
}

void ClanInfoController::OnEnabled() {
    GlobalEvent->ClansDisabled.Register(this, &ClanInfoController::OnClansDisabled);
}
void ClanInfoController::OnDisabled() {
    GlobalEvent->ClansDisabled.UnRegister(this, &ClanInfoController::OnClansDisabled);
    // Being switched off doesn't go through CloseInfo, so what opening set up is undone here,
    // without a sound. The models are cleared last, since they tell whether the back key was
    // taken.
    FollowClan(false);
    SetClanShowing(false);
    if (MyPlayerModel || MyClanModel) TakeBackKey(false);
    MyPlayerModel = nullptr;
    MyClanModel = nullptr;
}
void ClanInfoController::OnClansDisabled() {
    // The settings go first: while they are open, CloseInfo would close them and leave the clan
    // standing.
    CloseClanSettings();
    CloseInfo(false);
}

// ---------------------------------------------------------------------- In and out

void ClanInfoController::Animate(bool playerPanel, bool isIn) {
    // The flag is set even without an animator, because CloseInfo decides by it where closing a
    // member leads.
    if (!playerPanel) SetClanShowing(isIn);
    if (!MainAnimator) return;
    if (playerPanel)
        MainAnimator->Play(isIn ? "ShowPlayer" : "HidePlayer");
    else
        MainAnimator->Play(isIn ? "ClanInfoShow" : "ClanInfoHide");
}
// Our own keys are given the canvas group of the clan list or, where there is no list, one above
// our parent. The other keys below that parent are off while the popup is open and on again after
// it.
void ClanInfoController::TakeBackKey(bool take) {
    auto list = FindClanController::instance();
    auto menu = list ? list->Object().Find<engine::CanvasGroup>() : Object().Parent()->FindAbove<engine::CanvasGroup>();
    for (auto& key : Object().FindAllBelow<PhysicalBackButton>(Self::Include, Hidden::Include)) key->MainCanvas = menu;
    // The page below may be another one by now, since the player's clan can end at any time.
    for (auto& key : Object().Parent()->FindAllBelow<PhysicalBackButton>(Self::Include, Hidden::Include))
        if (!key->Object().IsBelow(&Object())) key->SetEnabled(!take);
}
void ClanInfoController::SetClanShowing(bool isShowing) {
    _isClanShowing = isShowing;
    if (MainAnimator) MainAnimator->SetBool("ClanShowing", isShowing);
}

// Looks for the id in the player's own record, then among the members of his clan, then among
// those who ask to join. Others aren't found, and the popup stays as it is.
void ClanInfoController::ShowPlayerInfo(const std::string& playerId) {
    auto& clans = ServiceManager::ClanService();
    auto own = clans.MyClanPlayer();
    if (own && own->UniqueID == playerId) return ShowPlayerInfo(own);
    // Who asks to be let in is known, too.
    if (auto clan = clans.MyClan())
        for (auto* players : {&clan->ClanPlayers, &clan->PendingPlayers})
            if (auto player = players->find(playerId); player != players->end()) return ShowPlayerInfo(player->second);
    // The type has to be spelled out: a bare nullptr could also become a string, and the call
    // would be ambiguous.
    ShowPlayerInfo(std::shared_ptr<ClanPlayerModel>());
}

void ClanInfoController::ShowPlayerInfo(std::shared_ptr<ClanPlayerModel> player) {
    // One that shows stays, and can be closed.
    if (!player) return Log::Warning(this, "Player Info could not be retrieved.");
    MyPlayerModel = std::move(player);
    TakeBackKey(true);
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    // The chat tells of members without having shown their clan.
    auto clan = ServiceManager::ClanService().MyClan();
    // Only a member brings his clan along. For somebody who isn't in ClanPlayers, MyClanModel
    // stays what it was: the clan already open, or nothing.
    if (clan && clan->ClanPlayers.contains(MyPlayerModel->UniqueID)) MyClanModel = clan;
    if (clan && MyClanModel && MyClanModel->UniqueID == clan->UniqueID) FollowClan(true);
    if (PlayerPackController && PackController) {
        CGUtil::SetActive(PlayerPackController, true);
        PlayerPackController->InitInfo(MyPlayerModel, MyClanModel);
        CGUtil::SetActive(PackController, false);
    }
    Animate(true, true);
}

void ClanInfoController::ShowClanInfo(std::shared_ptr<ClanModel> clan) {
    if (!clan) return Log::Warning(this, "Clan info could not be retrieved.");
    MyClanModel = std::move(clan);
    TakeBackKey(true);
    if (auto list = FindClanController::instance()) list->ShowPanel(false);
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    auto own = ServiceManager::ClanService().MyClan();
    bool isOwn = own && own->UniqueID == MyClanModel->UniqueID;
    _waits = !isOwn && ServiceManager::ClanService().HasAsked(*MyClanModel);
    // The answer to a request shows itself as a change of the player's own clan, so a clan he
    // waits for is followed like his own.
    if (isOwn || _waits) FollowClan(true);
    if (PlayerPackController && PackController) {
        PackController->InitInfo(MyClanModel, isOwn);
        CGUtil::SetActive(PackController, true);
        CGUtil::SetActive(PlayerPackController, false);
    }
    Animate(false, true);
}

// The argument names the panel to close, and nothing happens when that one has no model. With a
// member in front of a clan, a call with true ends only the member; a second one with false ends
// the clan, frees the back key and shows the list.
void ClanInfoController::CloseInfo(bool playerPanel) {
    bool isShown = playerPanel ? bool(MyPlayerModel) : bool(MyClanModel);
    if (!isShown) return;
    // The back key means what lies in front.
    if (SettingsPanel && SettingsPanel->Object().Active()) return CloseClanSettings();
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Animate(playerPanel, false);
    MyPlayerModel = nullptr;
    // Who was chosen in a clan's list leads back to it.
    if (playerPanel && _isClanShowing) return;
    TakeBackKey(false);
    FollowClan(false);
    MyClanModel = nullptr;
    if (auto list = FindClanController::instance()) list->ShowPanel(true);
}

// ---------------------------------------------------------------------- The player's own clan

void ClanInfoController::FollowClan(bool follow) {
    auto& changed = ServiceManager::ClanService().MyClanUpdatedEvent;
    // Unregistering first keeps a second call with true from registering the handler twice.
    changed.UnRegister(this, &ClanInfoController::OnClanUpdate);
    if (follow) changed.Register(this, &ClanInfoController::OnClanUpdate);
}

void ClanInfoController::OnClanUpdate() {
    auto clan = ServiceManager::ClanService().MyClan();
    // The wait ends once the player's clan is the one shown here. Having asked clan B, he sees B
    // as a stranger while he has no clan or another one; when his clan becomes B, the code falls
    // through and shows it as his own.
    _waits = _waits && MyClanModel && (!clan || clan->UniqueID != MyClanModel->UniqueID);
    if (_waits) {
        if (PackController) PackController->InitInfo(MyClanModel, false);
        return;
    }
    if (!clan) {
        CloseClanSettings();
        if (!MyPlayerModel) return CloseInfo(false);
        // His clan is gone, so closing the member mustn't lead back to it. With the flag cleared,
        // CloseInfo(true) goes on to its end.
        SetClanShowing(false);
        return CloseInfo(true);
    }
    MyClanModel = clan;
    if (PackController) PackController->InitInfo(clan, true);
    if (!MyPlayerModel) return;
    auto member = clan->ClanPlayers.find(MyPlayerModel->UniqueID);
    if (member == clan->ClanPlayers.end()) return CloseInfo(true);
    MyPlayerModel = member->second;
    // UpdateInfo and not InitInfo, since InitInfo would close a rank choice that is under way.
    if (PlayerPackController) PlayerPackController->UpdateInfo(MyPlayerModel);
}

void ClanInfoController::ShowClanSettings(bool show) {
    CGUtil::SetActive(SettingsPanel, show);
    // The settings have a badge at the same place, and another one would look out behind it.
    if (PackController) CGUtil::SetActive(PackController->ClanBadgeIcon, !show);
}
void ClanInfoController::OpenClanSettings() { ShowClanSettings(true); }
void ClanInfoController::CloseClanSettings() {
    // The answer to a change may come when the player has closed them and the clan already.
    if (!SettingsPanel || !SettingsPanel->Object().Active()) return;
    ShowClanSettings(false);
}

// ---------------------------------------------------------------------- What can be done

void ClanInfoController::KickPressed() {
    if (!MyPlayerModel) return;
    // The id is copied because an update may replace or clear MyPlayerModel before the question is
    // answered. After a success nothing is done here: the update without the member closes his
    // panel.
    auto id = MyPlayerModel->UniqueID;
    MenuManager->ShowWarning(Localizer::Key("warning"),
                             Localizer::Key("kick_desc", {ClanTexts::Name(OtherPlayers::NameOf(id))}),
                             Buttons::KickCancel, CGUtil::SafeAction(this, [id] {
                                 ServiceManager::ClanService().KickPlayer(id, [](const ClanPlayerResult& result) {
                                     if (result.error) ShowError();
                                 });
                             }));
}

void ClanInfoController::ReportButtonPressed(bool player) {
    if (player ? !MyPlayerModel : !MyClanModel) return;
    auto name = player ? OtherPlayers::NameOf(MyPlayerModel->UniqueID) : MyClanModel->ClanName;
    MenuManager->ShowWarning(Localizer::Key("warning"), Localizer::Key("report_desc", {ClanTexts::Name(name)}),
                             Buttons::ReportCancel,
                             [name] { Log::Info("ClanInfoController", name + " was reported..."); });
}
