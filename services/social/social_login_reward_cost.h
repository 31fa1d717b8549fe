#pragma once
#include "core/engine.h"

// Writes on the label beside it how much the first login to a social network is worth.
class SocialLoginRewardCost : public Component {
public:
    static std::string Cost();
    void OnStart() override;
    void OnDestroyed() override;

private:
    void updateCost();
};
