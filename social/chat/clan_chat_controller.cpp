/*
 * Runs the clan's chat as a scrolling list, as part of a screen or standalone over a level.
 * Messages reach Show from the service's event, from its history after a change of clan, or from
 * _pending, where they wait while the window is out of sight. Show adds, changes or removes an
 * entry, and the maps from request or player to entry number connect a later line with its entry.
 * Rows can be filled anew, so changes are kept in _changes and applied again. The window's height
 * is kept by hand and has to follow each change in the list.
 */
#include "social/chat/clan_chat_controller.h"
#include "app/config/game_config.h"
#include "board/powers/boosters/swap_controller.h"
#include "board/screens/in_game_menu_controller.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/clan_utils.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "core/util/time.h"
#include "engine/animation/animator.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/input/screen_keyboard.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/drop_down.h"
#include "engine/ui/image.h"
#include "engine/ui/text_field.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/clan_service.h"
#include "services/social/player_display_data_tracker.h"
#include "services/sound_manager.h"
#include "social/chat/clan_chat_message_model.h"
#include "social/chat/clan_gift_request_panel.h"
#include "social/friends/clan_info.h"
#include "social/friends/name_field_detection.h"
#include "social/friends/other_players.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/long_list.h"
#include "ui/menu_manager.h"
#include "ui/physical_back_button.h"

static const Register<ClanChatController> registered("ClanChatController");
// Set only by a chat with StandaloneChat, so InGame never returns one that is part of another
// screen.
static constinit Global<Ref<ClanChatController>> inGame;

static constexpr float untilTheTutorialGoesOn = 0.1f;

Ref<ClanChatController> ClanChatController::InGame() { return *inGame; }

void ClanChatController::Describe(Fields& fields) {
    ENGINE_FIELDS(OtherMessage, OwnMessage, GiftRequest, AchievementMessage, BoastMessage, JoinRequest, BlankMessage,
                  MessageWindow, ChatWindow, Lines, RequestItemButton, MessagePanel, RequestPanel, MessageInputText,
                  NameLabel, MottoLabel, ClanIcon, DebugSelect, StandaloneChat, StandaloneCanvas);
    fields("MessageInputHeight", _messageInputHeight);
    fields("BlankHeight", _blankHeight);
    // The handlers are bound by name from here on, which is why some of them have no caller in the
    // code.
    fields("PostChatMessage", &ClanChatController::PostChatMessage);
    fields("MessageInputEdit", &ClanChatController::MessageInputEdit);
    fields("MessageInputEnded", &ClanChatController::MessageInputEnded);
    fields("InfoButtonPressed", &ClanChatController::InfoButtonPressed);
    fields("RequestButtonPressed", &ClanChatController::RequestButtonPressed);
    fields("GiftItemRequestedAtIndex", &ClanChatController::GiftItemRequestedAtIndex);
    fields("CloseRequestPanel", &ClanChatController::CloseRequestPanel);
    fields("CloseInGameChat", &ClanChatController::CloseInGameChat);
    fields("ChatTutorialEnded", &ClanChatController::ChatTutorialEnded);
    fields("ClearBlankMessage", &ClanChatController::ClearBlankMessage);
    fields("DebugButtonPressed", &ClanChatController::DebugButtonPressed);
    fields("DebugOptionSelected", &ClanChatController::DebugOptionSelected);
}

// ---------------------------------------------------------------------- Its life

void ClanChatController::OnStart() {
    if (StandaloneChat) {
        *inGame = this;
        // Only the canvas is hidden. The component itself goes on hearing messages, which it needs
        // for the sound, the badge and the pending request.
        CGUtil::SetActive(StandaloneCanvas, false);
    }
    ServiceManager::ChatService().ChatMessageReceivedEvent.Register(this, &ClanChatController::OnMessage);
    ServiceManager::ClanService().MyClanUpdatedEvent.Register(this, &ClanChatController::OnClanUpdate);
    // Called by hand once, since the clan may have been known before this registered. It also
    // brings in the history.
    OnClanUpdate();
    ServiceManager::PlayerDisplayDataTracker().Fetch([] {});
}

