#pragma once
#include "core/engine.h"
#include "core/events/event.h"

namespace engine {
class UIRect;
}
class AnimalChatBubble;

// A bubble of speech over an animal in the world. It follows the animal over the screen, waits at the edge while that is out
// of sight, and keeps below the counters: there it stands beside the animal's head, or hangs below the animal, also where
// somebody else's head is in the way.
//     auto bubble = AnimalChatController::Open();
//     if (bubble) bubble->Init("hello", lion, true, true);
class AnimalChatController : public Component {
public:
    // There is one at a time. None where menus can't be opened.
    static Ref<AnimalChatController> Open();

    // Shows a term, or three dots for "dot_dot_dot". Without a target it stands at the left or the right edge.
    void Init(std::string_view key, Ref<SceneObject> target, bool left, bool autoOrient);
    void Close();
    OzmEvent<> CloseEvent;

    // Closes when there was time to read it.
    bool AutoClose = true;

    void Describe(Fields& fields) override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

    Ref<engine::UIRect> CanvasRT;

    // Copied as they are needed: over an animal, beside it, at an edge of the screen, and hanging.
    Ref<AnimalChatBubble> ChatBubbleR, ChatBubbleL, ChatBubbleBesideR, ChatBubbleBesideL, ChatBubbleRO, ChatBubbleLO,
        ChatBubbleUpLO, ChatBubbleUpRO;

private:
    // Where the bubble points to, in shares of the screen, and what it looks like there.
    struct Spot {
        Vector2 point, offset;
        Ref<AnimalChatBubble> shape;
        bool isOffscreen = false, isBehindButtons = false;
    };
    Vector2 TargetOnScreen() const;
    Vector2 OffsetNow() const;
    float HeightNow() const;
    float Surplus() const;
    void FindNeighbours();
    bool HasButtons() const;
    Vector2 BetweenButtons() const;
    Spot spawnNewBubble(Vector2 point, Vector2 offset) const;
    void MakeBubble();
    void Place();
    void handleMenuPushed(const std::string& name);
    void handleCutscene(const std::string&) { Close(); }
    void handleState();
    void handleButtons();
    void handleTutorial(const std::string&);
    void destroy();
    void ForgetBubble();
    Routine close();
    Routine changeBubbleType(Ref<AnimalChatBubble> shape);

    float _closeTime = 0, _charactersPerSecond = 20, _popInDuration = 0.3f, _popOutDuration = 0.2f;
    Vector2 _offset;

    // How much higher the animal reaches than that allows for.
    float _surplus = 0;

    // Whether others stood so close when it began to speak that a bubble at that cheek would seem to be theirs.
    bool _hasLeftNeighbour = false, _hasRightNeighbour = false;
    int _fontSize = 14;
    float _lineSpacing = 0.9f, _bottomMargin = 6, _topMargin = 9;
    Ref<AnimalChatBubble> _chosenBubbleType, _chatBubble;
    Ref<SceneObject> _targetObj;
    bool _left = false, _useEllipsis = false, _autoChangeOrientation = false, _isOpen = false, _isStory = false;
    std::string _dialogText;
};
