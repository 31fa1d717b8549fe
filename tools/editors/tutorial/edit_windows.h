/*
 * Declares the four tabs of the tutorial editor, each of which fills in the hooks of
 * EditWindowBase for one part of the panel. The base class handles opening, closing and clicks,
 * and the windows write their values into the panel behind _context, so they keep little state of
 * their own. The public data members are the controls, templates and colours that Describe lists
 * as fields.
 */
#pragma once
#include "story/tutorials/ftue_coaching.h"
#include "tools/editors/tutorial/edit_window.h"
#include <optional>

class Pointer;
namespace engine {
class DropDown;
class Image;
class Label;
class Slider;
}

// What the player may touch meanwhile, and what the panel says.
class InputEditWindow : public EditWindowBase {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    Ref<engine::DropDown> InputDropdown;
    Ref<engine::Toggle> PopupToggle;
    Ref<engine::TextField> LocKeyInput;
    Ref<engine::Image> LocKeyBackground;
    Ref<engine::Label> PossibleKeysText, LocPreviewText;
    Color ValidKeyColor{0.485f, 0.753f, 0.435f, 1};

protected:
    void PopulateWindow() override;
    void CoordinateRemoved(Vector2Int cell, bool isRightClick) override;
    Color CoordinateAdded(Vector2Int cell, bool isRightClick) override;
    void ComponentToggled(bool isOn) override;

private:
    void OnInput(int index);
    void OnPopup(bool isShown);
    void OnTerm(const std::string& term);
    void ShowTerm() const;

    // The switch says whether only some cells react.
    void ShowWhetherLimited() const;

    // What reacted before the first cell was chosen. Without cells it holds again, or nobody could move.
    std::optional<FTUEAllowInput::BoardInputSetting> _settingBefore;
    // Known keys in their own spelling, sorted without regard to case and filled once in
    // OnCreated.
    std::vector<std::string> _localizationTerms;
    // Read from the field in OnCreated, and shown whenever the written key is unknown.
    Color _locKeyBackgroundOriginalColor;
};

// Where the hand goes.
class PointerEditWindow : public EditWindowBase {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    // Starts the demo over with the present values. Describe also lists it by name in a string,
    // which has to follow if it is renamed.
    void refreshDemo();
    Ref<engine::TextField> MyFadeDuration, MyHoverDuration, MyDelayDuration;
    std::shared_ptr<Template> DemoPointer;
    Ref<engine::DropDown> MyDropdown;

protected:
    void PopulateWindow() override;
    // A pointer has at most a source and a destination, so a third cell is refused until one of
    // the two is taken away.
    bool ShouldSelectCoordinate(Vector2Int, bool) override { return _selectedTiles.size() < 2; }
    void CoordinateRemoved(Vector2Int cell, bool isRightClick) override;
    Color CoordinateAdded(Vector2Int cell, bool isRightClick) override;
    // The demo stands outside this window, so closing the window has to stop it.
    void WindowClosed() override { StopDemo(); }
    void ComponentToggled(bool isOn) override;

private:
    void TakeCells();
    void OnDuration(const Ref<engine::TextField>& field, float Pointer::*duration);
    void OnForeground(int index);
    void StartDemo();
    void StopDemo();
    // A copy that this window makes and destroys itself. Null when there is no template or no
    // canvas.
    Ref<Pointer> _demoPointer;
};

// Which move the board suggests.
class HintEditWindow : public EditWindowBase {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    Ref<SceneObject> CustomHintExplanation;
    Ref<engine::DropDown> HintSettingDropdown;
    Ref<engine::TextField> DelayDuration;
    // For the cells after source and destination, which have the two click colours.
    Color HighlightHintSelectionColor{0.3f, 0.6f, 1, 0.7f};

protected:
    void PopulateWindow() override;
    bool ShouldSelectCoordinate(Vector2Int cell, bool isRightClick) override;
    void CoordinateRemoved(Vector2Int cell, bool isRightClick) override;
    Color CoordinateAdded(Vector2Int cell, bool isRightClick) override;
    void ComponentToggled(bool isOn) override;

private:
    void OnSetting(int index);
    void OnDelay(const std::string& text);
};

// What the dark leaves light.
class ScrimEditWindow : public EditWindowBase {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    Ref<engine::Slider> AlphaSlider;
    Ref<engine::DropDown> MyDropdown;
    float ScrimAlpha() const;
    // Changes the alpha alone and keeps the rest of the colour. Does nothing while the window is
    // closed.
    void SetScrimAlpha(float alpha);

protected:
    void PopulateWindow() override;
    void CoordinateRemoved(Vector2Int cell, bool isRightClick) override;
    Color CoordinateAdded(Vector2Int cell, bool isRightClick) override;
    void ComponentToggled(bool isOn) override;

private:
    void OnForeground(int index);
};
