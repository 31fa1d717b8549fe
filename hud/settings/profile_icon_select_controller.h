/*
 * Declares an entry of the icon list, which keeps an icon's id and its menu between Init and
 * OnPress.
 */
#pragma once
#include "core/engine.h"

class SettingsMenuController;
struct PlayerIconData;
namespace engine {
class Image;
}

// One of the pictures from which players choose theirs, in the settings.
class ProfileIconSelectController : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const PlayerIconData& iconData, bool locked, bool selected, Ref<SettingsMenuController> controller);
    void SetSelected(bool selected);
    void OnPress();
    int IconId() const { return _iconId; }
    bool IsLocked() const { return _locked; }

    Ref<engine::Image> Icon;
    Ref<SceneObject> LockPanel, SelectedPanel;

private:
    Ref<SettingsMenuController> _controller;
    // Stays -1 until Init. The menu compares it with the pressed id to find the entry to mark.
    int _iconId = -1;
    bool _locked = false;
};