void ClanChatController::OnDestroyed() {
    ServiceManager::ChatService().ChatMessageReceivedEvent.UnRegister(this, &ClanChatController::OnMessage);
    ServiceManager::ClanService().MyClanUpdatedEvent.UnRegister(this, &ClanChatController::OnClanUpdate);
    // A newer chat may have taken the place already, and that one must stay.
    if (*inGame == this) *inGame = nullptr;
}

void ClanChatController::OnClanUpdate() {
    // Comes first because it sets _clan, on which the comparison below rests.
    ShowQuickInfo();
    std::string clan = _clan ? _clan->UniqueID : "";
    // Any news of the clan leads here, but the entries are rebuilt only when the clan is another
    // one. A new motto alone leaves them as they are.
    if (clan == _shownClan) return;
    _shownClan = clan;
    ClearMessages();
    // What was begun was meant for the other clan.
    if (MessageInputText) MessageInputText->Set("");
    if (_clan) ProcessHistory(ServiceManager::ChatService().History);
}

void ClanChatController::ShowQuickInfo() {
    _clan = ServiceManager::ClanService().MyClan();
    if (!_clan) return;
    NameFieldDetection::Show(NameLabel, _clan->ClanName);
    NameFieldDetection::Show(MottoLabel, _clan->Motto);
    if (auto badge = ClanIcon ? ClanUtils::LoadBadge(_clan->Badge) : nullptr) ClanIcon->SetPicture(badge);
}

// The maps, _changes and _blankEntry hold entry numbers of the list, which mean nothing once it is
// emptied. All of them have to be cleared together with it.
void ClanChatController::ClearMessages() {
    _pending.clear();
    _requestedGifts.clear();
    _requestedJoins.clear();
    _changes.clear();
    _blankEntry = 0;
    if (!MessageWindow) return;
    Entries()->Clear();
    // MakeRoom and UpdateScrollSize only add differences to the height, so it has to start from 0
    // here.
    MessageWindow->SetSize({MessageWindow->Size().x, 0});
}

// The lessons of a level are none of the chat's.
static bool IsTaught() {
    // When this is true there is a TutorialManager, so callers use its instance without a check.
    auto tutorials = TutorialManager::instance();
    return tutorials && !tutorials->MyBoardModel && TutorialManager::IsPlayingTutorial();
}

void ClanChatController::OnUpdate() {
    if (!MessageWindow || !MessageWindow->Object().ActiveInTree()) return;
    // The lesson can also end without the chat being told. The blank entry was there only for it
    // and goes now.
    if (_tutorialPlaying && !IsTaught()) {
        ChatTutorialEnded();
        ClearBlankMessage();
    }
    if (!_tutorialPlaying)
        for (std::size_t count = _pending.size(); count > 0 && !_pending.empty(); count--) {
            // The number of rounds is fixed before the loop, because Show puts a message back into
            // _pending when the window is no longer in sight. With three waiting messages there
            // are at most three rounds, where a loop until empty might never end.
            auto message = std::move(_pending.front());
            // Taken out before Show, which may itself add to _pending.
            _pending.pop_front();
            Show(message);
        }
    FollowKeyboard();
}

void ClanChatController::FollowKeyboard() {
    auto& keyboard = *engine::ScreenKeyboard;
    bool isOpen = keyboard.Visible && keyboard.Area.height > 0;
    // Once the keyboard has closed, _keyboardOpen lets one more pass through, which puts the
    // window back to its normal lower edge. After that nothing is done until the keyboard opens
    // again.
    if (!ChatWindow || (!isOpen && !_keyboardOpen)) return;
    _keyboardOpen = isOpen;
    float bottom = _messageInputHeight;
    auto canvas = ChatWindow->GetCanvas();
    auto parent = ChatWindow->ParentRect();
    if (isOpen && canvas && parent)
        // The keyboard's upper edge, in the units in which the window is placed.
        if (auto edge = parent->PointAt({0, keyboard.Area.y + keyboard.Area.height}, canvas->SeenBy()))
            bottom = std::max(bottom, edge->y - parent->LocalRect().y);
    // The distance counts from the parent's lower edge. If that lies at -400 and the keyboard's
    // upper edge at -100, bottom is 300. With the keyboard closed, or lower than the input field,
    // it is _messageInputHeight.
    ChatWindow->SetOffsetMin({ChatWindow->OffsetMin().x, bottom});
}

