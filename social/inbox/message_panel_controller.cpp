/*
 * Keeps the list of letters while the panel is open, with a row for each letter whose sender is
 * known. Each change of the mailbox runs Refresh, which drops the unanswered rows, keeps the
 * answered ones, fetches the senders' names and then adds rows for what the mailbox holds. Letters
 * that only need reading are noted in OnUpdate while they are in view, and are accepted when the
 * panel closes.
 */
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
#include "ui/long_list.h"

static const Register<MessagePanelController> registered("MessagePanelController");

void MessagePanelController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    ENGINE_FIELDS(ScrollView, SignedInPanel, SignedOutPanel, ConnectLayout, NoMessagesLayout, MessagePrefab,
                  ConnectedSend, StandardSend, SendAllButton, AcceptAllButton);
    fields("MessageHeight", _messageHeight);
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
    auto list = LongList::On(ScrollView);
    for (auto& [mail, number] : _letters) {
        auto row = list->RowOf(number);
        auto rect = row && row->ActiveInTree() ? row->Find<engine::UIRect>() : nullptr;
        if (!rect) continue;
        Vector3 corners[4];
        rect->WorldCorners(corners);
        // Corner 0 is taken as the lower and corner 1 as the upper end. A row counts as seen once
        // its middle is in view: with a view from 100 to 500, a row from 440 to 500 counts (470),
        // and one from 480 to 540 does not (510).
        float middle = (corners[0].y + corners[1].y) / 2;
        // Kept by letter id and not by row number, since a refresh drops the rows and numbers them
        // anew.
        if (middle > edges[0].y && middle < edges[1].y) _seen.insert(mail->MailId);
    }
}
void MessagePanelController::OnDisabled() {
    // A fetch that is still under way then finds another number and adds no rows to the closed
    // panel.
    _refresh++;
    // What has no gift and was in view has been read by now.
    auto read = IdsWith(MailDisplayOption::Read);
    std::erase_if(read, [this](auto& id) { return !_seen.contains(id); });
    // This also takes the panel's handler off each letter, so the accepting below does not reach
    // OnAnyMailAccepted. That is why the flag is set by hand there.
    for (auto& letter : _letters) Drop(letter);
    _letters.clear();
    if (!read.empty()) {
        ServiceManager::Mail().AcceptMail(read);
        _updateAcceptedOnClose = true;
    }
    auto* updated = ServiceManager::Mail().MailUpdatedEvent();
    if (!updated) return;
    // Comes before the event is fired. Otherwise the closing panel would hear it as well and fill
    // itself again.
    updated->UnRegister(this, &MessagePanelController::Refresh);
    if (std::exchange(_updateAcceptedOnClose, false)) updated->Invoke();
}

void MessagePanelController::Drop(const Letter& letter) {
    letter.mail->AcceptCompletedEvent.UnRegister(this, &MessagePanelController::OnAnyMailAccepted);
    LongList::On(ScrollView)->Remove(letter.row);
}

// ---------------------------------------------------------------------- The list

void MessagePanelController::Refresh() {
    // Unanswered rows are dropped because the service may hold new objects for their letters;
    // AddRows brings back those that are still there. Answered letters are gone from the store and
    // could not be brought back, so their rows stay.
    std::erase_if(_letters, [this](auto& letter) {
        if (letter.mail->IsRedeemed) return false;
        Drop(letter);
        return true;
    });
    // Answered rows count as content: the list stays in sight after the last letter has been
    // taken.
    ChooseLayout(ServiceManager::Mail().Mailbox().empty() && _letters.empty());
    LoadMessages();
}

void MessagePanelController::ChooseLayout(bool isEmpty) {
    bool isConnected = ServiceManager::SocialService().IsSocialConnected();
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
    auto& service = ServiceManager::Mail();
    for (auto& mail : service.Mailbox()) players.RegisterId(mail->FromId);
    // The refresh number and the count are both taken before the fetch. If names raise the count,
    // say from 1 to 2, the event is fired and sets off another refresh. That one counts 2 before
    // and after, so it ends there.
    players.Fetch(CGUtil::SafeAction(this, [this, &service, refresh = ++_refresh, counted = service.Count()] {
        if (refresh != _refresh) return;
        AddRows();
        // Of some nobody may know who wrote them.
        ChooseLayout(_letters.empty());
        // A letter counts once its sender has a name.
        if (auto* updated = service.MailUpdatedEvent(); updated && service.Count() != counted) updated->Invoke();
    }));
}

void MessagePanelController::AddRows() {
    constexpr float overlap = 5, narrower = 10;
    auto list = LongList::On(ScrollView);
    for (auto& mail : ServiceManager::Mail().Mailbox()) {
        // Compares the letter objects and not their ids.
        bool isShown = std::ranges::find(_letters, mail, &Letter::mail) != _letters.end();
        // A letter without a known sender gets no row for now. Each later refresh tries it again.
        if (isShown || !mail->Sender()) continue;
        mail->AcceptCompletedEvent.Register(this, &MessagePanelController::OnAnyMailAccepted);
        // Holds the letter itself, because the row's object is built only when it comes into
        // sight, which can be long after this loop.
        int row = list->Add(MessagePrefab, [mail, height = float(_messageHeight)](SceneObject& object, int) {
            if (auto rect = object.Find<engine::UIRect>()) rect->SetSizeDelta({-narrower, height});
            if (auto item = object.Find<MessageItemController>()) item->Init(mail);
        });
        // With the usual height of 60, each row takes 55 in the list while its object stays 60
        // high, so neighbours overlap by 5. The last row has no neighbour to overlap, so 5 is
        // added once to the whole length below.
        list->SetHeight(row, float(_messageHeight) - overlap);
        _letters.push_back({mail, row});
    }
    // A long list ends with its last row, not with the sum of what rows overlap.
    ScrollView->SetSize({ScrollView->Size().x, list->Length() + overlap});
    list->ShowRows();
    initSendButtons();
}

// ---------------------------------------------------------------------- Answers

std::vector<std::string> MessagePanelController::IdsWith(MailDisplayOption option) const {
    // Answered letters are still in _letters, so they have to be left out here, or they would be
    // accepted again.
    std::vector<std::string> ids;
    for (auto& [mail, row] : _letters)
        if (!mail->IsRedeemed && MessageItemController::OptionOf(*mail) == option) ids.push_back(mail->MailId);
    return ids;
}

void MessagePanelController::initSendButtons() {
    if (SendAllButton) SendAllButton->SetInteractable(!IdsWith(MailDisplayOption::Send).empty());
    if (AcceptAllButton) AcceptAllButton->SetInteractable(!IdsWith(MailDisplayOption::Accept).empty());
}

void MessagePanelController::OnAnyMailAccepted(ResponseCode code) {
    PopAndMessageIfError(code);
    // The change is announced to the others only when the panel closes. Firing the event here
    // would run Refresh under the player's hands.
    if (code == ResponseCode::Ok) _updateAcceptedOnClose = true;
    initSendButtons();
    // The rows stay until then, but the letters no longer wait.
    if (auto panel = Object().FindAbove<SocialPanelController>()) panel->OnMailUpdated();
}

void MessagePanelController::AcceptAllButtonPressed() {
    // Locked gifts have an option of their own and are not among these.
    ServiceManager::Mail().AcceptMail(IdsWith(MailDisplayOption::Accept));
}
void MessagePanelController::SendAllButtonPressed() {
    ServiceManager::Mail().AcceptMail(IdsWith(MailDisplayOption::Send));
}
