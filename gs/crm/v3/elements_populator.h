#pragma once
#include "engine/scene/component.h"
#include "gs/crm/v3/popup_document.h"

namespace engine {
class Label;
class UIRect;
}

namespace gs::crm::v3::ui {

// A text that counts down to zero.
class TimerModule : public engine::Component {
public:
    void SetValues(const containers::PopupTimer& timer);

    // In the timer's format.
    std::string TimeRemaining() const;

    void OnFixedUpdate() override;

private:
    std::string _format;
    double _secondsLeft = 0;
    float _sinceLastSecond = 0;
};

// Makes the elements of a popup.
struct ElementsPopulator {
    using Rect = engine::Ref<engine::UIRect>;
    using ButtonPressed = std::function<void(const containers::PopupButton& button)>;

    // Six or eight hexadecimal digits. Any other text is a FormatError.
    static engine::Color HexToColor(std::string text);

    // The area of the popup on its canvas, and in it the part that moves, which is answered.
    static Rect InstantiateRoot(const containers::PopupRoot& popup, engine::SceneObject& canvas);

    static engine::Ref<engine::SceneObject>
    InstantiateAsset(const containers::PopupAsset& asset, engine::SceneObject& container, const ButtonPressed& pressed);
};
}