// ---------------------------------------------------------------------- What comes

void ClanChatController::ProcessHistory(const std::vector<ChatMessageModel>& history) {
    // Goes to Show and not to OnMessage, so old lines cause no sound, no badge and no pending
    // request.
    for (auto& message : history) Show(message);
}

void ClanChatController::OnMessage(const ChatMessageModel& message) {
    Show(message);
    if (MessageWindow) Entries()->ShowRows();
    // Null for a chat that isn't standalone, which therefore never touches the level's menu.
    auto menu = StandaloneChat ? MainUI() : nullptr;
    if (menu && IsHidden()) {
        SoundManager::PlaySFX(SFXNames::CHAT_NEWREQUEST);
        CGUtil::SetActive(menu->ChatNoticeBadge, true);
    }
    if (message.Type == ChatType::RequestGift) {
        // Only one request is kept, so a newer one takes the place of the last.
        _pendingRequest = message;
        // The player's own wish is no news.
        if (OtherPlayers::IsLocal(message.SenderId)) _pendingRequest = std::nullopt;
        if (menu) menu->HandleChatRequest();
    }
    bool isOver = message.Type == ChatType::ReceiveGift || message.Type == ChatType::CancelGift;
    // The ids are compared because the gift may belong to an older request, and the newer one is
    // still open then.
    if (isOver && _pendingRequest && _pendingRequest->Id == message.Id) _pendingRequest = std::nullopt;
}

void ClanChatController::Show(const ChatMessageModel& message) {
    // OnUpdate shows these messages again, in their order, in a frame in which the window is in
    // sight.
    if (!MessageWindow || !MessageWindow->Object().ActiveInTree()) {
        _pending.push_back(message);
        return;
    }
    switch (message.Type) {
    case ChatType::Joined:
        // Whoever has let him in, the request is answered.
        AnswerJoin(message, &ClanJoinRequestView::Accepted);
        return ReceiveChatMessage(message);
    case ChatType::Text:
    case ChatType::ClanPromote:
    case ChatType::ClanDemote:
    case ChatType::EventRankUp:
    case ChatType::EventRankDown: return ReceiveChatMessage(message);
    case ChatType::RequestGift: return ItemRequested(message);
    case ChatType::JoinRequest:
    case ChatType::ProposedInvite: return JoinRequestReceived(message);
    case ChatType::Achievement: return ReceiveAchievement(message);
    case ChatType::Score: return ReceiveBoast(message);
    case ChatType::Left:
    // message.Id is the player who has gone. His request to join, if it still stands in the list,
    // goes with him, while the line about his leaving stays.
    case ChatType::Kick: ReceiveChatMessage(message); return Forget(_requestedJoins, message.Id);
    case ChatType::CancelGift: return Forget(_requestedGifts, message.Id);
    default: Answer(message);
    }
}

// A later line tells what has come of an entry.
void ClanChatController::Answer(const ChatMessageModel& message) {
    switch (message.Type) {
    case ChatType::ReceiveGift:
        // extract takes the request out of the map, so a second gift for the same request finds
        // nothing. The entry itself stays in the list.
        if (auto gift = _requestedGifts.extract(message.Id))
            Change<ClanGiftRequestView>(gift.mapped(), [giver = message.SenderId](ClanGiftRequestView& entry) {
                // The name is looked up each time the change is applied, so a row filled later
                // shows the name known by then.
                entry.Donated(giver, OtherPlayers::NameOf(giver));
            });
        return;
    case ChatType::JoinInvite:
    case ChatType::JoinAccept: return AnswerJoin(message, &ClanJoinRequestView::Accepted);
    case ChatType::JoinDecline:
    case ChatType::ProposedUninvite: return AnswerJoin(message, &ClanJoinRequestView::Declined);
    default: Log::Warning(this, "Unhandled message type received.");
    }
}
void ClanChatController::AnswerJoin(const ChatMessageModel& message, void (ClanJoinRequestView::*answer)()) {
    // Unlike a gift, the request stays in the map after its answer. That way a later Left or Kick
    // still finds the entry and removes it.
    if (auto request = _requestedJoins.find(message.Id); request != _requestedJoins.end())
        Change<ClanJoinRequestView>(request->second, [answer](ClanJoinRequestView& entry) { (entry.*answer)(); });
}

