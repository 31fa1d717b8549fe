/*
 * Ties an action to a popup on the shared canvas. InnerInit prepares the document, Execute opens
 * it, and the canvas's animation calls drive Start and Finish. Button presses come back through
 * OnButtonPressedHandler, which gives each related action to the virtual HandleAction. SaleAction
 * adds "purchase" there, and the store's answer closes the popup.
 */
#include "gs/crm/v3/displayable_action.h"
#include "gs/clients/mtx/storekit_handler.h"
#include "gs/crm/v3/crm_v3_analytics.h"
#include "gs/data/data.h"

namespace gs::crm::v3::actions::displayables {

static const engine::Register<DisplayableAction> displayable("gs.crm.v3.actions.displayables.DisplayableAction");
static const engine::Register<SaleAction> sale("gs.crm.v3.actions.displayables.SaleAction");

void DisplayableAction::InnerInit(const ActionParams& params) {
    // What an earlier run has shown is not shown again. Only its reports go on.
    if (params.State != ActionLifecycleState::AVAILABLE) return;
    _popup = ui::CustomerRelationshipCanvas::GetCanvas();
    if (!_popup) return;
    _helper = MakeHelper(params);
    // Loading happens now and not in Execute, so making an action already takes the canvas from
    // the one before and ends its popup if that is open.
    _document = _popup->PreparePopup(data::Data::Get<data::Dictionary>(params.Data, "popup"), *_helper);
    // Has to follow PreparePopup, which clears the listeners of the canvas.
    _popup->OnAnimationDidStart.Register(this, &DisplayableAction::OnAnimationStarted);
    _popup->OnAnimationDidFinish.Register(this, &DisplayableAction::OnAnimationFinished);
    _popup->OnButtonPressed.Register(this, &DisplayableAction::OnButtonPressedHandler);
}

std::unique_ptr<helpers::DisplayableActionHelper> DisplayableAction::MakeHelper(const ActionParams& params) const {
    return std::make_unique<helpers::DisplayableActionHelper>(params.DLC);
}

bool DisplayableAction::CanExecute() const {
    // A restored action has no popup and stops at that test. The document test fails once another
    // action has prepared its own.
    return CustomerRelationshipAction::CanExecute() && _popup && _popup->IsShowing(_document) && _popup->PopupReady();
}

void DisplayableAction::Execute() {
    if (!CanExecute())
        throw APIError("Actions is not ready to be executed, please check its availability with CanExecute() method");
    _popup->OpenPopup();
}

void DisplayableAction::OnAnimationStarted(bool isIntro) {
    // Finish comes before the action's own listeners, so they already see the changed state.
    if (!isIntro) Finish();
    (isIntro ? OnIntroAnimStarted : OnOutroAnimStarted).Invoke();
}
void DisplayableAction::OnAnimationFinished(bool isIntro) {
    if (isIntro) Start();
    (isIntro ? OnIntroAnimFinished : OnOutroAnimFinished).Invoke();
}

void DisplayableAction::OnButtonPressedHandler(const std::string& id, const std::vector<ui::RelatedAction>& actions) {
    _analyticsHelper->TrackPopupClick(*this, id);
    // In the order of the list, so "hide" followed by "close" does both. An unknown one throws,
    // and then neither the rest nor the listeners get their turn.
    for (auto& each : actions) HandleAction(each.action, each.target_id);
    OnButtonPressed.Invoke(id, actions);
}

void DisplayableAction::HandleAction(const std::string& action, const std::string& target) {
    // The store may answer when the popup of another action is open.
    if (action == "close" && !_popup->IsShowing(_document)) return;
    if (action == "close")
        _popup->ClosePopup();
    else if (action == "show")
        _popup->ShowAsset(target);
    else if (action == "hide")
        _popup->HideAsset(target);
    else
        throw APIError("Unknown Action: " + action + " for Target: " + target);
}

void SaleAction::InnerInit(const ActionParams& params) {
    _storekit = &params.Storekit;
    DisplayableAction::InnerInit(params);
}
std::unique_ptr<helpers::DisplayableActionHelper> SaleAction::MakeHelper(const ActionParams& params) const {
    return std::make_unique<helpers::SaleActionHelper>(params.DLC, params.Storekit);
}
// The popup is asked first, so before Init, while _storekit is still null, the store isn't
// touched.
bool SaleAction::CanExecute() const { return DisplayableAction::CanExecute() && _storekit->IsReady(); }

void SaleAction::HandleAction(const std::string& action, const std::string& target) {
    if (action != "purchase") return DisplayableAction::HandleAction(action, target);
    // Further presses are ignored until the store has answered, so the handlers below are
    // registered once for each purchase.
    if (std::exchange(_isBuying, true)) return;
    _storekit->OnPurchaseSuccess.Register(this, &SaleAction::OnStorekitResponse);
    _storekit->OnPurchaseFail.Register(this, &SaleAction::OnStorekitResponse);
    // Comes after both registrations, so that an answer given during the call is heard too.
    _storekit->Purchase(target);
}

void SaleAction::OnStorekitResponse() {
    _isBuying = false;
    // Only one of the two answers has come, but both handlers go, or the next purchase would
    // register the other one again.
    _storekit->OnPurchaseSuccess.UnRegister(this, &SaleAction::OnStorekitResponse);
    _storekit->OnPurchaseFail.UnRegister(this, &SaleAction::OnStorekitResponse);
    // Success and failure both close the popup. If it was closed in the meantime, ClosePopup does
    // nothing.
    DisplayableAction::HandleAction("close", {});
}
}
