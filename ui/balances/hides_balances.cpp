#include "engine/base/clock.h"
#include "ui/menu_base.h"
#include "ui/resources_hud.h"

// While its object is to be seen, what the player owns gives way to it.
class HidesBalances : public Component {
public:
    void OnEnabled() override {
        _since = engine::Time->RealTime();
        _hidden = ResourcesHUD::GetActiveTypes();
        ResourcesHUD::ShowAll(false);
    }
    void OnDisabled() override {
        // A menu to which it has led has its own by now, and something else may show others.
        if (!MenuBase::GivesBack(_hidden, _since) && ResourcesHUD::GetActiveTypes().empty())
            ResourcesHUD::Restore(_hidden);
    }

private:
    ResourcesHUD::Types _hidden;
    double _since = 0;
};

static const Register<HidesBalances> registered("HidesBalances");
