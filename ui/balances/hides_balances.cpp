#include "ui/resources_hud.h"

// While its object is to be seen, what the player owns gives way to it.
class HidesBalances : public Component {
public:
    void OnEnabled() override {
        _hidden = ResourcesHUD::GetActiveTypes();
        ResourcesHUD::ShowAll(false);
    }
    void OnDisabled() override {
        // Something else may show others by now.
        if (ResourcesHUD::GetActiveTypes().empty()) ResourcesHUD::Restore(_hidden);
    }

private:
    ResourcesHUD::Types _hidden;
};

static const Register<HidesBalances> registered("HidesBalances");
