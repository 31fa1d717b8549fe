#pragma once
#include "core/engine.h"

namespace engine {
class Label;
class Pending;
}

// What is shown around the world: the level that comes next, the button that leads to it, and what the player owns.
class StatusMenu : public Component {
public:
    // The one that is shown.
    static Ref<StatusMenu> instance();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;
    void PlayPressed();

    Ref<engine::Label> LevelLabel;

    // The bar is made from the template, and goes with this menu.
    std::shared_ptr<Template> TopBar;
    Ref<class ResourcesHUD> ResourcesHUD;

private:
    void Refresh();

    // The screen before a level, and what closes over it, are whole at once.
    std::shared_ptr<engine::Pending> _drawn;
};
