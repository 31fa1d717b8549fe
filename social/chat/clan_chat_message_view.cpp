/*
 * Fills an entry of the chat with its name, text, portrait and age, and fits the bubble and the
 * height to the text. The model and the controller are stored first, because the labels and the
 * layout rely on them. The height is measured only at the end of the frame and then passed to the
 * controller, which keeps the length of the list. While the entry is enabled, a tick renews its
 * age, which can widen the bubble again.
 */
#include "social/chat/clan_chat_message_view.h"
#include "animals/animal_icon.h"
#include "app/config/animals/animal_config.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "core/util/time_formatting.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "services/service_manager.h"
#include "services/social/player_display_data_tracker.h"
#include "social/chat/clan_chat_controller.h"
#include "social/friends/clan_info.h"
#include "social/friends/name_field_detection.h"
#include "social/friends/other_players.h"
#include "ui/picture_updaters.h"
#include "ui/text_fixer.h"

static const Register<ClanChatMessageView> registered("ClanChatMessageView");

void ClanChatMessageView::Describe(Fields& fields) {
    ENGINE_FIELDS(MessageLayout, BackerImage, NameLabel, MessageLabel, TimestampLabel, ProfilePic, AnimalPic);
    fields("LineHeight", _lineHeight);
    fields("FrameHeight", _frameHeight);
    fields("Spacing", _spacing);
    fields("LongestLine", _longestLine);
    fields("PlayerIconPressed", &ClanChatMessageView::PlayerIconPressed);
}

void ClanChatMessageView::OnEnabled() {
    // Paired with the UnRegister in OnDisabled, so that an entry gets ticks only while it is
    // enabled.
    GlobalEvent->Tick.Register(this, &ClanChatMessageView::ShowAge);
    // A view that hasn't been filled yet has no time to show. The second test covers one that went
    // through Appear without a chat model.
    if (MyChatModel || !_currentTime.empty()) ShowAge();
    // Makes up for the layout that UpdateMessageLabels put off while the chat was hidden. The
    // exchange clears the flag, so it runs once.
    if (std::exchange(_refreshOnEnable, false)) RefreshLayout();
}
void ClanChatMessageView::OnDisabled() { GlobalEvent->Tick.UnRegister(this, &ClanChatMessageView::ShowAge); }

// Call it after the entry was filled, as it stops the growing that Appear starts. The height
// includes the room below: 57 with a spacing of 7 gives a layout of 50. It is set directly, so the
// controller isn't told again.
void ClanChatMessageView::StandStill(float height) {
    engine::CancelTweens(&Object());
    Object().SetLocalScale(1);
    if (MessageLayout) MessageLayout->Height = height - _spacing;
}

void ClanChatMessageView::InitFromChatModel(const ClanChatMessageModel& model, Ref<ClanChatController> controller) {
    MyChatModel = model;
    // Comes before the labels, since fitting the bubble measures the timestamp and the layout asks
    // the controller whether it is hidden.
    Appear(model.TimestampUTC, std::move(controller));
    UpdateMessageLabels();
    auto& sender = model.SenderPlayerID;
    OtherPlayers::ShowPortrait(ProfilePic, sender);
    auto* player = ServiceManager::PlayerDisplayDataTracker().PlayerOf(sender);
    if (AnimalPic && player && AnimalConfig::instance()) AnimalPic->Init(*player, false, false);
}

void ClanChatMessageView::Appear(std::int64_t timestamp, Ref<ClanChatController> controller) {
    chatController = std::move(controller);
    localTime = CGUtil::LocalFromTimeStamp(timestamp);
    // DisplayTime also remembers the age, which ShowAge compares with later.
    CGUtil::SetText(TimestampLabel, DisplayTime(TimeFormatting::MessageDisplayTime(localTime)));
    // It grows out of the portrait, where its pivot lies.
    Object().SetLocalScale(0);
    engine::Scale(&Object(), 1, 0.2f).With(Ease::OutBack);
}

void ClanChatMessageView::PlayerIconPressed() {
    auto info = ClanInfo::instance();
    // Without a chat model the press does nothing.
    if (MyChatModel && info) info->ShowPlayerInfo(MyChatModel->SenderPlayerID);
}

// ---------------------------------------------------------------------- Its age

std::string ClanChatMessageView::DisplayTime(const std::string& age) {
    _currentTime = age;
    return age.empty() ? Localizer::Key("time_now") : Localizer::Key("time_ago", {age});
}
void ClanChatMessageView::ShowAge() {
    if (!TimestampLabel) return;
    auto age = TimeFormatting::MessageDisplayTime(localTime);
    // An empty age leaves the text as it stands, and an unchanged one spares a new measuring of
    // the bubble.
    if (age.empty() || age == _currentTime) return;
    TimestampLabel->SetText(DisplayTime(age));
    FitBubble();
}

// ---------------------------------------------------------------------- Its size

void ClanChatMessageView::UpdateMessageLabels() {
    if (!MyChatModel) return;
    NameFieldDetection::Show(NameLabel, MyChatModel->DisplayName);
    NameFieldDetection::Show(MessageLabel, MyChatModel->Message);
    FitBubble();
    if (chatController && chatController->IsHidden())
        _refreshOnEnable = true;
    else
        RefreshLayout();
}

void ClanChatMessageView::FitBubble() {
    auto bubble = BackerImage ? BackerImage->Object().Find<engine::UIRect>() : nullptr;
    auto text = MessageLabel ? MessageLabel->Label : nullptr;
    auto area = text ? text->Object().Find<engine::UIRect>() : nullptr;
    // A longest line of 0 switches the fitting off.
    if (_longestLine <= 0 || !bubble || !area) return;
    constexpr float betweenNameAndTime = 30;
    float head = betweenNameAndTime;
    if (NameLabel && NameLabel->Label) head += NameLabel->Label->PreferredSize().x;
    if (TimestampLabel) head += TimestampLabel->PreferredSize().x;
    // With a longest line of 200, a name of 60 and a time of 40, the head needs 130. A text of 90
    // then gets 130, and one of 300 gets 200. The min keeps the lower bound from passing the upper
    // one, which std::clamp doesn't allow.
    float width = std::clamp(text->PreferredSize().x + 1, std::min(head, _longestLine), _longestLine);
    // The bubble changes by what the text's area lacks or has too much: a bubble of 120 around an
    // area of 100 becomes 150 for a width of 130.
    bubble->SetSize({bubble->Size().x + width - area->Size().x, bubble->Size().y});
}

void ClanChatMessageView::RefreshLayout() { Start(&ClanChatMessageView::LayOutAtFrameEnd); }
Routine ClanChatMessageView::LayOutAtFrameEnd() {
    // Only then it is known where the text wraps.
    co_await engine::EndOfFrame();
    // With the default measures, three rows give 12 * 3 + 38 = 74.
    if (MessageLabel && MessageLabel->Label)
        SetHeight(_lineHeight * float(MessageLabel->Label->Lines()) + _frameHeight);
}

void ClanChatMessageView::SetHeight(float height) {
    if (!MessageLayout || !chatController) return;
    MessageLayout->Height = height;
    // The list counts the room below as well, so 74 is reported as 81. Entry must hold its number
    // by now, or the height goes to another entry.
    chatController->SetHeight(Entry, height + _spacing);
}
