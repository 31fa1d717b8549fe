#pragma once
#include "core/engine.h"

namespace engine {
class Button;
class Image;
class Label;
class UIRect;
}

// A bubble of speech that is as large as its text. A tap on one at the edge of the screen leads the camera to the animal,
// on any other it closes.
class AnimalChatBubble : public Component {
public:
    void Init(float popInDuration, float popOutDuration);
    void InitZoomButton(Ref<SceneObject> target);
    Ref<SceneObject> Target() const { return _zoomTarget; }

    struct Look {
        int fontSize = 14;
        float lineSpacing = 1, bottomMargin = 0, topMargin = 0;
    };

    // An ellipsis takes the place of the text.
    void SetText(const std::string& text, const Look& look, bool useEllipsis);

    // Grows as soon as the text is laid out.
    void PopIn() { Start(&AnimalChatBubble::StartAnim); }
    void ShowNoAnim();

    // How far it reaches above the point where it stands.
    float Top() const;
    float Bottom() const;
    void Close();
    bool IsClosed() const { return _isClosed; }

    void Describe(Fields& fields) override;

    // What is moved and scaled.
    Ref<engine::UIRect> ChatParent;

    Ref<engine::Label> ChatText;
    Ref<engine::UIRect> Backer;
    Ref<SceneObject> EllipsisObj;
    Ref<engine::Button> ZoomButton;

    // A face on a disc says who speaks where the animal itself isn't seen. May be missing.
    Ref<engine::Image> Speaker;
    Ref<SceneObject> SpeakerDisc;

    bool IsOffScreen = false;

private:
    Routine StartAnim();
    void zoomToTarget();
    float getWidth() const;
    float _popInDuration = 0, _popOutDuration = 0, _topMargin = 0;
    Ref<SceneObject> _zoomTarget;
    bool zooming = false, _useEllipsis = false, _isClosed = false;
};