// ---------------------------------------------------------------------- Its entries

Ref<LongList> ClanChatController::Entries() const { return LongList::On(MessageWindow); }

// Adds an entry and returns its number, or 0 if the template or the window is missing. Callers
// keep the number only if it isn't 0. The function show runs each time the row is filled and not
// just now, so whatever it needs has to be captured by value.
template <class View>
int ClanChatController::Add(const std::shared_ptr<Template>& kind, std::function<void(View&)> show) {
    if (!kind || !MessageWindow) return 0;
    // The frame of adding is kept, and the lambda compares it with the frame of filling to tell a
    // new entry from an old one that scrolls back into sight.
    auto fill = [this, show, frame = engine::Time->Frame()](SceneObject& row, int number) {
        auto view = row.Find<View>();
        if (!view) return;
        view->Entry = number;
        show(*view);
        // Only what is new comes with a leap.
        if (frame != engine::Time->Frame()) view->StandStill(Entries()->HeightOf(number));
        // Applied after show, which has just set the row to its first state, and in the order in
        // which they came. A request that has been accepted would otherwise look open again after
        // scrolling.
        if (auto changes = _changes.find(number); changes != _changes.end())
            for (auto& change : changes->second) change(*view);
    };
    int entry = Entries()->Add(kind, CGUtil::SafeAction(this, fill));
    // The height can be asked for only once the entry is in the list.
    MakeRoom(entry, Entries()->HeightOf(entry));
    return entry;
}

// Applies a change to an entry of the given View, now if it has a row, and again whenever that row
// is filled. View has to be the type with which the entry was added, because the stored change
// casts to it without a check.
template <class View> void ClanChatController::Change(int entry, std::function<void(View&)> change) {
    auto row = Entries()->RowOf(entry);
    if (auto view = row ? row->Find<View>() : nullptr) change(*view);
    _changes[entry].push_back([change](Component& view) { change(static_cast<View&>(view)); });
}

void ClanChatController::Forget(std::map<std::string, int, std::less<>>& entries, const std::string& id) {
    // An id without an entry is normal, for example a member who leaves long after joining, and
    // then nothing happens.
    if (auto entry = entries.extract(id)) Remove(entry.mapped());
}

void ClanChatController::Remove(int entry) {
    // Done first, because the height and the place of the entry are unknown once it has been
    // removed.
    MakeRoom(entry, -Entries()->HeightOf(entry));
    Entries()->Remove(entry);
    _changes.erase(entry);
}
void ClanChatController::SetHeight(int entry, float height) {
    // Only the difference counts: an entry that grows from 60 to 90 needs 30 more. It has to be
    // taken before the list learns the new height.
    MakeRoom(entry, height - Entries()->HeightOf(entry));
    Entries()->SetHeight(entry, height);
}

void ClanChatController::ReceiveChatMessage(const ChatMessageModel& message) {
    bool isOwn = OtherPlayers::IsLocal(ClanChatMessageModel(message).SenderPlayerID);
    // This also serves lines about joining, leaving and ranks. The template depends only on
    // whether the sender is the player.
    Add<ClanChatMessageView>(isOwn ? OwnMessage : OtherMessage, [this, message](ClanChatMessageView& entry) {
        entry.InitFromChatModel(ClanChatMessageModel(message), this);
    });
}

