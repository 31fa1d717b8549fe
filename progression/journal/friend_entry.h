#pragma once
#include "app/config/friends_tab_config.h"
#include "core/engine.h"

namespace engine {
class Image;
class Label;
}

// Somebody of the vale, in the journal. Who hasn't been met yet is a shadow without a name.
class AdventureFriendEntry : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const FriendData& data);

    // Opens the friend's own page.
    void Pressed();

    Ref<engine::Label> NameLabel, TitleLabel;
    Ref<engine::Image> AnimalIcon;
    Ref<SceneObject> NewNotice, LockedBacker;

private:
    FriendData _data;
    bool _locked = true;
};
