// The clan's part in a level: its chat, and members who ask for a gift.
#include "app/store/redeemable_item.h"
#include "app/store/reward_kinds.h"
#include "board/level/board_util.h"
#include "board/screens/in_game_menu_controller.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/clan_service.h"
#include "services/social/player_display_data_tracker.h"
#include "ui/text_fixer.h"

void InGameMenuController::onClansDisabled() {
    CGUtil::SetActive(ChatButton, false);
    ServiceManager::ChatService().ShowInGameChat(false);
}

// Whoever was thrown out has nobody to write to.
void InGameMenuController::OnClanUpdate() {
    if (!ServiceManager::ClanService().MyClan()) onClansDisabled();
}

void InGameMenuController::ChatButtonPressed() {
    if (_youWinFlag || !_introDoneFlag || _usingBooster) return;
    CGUtil::SetActive(ChatNoticeBadge, false);
    ServiceManager::ChatService().ShowInGameChat(true);
}

void InGameMenuController::HandleChatRequest() {
    auto* board = BoardUtil::BoardModel();
    // The board also rests while a win is celebrated, when the button that skips it lies below the box.
    if (_youWinFlag || !board || board->MyState() != BoardModel::BoardState::AWAITING_MOVE) return;
    if (auto request = ServiceManager::ChatService().GetPendingRequest()) ShowGiftRequestBox(*request);
}

// What a message asks for: a reward that the game knows, one of it or more.
static std::shared_ptr<RedeemableItem> RewardIn(const ChatMessageModel& message) {
    auto wanted = GiftIn(message.Data);
    auto gift = wanted && wanted->Count > 0 ? RedeemableItem::Create(*wanted) : nullptr;
    return dynamic_cast<NullRedeemableItem*>(gift.get()) ? nullptr : gift;
}

void InGameMenuController::ShowGiftRequestBox(const ChatMessageModel& message) {
    auto gift = RewardIn(message);
    _currentRequest = gift ? std::make_shared<ChatMessageModel>(message) : nullptr;
    if (ChatRequestLabel) {
        // Other players choose their names, so these are no place for colours.
        ChatRequestLabel->Style().tags = false;
        auto sender = ServiceManager::PlayerDisplayDataTracker().GetDisplayName(message.SenderId);
        FixedText(ChatRequestLabel, Localizer::Key("clan_box_request", {sender}));
    }
    if (ChatItemIcon && gift) ChatItemIcon->SetPicture(gift->GetRewardSprite());
    CGUtil::SetActive(ChatItemSendButton, gift != nullptr);
    // Each player can give so many of a kind a day.
    if (ChatItemSendButton && gift)
        ChatItemSendButton->SetInteractable(ServiceManager::ClanGiftingService().RemainingGifts(gift->Type()) > 0);
    auto box = ChatRequestBox;
    if (!box) return;
    engine::CancelTweens(box);
    box->SetLocalScale({});
    box->SetActive(true);
    engine::Scale(box, 1, 0.4f).With(Ease::OutBack);
    engine::Scale(box, 0, 0.25f).With(Ease::InBack).Delay(3).Then(box, [box] { box->SetActive(false); });
}

void InGameMenuController::SendClanItemPressed() {
    if (!_currentRequest) return ClearSendClanItem();
    // A second press would give another one.
    CGUtil::SetActive(ChatItemSendButton, false);
    ServiceManager::ClanGiftingService().FulfillRequest(
        _currentRequest->Id, GiftIn(_currentRequest->Data)->ColonSeparatedString(),
        CGUtil::SafeAction(this, [this, request = _currentRequest](bool isSent) {
            // Somebody else may have asked meanwhile.
            if (request != _currentRequest) return;
            if (isSent) return ClearSendClanItem();
            CGUtil::SetActive(ChatItemSendButton, true);
        }));
}

void InGameMenuController::ClearSendClanItem() {
    _currentRequest = nullptr;
    CGUtil::SetActive(ChatItemSendButton, false);
    CGUtil::SetText(ChatRequestLabel, "");
}