void ClanChatController::ItemRequested(const ChatMessageModel& message) {
    int entry = Add<ClanGiftRequestView>(GiftRequest, [this, message](ClanGiftRequestView& entry) {
        entry.InitWithModel(ClanChatMessageModel(message), this);
    });
    std::string request = ClanChatMessageModel(message).RequestID;
    // Without a number there is no entry to change, and without an id no later line could refer to
    // it.
    if (entry && !request.empty()) _requestedGifts[request] = entry;
}

void ClanChatController::JoinRequestReceived(const ChatMessageModel& message) {
    // Whoever reads this chat needn't decide about himself.
    if (OtherPlayers::IsLocal(message.Id)) return;
    int entry = Add<ClanJoinRequestView>(JoinRequest, [this, message](ClanJoinRequestView& entry) {
        // Somebody may have proposed it.
        std::string inviter = message.SenderId == message.Id ? "" : message.SenderId;
        // In a request of his own the player is both sender and id, so inviter stays empty. If p2
        // proposes p1, the id is p1 and the inviter p2.
        entry.InitWithModel(message.Id, inviter, message.Timestamp, this);
    });
    if (entry) _requestedJoins[message.Id] = entry;
}

void ClanChatController::ReceiveBoast(const ChatMessageModel& message) {
    Add<ClanScoreBoastView>(BoastMessage, [this, message](ClanScoreBoastView& entry) {
        entry.InitWithModel(ClanChatMessageModel(message), this);
    });
}
void ClanChatController::ReceiveAchievement(const ChatMessageModel& message) {
    Add<ClanChatMessageView>(AchievementMessage, [this, message](ClanChatMessageView& entry) {
        entry.InitFromChatModel(ClanChatMessageModel(message), this);
    });
}

// Tells how far the content reaches below the view's lower edge. With the view's edge at -300, the
// window at 0 and its own lower edge at -500, 200 are hidden. The result is 0 or less when the end
// of the list is in view.
float ClanChatController::HiddenBelow() const {
    auto view = MessageWindow ? MessageWindow->ParentRect() : nullptr;
    if (!view) return 0;
    return view->LocalRect().y - MessageWindow->Object().LocalPosition().y - MessageWindow->LocalRect().y;
}
void ClanChatController::ShowNewest() {
    float hidden = HiddenBelow();
    if (hidden <= 0) return;
    auto& window = MessageWindow->Object();
    // Raising the window by the hidden length brings its lower edge onto that of the view: in the
    // example above, by 200.
    window.SetLocalPosition(window.LocalPosition() + Vector3(0, hidden, 0));
}

void ClanChatController::MakeRoom(int entry, float amount) {
    UpdateScrollSize(amount);
    if (!MessageWindow || amount == 0) return;
    // Who is at the end sees what is new. Who reads older lines keeps them where they are, whatever comes below.
    constexpr float atTheEnd = 10;
    auto& window = MessageWindow->Object();
    float hidden = HiddenBelow();
    // The window moves only if the entry lies below what is in view. With 200 hidden, a new line
    // of 60 at the end has nothing after it, and the window goes down by 60. An entry with 300
    // after it isn't below the view, and the window stays. A removal passes a negative amount and
    // moves it the other way.
    if (hidden > atTheEnd && Entries()->LengthAfter(entry) < hidden)
        window.SetLocalPosition(window.LocalPosition() - Vector3(0, amount, 0));
}

void ClanChatController::UpdateScrollSize(float amount) {
    if (!MessageWindow) return;
    // Held at 0, so that removals can't make the height negative.
    MessageWindow->SetSize({MessageWindow->Size().x, std::max(0.f, MessageWindow->Size().y + amount)});
}

// ---------------------------------------------------------------------- What the player does

