#pragma once
#include "core/engine.h"
#include <memory>
#include <string>

enum class BoosterType : int;
namespace engine {
class Image;
class Label;
}

// A booster that the player owns. A press tells more about it.
class AdventureInventoryController : public Component {
public:
    void Describe(Fields& fields) override;
    void InitBoosterItem(BoosterType booster, int amount);
    void Pressed();

    Ref<engine::Image> ItemIcon;
    Ref<engine::Label> ItemLabel;

private:
    BoosterType _booster{};
};

// Something that a friend has sent, or asks for.
class AdventureInboxController : public Component {
public:
    void Describe(Fields& fields) override;
    void InitInboxItem(const std::string& playerName, bool claimItem);

    Ref<engine::Label> DescriptionLabel;
    Ref<SceneObject> SendButton, ClaimButton;
};
