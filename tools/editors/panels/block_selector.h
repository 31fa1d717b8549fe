#pragma once
#include "board/obstacles/conveyors.h"
#include "core/engine.h"
#include "core/events/event.h"
#include "engine/ui/controls.h"
#include "tools/editors/panels/editor_template_model.h"
#include <functional>

ENGINE_ENUM(BlockSelectType, BASIC, SPAWNABLE, GOAL, OBSTACLE)

// One choice of several, asked for while a piece is being picked.
class BlockMenuSelectionPopup : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void UpdateDropdownMenu(const std::vector<std::string>& texts);
    void RegisterForStateSelectEvent(std::function<void(int)> handler) { _confirm = std::move(handler); }
    void UnregisterForStateSelectEvent() { _confirm = nullptr; }
    void ConfirmSelection();
    void OnCancelPopup();
    Ref<engine::DropDown> Items;
    Ref<engine::Button> Accept;

private:
    std::function<void(int)> _confirm;
};

// The pieces at the left of the editor, a column for each group. Whoever needs one asks for it, and gets the next pick:
//     selector->Ask("this goal", Editing->EditorTemplate.GoalTypes, BlockSelectType::GOAL, this, [this](auto& block,
//                   auto& name) { ... });
// A new request ends the one before. So does whoever goes on with the board, or with another level. Every pick is also
// taken in hand, to be placed on the board.
class BlockSelector : public Component {
public:
    static constexpr float MENU_ITEM_WIDTH = 60, MENU_DEFAULT_SIZE = 520;
    using Groups = EditorTemplateModel::Groups;
    using Picked = std::function<void(const BlockPtr& block, const std::string& name)>;

    static Ref<BlockSelector> Find();
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // Hears all picks, whoever asked.
    OzmEvent<const BlockPtr&, const std::string&> BlockSelected;

    void Ask(std::string_view whom, const Groups& groups, BlockSelectType type, engine::OwnerRef owner, Picked picked);

    // Shows the pieces for the board again.
    void EndRequest();

    // The same if anybody has asked.
    void DropRequest();

    // For whoever changes what is shown: a row that waits for its piece is known by its place.
    static void DropAnyRequest();

    // Shows those for the board that the list has no room for, or the list again.
    void ShowOthers();

    void SetBlockTypes(const Groups& groups);
    void OnFilterChange();
    void OnGamePieceClicked(const std::string& name, BlockPtr block = nullptr);

    // For buttons of pieces that the list doesn't show.
    void Take(const std::string& name) { OnGamePieceClicked(name); }
    void OnConveyorTypeChange(int index);
    void OnCreate();
    void SelectConveyorType(const std::string& shape);
    void OnRandomToggle(bool on);
    void setBlockProperty(const BlockPtr& block) const;

    BlockSelectType CurrentSelectionType = BlockSelectType::BASIC;
    std::string Selected;

    // The buttons that are shown, in their order.
    const std::vector<Ref<SceneObject>>& Buttons() const { return _buttons; }

    Ref<engine::TextField> Filter, RandomSetInput;
    Ref<engine::Label> Title;
    Ref<engine::UIRect> BlockBtnArea;
    std::shared_ptr<Template> PieceButton;
    Ref<SceneObject> NumberParamPopup, Others;
    Ref<BlockMenuSelectionPopup> MultiSelectorPopup;
    Ref<engine::DropDown> ConveyorSelector, PropertySelector, ColorSelector, TypeSelector;
    Ref<engine::Toggle> RandomShade;

private:
    using Conveyor = ConveyorModel::ConveyorType;
    void PopuplateBlocks(std::string_view filter);
    void PlaceButton(int group, int index, const Ref<SceneObject>& button);
    void Pick(const std::string& name, const BlockPtr& block);
    void AskForPool(const BlockPtr& block);
    void AskForNumber(const std::string& name, const BlockPtr& block);
    void ConfirmNumber();
    Ref<engine::TextField> NumberField() const;
    void Tell(const BlockPtr& block, const std::string& name);
    void MarkSelected();
    void OnPlacingChanged(const std::string&);

    Groups BlocksTypes;
    std::vector<Ref<SceneObject>> _buttons;
    int filterCol = 0, filterRow = 0, lastX = 0, lastY = 0;
    BlockPtr _selectedBlock;
    Conveyor _selectedConveyor = Conveyor::UP;

    struct Request {
        engine::OwnerRef owner;
        Picked picked;
    };
    std::optional<Request> _request;
};

// What is known of a piece, beside the button that shows it while the pointer rests there.
class HoverPopup : public Component, public engine::PointerListener {
public:
    static constexpr float HEADER_HEIGHT = 35, MARGIN_VERTICLE = 15;
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnPointerEnter(const engine::PointerEvent&) override { showHoverPopup(true); }
    void OnPointerLeave(const engine::PointerEvent&) override { showHoverPopup(false); }
    void showHoverPopup(bool show);
    std::shared_ptr<Template> Line;
    Ref<engine::UIRect> PopupRect;
    BlockPtr MyBlock;

private:
    std::vector<Ref<SceneObject>> _lines;
    float _lineHeight = 0;
    Vector2 _place;
};