void ClanChatController::PostChatMessage() {
    if (!MessageInputText || !OwnMessage) return;
    // Copied, since the field is emptied before the text is sent.
    std::string text(engine::Trimmed(MessageInputText->Text()));
    // It stays in its field, or it would be gone if the game ends before there is a connection.
    if (!text.empty() && !DeviceManager::IsDeviceConnectedToNetwork()) return ClanInfo::ShowError();
    // Text of nothing but spaces is cleared as well, but not sent.
    MessageInputText->Set("");
    if (text.empty()) return;
    // Whoever has read older lines sees that his own has come.
    ShowNewest();
    // No entry is added here. The line appears when it comes back through the service's event.
    ServiceManager::ChatService().Send(text);
    SoundManager::PlaySFX(SFXNames::MESSAGE_SEND);
}
void ClanChatController::MessageInputEdit(const std::string& text) {
    // The button for wishes is there only while nothing is typed.
    CGUtil::SetActive(RequestItemButton, text.empty());
}
void ClanChatController::MessageInputEnded() {
    // Editing can end in other ways than by Return, and then the text stays unsent in its field.
    if (engine::Input->WasPressed(engine::Key::Return)) PostChatMessage();
}

void ClanChatController::SendBoastMessage(const std::string& playerId, int level, int score) {
    ServiceManager::ChatService().SendBoast(playerId, level, score);
}

void ClanChatController::InfoButtonPressed() {
    if (auto info = ClanInfo::instance()) info->ShowClanInfo(ServiceManager::ClanService().MyClan());
}

// ---------------------------------------------------------------------- Wishes

void ClanChatController::ShowWishes(bool show) {
    // Stopping when the panel is already in the wanted state also keeps Lines from being moved
    // twice by the same amount.
    if (!RequestPanel || !MessagePanel || RequestPanel->Object().Active() == show) return;
    MessagePanel->SetActive(!show);
    CGUtil::SetActive(RequestPanel, show);
    if (!Lines) return;
    // They are higher, and the newest entries stay in view above them.
    auto top = [](SceneObject& panel) { return engine::NeedRect(panel)->OffsetMax().y; };
    float more = top(RequestPanel->Object()) - top(*MessagePanel);
    // In steps, since the player may go back halfway.
    engine::Schedule
        ->Value(&Lines->Object(), 0.f, show ? more : -more, 0.15f,
                [lines = Lines, moved = 0.f](float way) mutable {
                    // Only the part since the last call is added: at 12 and then 30 the steps are
                    // 12 and 18. If closing starts while opening still runs, both add their steps,
                    // and the sum is 0 in the end.
                    float step = way - std::exchange(moved, way);
                    lines->SetOffsetMin(lines->OffsetMin() + Vector2(0, step));
                })
        .With(Ease::OutQuad);
}

void ClanChatController::RequestButtonPressed() {
    if (!RequestPanel || !MessagePanel) return;
    ShowWishes(true);
    if (IsTaught()) TutorialManager::instance()->ContinueClanTutorial(untilTheTutorialGoesOn);
    auto& gifts = ServiceManager::ClanGiftingService();
    // The order counts: a gift that has arrived is shown even while the wait for the next request
    // is running.
    if (auto pending = gifts.PendingGift())
        RequestPanel->ShowHasItemPanel(*pending, gifts.GiftGiver());
    else if (gifts.NextRequestTime() > CGUtil::GetUTCSeconds())
        RequestPanel->ShowCooldown(gifts.NextRequestTime());
    else
        RequestPanel->ShowRequestPanel();
}

void ClanChatController::CloseRequestPanel() { ShowWishes(false); }

