#pragma once
#include "core/engine.h"
#include "services/social/clan_models.h"
#include "social/chat/clan_chat_message_model.h"

class AnimalIcon;
class ClanChatController;
class ImageUpdater;
class NameFieldDetection;
namespace engine {
class Button;
class Image;
class Label;
class LayoutSize;
class UIRect;
}

// A line of the clan's chat: who wrote it, what, and how long ago. It makes the list longer by its own height.
class ClanChatMessageView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void InitFromChatModel(const ClanChatMessageModel& model, Ref<ClanChatController> controller);
    void UpdateMessageLabels();
    std::string DisplayTime(const std::string& age);
    void PlayerIconPressed();

    // Shows an entry that was in the list before: without a leap, and as high as it is known to be with the room below it.
    void StandStill(float height);

    // Its number in the list.
    int Entry = 0;

    std::optional<ClanChatMessageModel> MyChatModel;

    Ref<engine::LayoutSize> MessageLayout;
    Ref<engine::Image> BackerImage;
    Ref<NameFieldDetection> NameLabel, MessageLabel;
    Ref<engine::Label> TimestampLabel;
    Ref<ImageUpdater> ProfilePic;
    Ref<AnimalIcon> AnimalPic;

protected:
    void Appear(std::int64_t timestamp, Ref<ClanChatController> controller);
    void ShowAge();

    // Gives the entry that height, and tells the list.
    void SetHeight(float height);

    Ref<ClanChatController> chatController;
    gs::data::DateTime localTime;

private:
    void RefreshLayout();
    Routine LayOutAtFrameEnd();
    void FitBubble();

    std::string _currentTime;
    bool _refreshOnEnable = false;

    // How high a row of text is, what is around them, and the room between two entries.
    float _lineHeight = 12, _frameHeight = 38, _spacing = 7;

    // The bubble is as wide as its text, up to this one. 0 leaves it as it is.
    float _longestLine = 0;
};

// Somebody asks for a gift. Others can give it.
class ClanGiftRequestView : public ClanChatMessageView {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void InitWithModel(const ClanChatMessageModel& model, Ref<ClanChatController> controller);
    void ShowRequestIcon();
    void DonateItemPressed();

    // Somebody has given it. Only an outline stays, and the text names the helper.
    void Donated(const std::string& playerId, const std::string& playerName);
    void GiftGiven();

    Ref<engine::Image> RequestIcon;
    Ref<engine::Button> DonateButton;

    // What is written beside the button. It takes the room of one that isn't there.
    Ref<engine::UIRect> Words;

    Color RequestedColor, FulfilledColor;

private:
    void ShowWhatIsLeft();
    void ShowButton(bool isShown);
    bool _isGiven = false;
};

// Somebody wants to join, or a member proposes somebody. Those who lead the clan decide.
class ClanJoinRequestView : public ClanChatMessageView {
public:
    void Describe(Fields& fields) override;

    // Without an inviter the player has asked.
    void InitWithModel(const std::string& playerId, const std::string& inviterId, std::int64_t timestamp,
                       Ref<ClanChatController> controller);
    void InfoButtonPressed();
    void AcceptButtonPressed();
    void DeclineButtonPressed();
    void Accepted();
    void Declined();
    void RemoveButtons();
    void AcceptCallback(const ClanPlayerResult& result);
    void DeclineCallback(const ClanPlayerResult& result);

    std::string PlayerId;
    Ref<SceneObject> ButtonObjects;

private:
    void Answer(const char* term);
    void Failed();
    void SetWaiting(bool waits);
    bool _proposed = false;
    float _heightWithButtons = 70, _heightWithout = 50;
};

// Somebody is proud of a score.
class ClanScoreBoastView : public ClanChatMessageView {
public:
    void Describe(Fields& fields) override;
    void InitWithModel(const ClanChatMessageModel& model, Ref<ClanChatController> controller);
    Ref<NameFieldDetection> BoastLabel;
};
