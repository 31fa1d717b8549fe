#include "social/inbox/message_panel_controller.h"
#include "app/player/mail.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui_rect.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "services/social/player_display_data_tracker.h"
#include "services/social/social_service.h"
#include "social/inbox/message_item_controller.h"
#include "social/social_panel_controller.h"

static const Register<MessagePanelController> registered("MessagePanelController");

void MessagePanelController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    fields("ScrollView", ScrollView);
    fields("SignedInPanel", SignedInPanel);
    fields("SignedOutPanel", SignedOutPanel);
    fields("ConnectLayout", ConnectLayout);
    fields("NoMessagesLayout", NoMessagesLayout);
    fields("MessagePrefab", MessagePrefab);
    fields("MessageHeight", _messageHeight);
    fields("ConnectedSend", ConnectedSend);
    fields("StandardSend", StandardSend);
    fields("SendAllButton", SendAllButton);
    fields("AcceptAllButon", AcceptAllButon);
    fields("AcceptAllButtonPressed", &MessagePanelController::AcceptAllButtonPressed);
    fields("SendAllButtonPressed", &MessagePanelController::SendAllButtonPressed);
}

void MessagePanelController::OnEnabled() {
    Refresh();
    if (auto* updated = ServiceManager::Mail().MailUpdatedEvent())
        updated->Register(this, &MessagePanelController::Refresh);
}
void MessagePanelController::OnUpdate() {
    auto view = ScrollView ? ScrollView->ParentRect() : nullptr;
    if (!view) return;
    Vector3 edges[4];
    view->WorldCorners(edges);
    for (auto& row : _items) {
        auto rect = row ? row->Object().Find<engine::UIRect>() : nullptr;
        if (!rect) continue;
        Vector3 corners[4];
        rect->WorldCorners(corners);
        float middle = (corners[0].y + corners[1].y) / 2;
        if (middle > edges[0].y && middle < edges[1].y) _seen.insert(row->MyMail()->MailId);
    }
}
void MessagePanelController::OnDisabled() {
    _refresh++;
    // What has no gift and was in view has been read by now.
    auto read = IdsWith(MailDisplayOption::Read);
    std::erase_if(read, [this](auto& id) { return !_seen.contains(id); });
    for (auto& row : _items) Drop(row);
    _items.clear();
    if (!read.empty()) {
        ServiceManager::Mail().AcceptMail(read);
        _updateAcceptedOnClose = true;
    }
    auto* updated = ServiceManager::Mail().MailUpdatedEvent();
    if (!updated) return;
    updated->UnRegister(this, &MessagePanelController::Refresh);
    if (std::exchange(_updateAcceptedOnClose, false)) updated->Invoke();
}

void MessagePanelController::Drop(const Ref<MessageItemController>& row) {
    if (!row) return;
    row->MyMail()->AcceptCompletedEvent.UnRegister(this, &MessagePanelController::OnAnyMailAccepted);
    engine::Destroy(&row->Object());
}

// ---------------------------------------------------------------------- The list

void MessagePanelController::Refresh() {
    std::erase_if(_items, [this](auto& row) {
        if (row && row->MyMail()->IsRedeemed) return false;
        Drop(row);
        return true;
    });
    LoadMessages();
    ChooseLayout();
}

void MessagePanelController::ChooseLayout() {
    bool isConnected = ServiceManager::SocialService().IsSocialConnected();
    bool isEmpty = ServiceManager::Mail().Mailbox().empty() && _items.empty();
    CGUtil::SetActive(SignedInPanel, !isEmpty);
    CGUtil::SetActive(SignedOutPanel, isEmpty);
    if (!isEmpty) return;
    CGUtil::SetActive(NoMessagesLayout, isConnected);
    CGUtil::SetActive(ConnectLayout, !isConnected);
    CGUtil::SetActive(ConnectedSend, isConnected);
    CGUtil::SetActive(StandardSend, !isConnected);
}

void MessagePanelController::LoadMessages() {
    if (!MessagePrefab || !ScrollView) return;
    auto& players = ServiceManager::PlayerDisplayDataTracker();
    for (auto& mail : ServiceManager::Mail().Mailbox()) players.RegisterId(mail->FromId);
    players.Fetch(CGUtil::SafeAction(this, [this, refresh = ++_refresh] {
        if (refresh == _refresh) AddRows();
    }));
}

void MessagePanelController::AddRows() {
    for (auto& mail : ServiceManager::Mail().Mailbox()) {
        bool isShown = std::ranges::any_of(_items, [&](auto& row) { return row && row->MyMail() == mail; });
        if (isShown || !mail->Sender()) continue;
        auto row = engine::Instantiate(MessagePrefab, &ScrollView->Object())->Find<MessageItemController>();
        if (!row) continue;
        _items.push_back(row);
        mail->AcceptCompletedEvent.Register(this, &MessagePanelController::OnAnyMailAccepted);
        row->Init(mail);
    }
    LayOut();
    initSendButtons();
}

void MessagePanelController::LayOut() {
    constexpr float overlap = 5, narrower = 10;
    float height = float(_messageHeight);
    for (std::size_t i = 0; i < _items.size(); i++) {
        if (!_items[i]) continue;
        auto& row = _items[i]->Object();
        CGUtil::ResetTransformLocal(&row);
        if (auto rect = row.Find<engine::UIRect>()) rect->SetSizeDelta({-narrower, height});
        row.SetLocalPosition({0, -float(i) * (height - overlap), 0});
    }
    ScrollView->SetSize({ScrollView->Size().x, float(_items.size()) * height});
}

// ---------------------------------------------------------------------- Answers

std::vector<std::string> MessagePanelController::IdsWith(MailDisplayOption option) const {
    std::vector<std::string> ids;
    for (auto& row : _items)
        if (row && !row->MyMail()->IsRedeemed && row->GetButtonOption() == option) ids.push_back(row->MyMail()->MailId);
    return ids;
}

void MessagePanelController::initSendButtons() {
    if (SendAllButton) SendAllButton->SetInteractable(!IdsWith(MailDisplayOption::Send).empty());
    if (AcceptAllButon) AcceptAllButon->SetInteractable(!IdsWith(MailDisplayOption::Accept).empty());
}

void MessagePanelController::OnAnyMailAccepted(ResponseCode code) {
    PopAndMessageIfError(code);
    if (code == ResponseCode::Ok) _updateAcceptedOnClose = true;
    initSendButtons();
    // The rows stay until then, but the letters no longer wait.
    if (auto panel = Object().FindAbove<SocialPanelController>()) panel->OnMailUpdated();
}

void MessagePanelController::AcceptAllButtonPressed() {
    ServiceManager::Mail().AcceptMail(IdsWith(MailDisplayOption::Accept));
}
void MessagePanelController::SendAllButtonPressed() {
    ServiceManager::Mail().AcceptMail(IdsWith(MailDisplayOption::Send));
}
