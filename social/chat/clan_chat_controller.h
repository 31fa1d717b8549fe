#pragma once
#include "core/engine.h"
#include "services/social/chat_service.h"
#include "social/chat/clan_chat_message_view.h"
#include <deque>

class ClanGiftRequestPanel;
class ImageUpdater;
class InGameMenuController;
class LongList;
class NameFieldDetection;
struct ClanModel;
namespace engine {
class DropDown;
class Image;
class TextField;
class UIRect;
}

// The clan's chat. One stands on the clan's page in the world, another one over the board of a level, which shows while
// the player asks for it. Lines that come meanwhile wait until the list can be seen.
class ClanChatController : public Component {
public:
    // The one over the board, or none.
    static Ref<ClanChatController> InGame();

    void Describe(Fields& fields) override;
    void OnStart() override;
    // What was open may have changed meanwhile.
    void OnEnabled() override {
        CloseRequestPanel();
        ShowNewest();
    }
    void OnUpdate() override;
    void OnDestroyed() override;

    void ProcessHistory(const std::vector<ChatMessageModel>& history);

    // Each adds an entry of its kind.
    void ReceiveChatMessage(const ChatMessageModel& message);
    void ItemRequested(const ChatMessageModel& message);
    void JoinRequestReceived(const ChatMessageModel& message);
    void ReceiveBoast(const ChatMessageModel& message);
    void ReceiveAchievement(const ChatMessageModel& message);

    void PostChatMessage();
    void MessageInputEdit(const std::string& text);

    // Return sends the message. A press beside it leaves it as it is.
    void MessageInputEnded();
    void InfoButtonPressed();

    // What the player can ask the clan for.
    void RequestButtonPressed();
    void GiftItemRequestedAtIndex(int index);
    void CloseRequestPanel();

    void SendBoastMessage(const std::string& playerId, int level, int score);

    // Entries make the list longer by their height, up to the next one.
    void UpdateScrollSize(float amount);
    void SetHeight(int entry, float height);
    void Remove(int entry);

    // Over the board. Swaps wait meanwhile.
    void ShowInGameChat();
    void CloseInGameChat();
    bool IsHidden() const;

    // No longer once it closes, though it can still be seen for a moment.
    bool HoldsLevel() const { return _holdsLevel; }

    // The last wish that came, handed out once.
    std::optional<ChatMessageModel> GetPendingRequest() { return std::exchange(_pendingRequest, std::nullopt); }

    // The tutorial puts room for its words into the list.
    void ChatTutorialEnded() { _tutorialPlaying = false; }
    void ClearBlankMessage();

    // For developers: one more line of the chosen kind each second. The template hides the choice.
    void DebugButtonPressed();
    void DebugOptionSelected(int option);

    std::shared_ptr<Template> OtherMessage, OwnMessage, GiftRequest, AchievementMessage, BoastMessage, JoinRequest,
        BlankMessage;

    // What holds the entries, and all that stands above the keyboard.
    Ref<engine::UIRect> MessageWindow, ChatWindow;

    // Where the entries can be seen.
    Ref<engine::UIRect> Lines;

    Ref<SceneObject> RequestItemButton, MessagePanel;
    Ref<ClanGiftRequestPanel> RequestPanel;
    Ref<engine::TextField> MessageInputText;
    Ref<NameFieldDetection> NameLabel, MottoLabel;
    Ref<engine::Image> ClanIcon;

    Ref<engine::DropDown> DebugSelect;

    bool StandaloneChat = false;
    Ref<SceneObject> StandaloneCanvas;

private:
    void OnMessage(const ChatMessageModel& message);
    void OnClanUpdate();
    void ShowQuickInfo();
    void Show(const ChatMessageModel& message);
    void Answer(const ChatMessageModel& message);
    void AnswerJoin(const ChatMessageModel& message, void (ClanJoinRequestView::*answer)());
    void ClearMessages();
    void FollowKeyboard();
    void HideCanvas();

    // Puts the wishes in the place of the line to write in, or takes them away.
    void ShowWishes(bool show);

    // Below the chat no piece is swapped, and the back key doesn't pause the level.
    void HoldLevel(bool hold);

    static Ref<InGameMenuController> MainUI();

    Ref<LongList> Entries() const;

    // Adds an entry, which `show` fills each time it comes into sight. Answers its number.
    template <class View> int Add(const std::shared_ptr<Template>& kind, std::function<void(View&)> show);

    // What has come of an entry. It may be out of sight.
    template <class View> void Change(int entry, std::function<void(View&)> change);

    // An entry has become longer by so much.
    void MakeRoom(int entry, float amount);

    // How much of the lines lies below the window.
    float HiddenBelow() const;
    void ShowNewest();
    void Forget(std::map<std::string, int, std::less<>>& entries, const std::string& id);

    std::shared_ptr<ClanModel> _clan;
    std::string _shownClan;
    std::deque<ChatMessageModel> _pending;

    // The entries that wait for an answer, by the request's id.
    std::map<std::string, int, std::less<>> _requestedGifts, _requestedJoins;

    // What has come of entries, in order. It happens again whenever they come back into sight.
    std::map<int, std::vector<std::function<void(Component&)>>> _changes;

    std::optional<ChatMessageModel> _pendingRequest;

    // The entry that the tutorial needs, or 0.
    int _blankEntry = 0;

    bool _keyboardOpen = false, _tutorialPlaying = false, _holdsLevel = false;
    Tween _samples;
    int _sampleCount = 0;

    // How far above its parent's lower edge the window ends without a keyboard, and how high the tutorial's room is.
    float _messageInputHeight = 40, _blankHeight = 67;
};