void ClanChatController::GiftItemRequestedAtIndex(int index) {
    auto& gifts = ServiceManager::ClanGiftingService();
    auto& offered = GameConfig::instance().ClanGifts;
    if (IsTaught()) {
        _tutorialPlaying = true;
        // In the lesson nothing is requested from the service, and a blank entry stands in the
        // list instead. Choosing again doesn't add a second one.
        if (!_blankEntry && BlankMessage && MessageWindow) {
            _blankEntry = Entries()->Add(BlankMessage, [](SceneObject&, int) {});
            Entries()->SetHeight(_blankEntry, _blankHeight);
            // The entry was added to the list directly and not through Add, so the window's height
            // has to be raised here.
            UpdateScrollSize(_blankHeight);
        }
        TutorialManager::instance()->ContinueClanTutorial(untilTheTutorialGoesOn);
    } else if (gifts.CanRequestGift() && MessageWindow && OwnMessage && index >= 0 && index < int(offered.size())) {
        ShowNewest();
        // An empty id in the answer means that the request has failed, and only then is there a
        // message. The network is checked at that moment to choose the text.
        gifts.RequestGift(offered[std::size_t(index)].ColonSeparatedString(),
                          CGUtil::SafeAction(this, [](const std::string& requestId) {
                              if (!requestId.empty()) return;
                              bool isOffline = !DeviceManager::IsDeviceConnectedToNetwork();
                              MenuManager->ShowWarning(
                                  Localizer::Key("warning"),
                                  Localizer::Key(isOffline ? "popup_no_connection_desc" : "clan_gift_request_failed"));
                          }));
    }
    // The panel closes in every case, also when the index was out of range or no request was
    // possible.
    CloseRequestPanel();
}

void ClanChatController::ClearBlankMessage() {
    // Set to 0 along with the removal, so a second call does nothing and a later lesson can add a
    // new one.
    if (_blankEntry) Remove(std::exchange(_blankEntry, 0));
}

// ---------------------------------------------------------------------- For developers

void ClanChatController::DebugButtonPressed() {
    if (DebugSelect) CGUtil::SetActive(DebugSelect, !DebugSelect->Object().Active());
}

void ClanChatController::DebugOptionSelected(int option) {
    constexpr ChatType kinds[] = {ChatType::None, ChatType::Text, ChatType::RequestGift, ChatType::JoinRequest};
    _samples.Cancel();
    // The samples before have already been stopped, so option 0, or one beyond the list, just ends
    // them.
    if (option < 1 || option >= int(std::size(kinds))) return;
    _samples = engine::Schedule->Timer(this, 0, 1, [this, kind = kinds[option]] {
        auto number = std::to_string(++_sampleCount);
        // Goes straight to Show, so samples are neither sent to the clan nor kept in the history.
        Show({kind, "sample " + number, "sample", "", CGUtil::GetEpochMilliseconds(), "Line " + number, "ROCKET:1"});
    });
}

// ---------------------------------------------------------------------- Over the board

Ref<InGameMenuController> ClanChatController::MainUI() { return InGameMenuController::instance(); }

// A chat that is part of another screen is never hidden in this sense, as it has no
// StandaloneChat.
bool ClanChatController::IsHidden() const { return StandaloneChat && StandaloneCanvas && !StandaloneCanvas->Active(); }

// While the chat is open, the player can't swap pieces, and the back button doesn't reach the
// level's pause button. Each call with true needs a later one with false, or the level stays held.
void ClanChatController::HoldLevel(bool hold) {
    SwapController::SetCanSwap(!hold);
    _holdsLevel = hold;
    auto level = MainUI();
    auto pause = level && level->PauseButton ? level->PauseButton->Object().Find<PhysicalBackButton>() : nullptr;
    if (pause) pause->SetEnabled(!hold);
}

void ClanChatController::ShowInGameChat() {
    if (!StandaloneCanvas) return;
    // If the chat is opened again during its outro, the planned HideCanvas would still come and
    // hide it while the level is held.
    CancelCalls(&ClanChatController::HideCanvas);
    StandaloneCanvas->SetActive(true);
    HoldLevel(true);
}

void ClanChatController::CloseInGameChat() {
    constexpr auto outro = "InGameChatOutro";
    constexpr float outroSeconds = 0.15f;
    // Closing a hidden chat must not release the level or play the outro.
    if (!StandaloneCanvas || IsHidden()) return;
    if (auto animator = StandaloneCanvas->Find<engine::Animator>()) animator->Play(outro);
    HoldLevel(false);
    // The level is free at once, while the canvas stays for the 0.15 seconds of the outro.
    CallIn(outroSeconds, &ClanChatController::HideCanvas);
}
void ClanChatController::HideCanvas() { CGUtil::SetActive(StandaloneCanvas, false); }
