#pragma once
#include "core/engine.h"

class ChoiceTask;
class CustomizationModeMenu;
namespace engine {
class Canvas;
class Image;
}

// Floats over a place whose look the player can change.
class CustomizationNode : public Component {
public:
    void Describe(Fields& fields) override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

    void Init(const Ref<CustomizationModeMenu>& customizationMode, const Ref<ChoiceTask>& task);
    void onTap();

    // It grows into view, or shrinks out of it.
    void SetVisible(bool visible);
    const std::string& TaskId() const { return _taskId; }
    Ref<ChoiceTask> Task() const { return _task; }

    // Where it floats, and how far that is from the middle of what the hint leaves free. From 1 on it can't be seen.
    Vector3 Place() const;
    float FromMiddle() const;
    Ref<engine::Image> Icon;

private:
    void setIcon();
    void onRechooseFinished();
    Ref<CustomizationModeMenu> _customizationMode;
    Ref<ChoiceTask> _task;
    std::string _taskId;

    // The middle of the place.
    Vector3 _place;

    bool _isTapEnabled = false;
};

// The player goes over the map and changes the looks that were chosen before.
class CustomizationModeMenu : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void ClosePressed();

    // The nodes make way while a choice is made.
    void SetVisible(bool visible);

    // Where a node goes that belongs there, counted from the lower left: it keeps clear of the button that ends the mode.
    Vector2 BesideClose(Vector2 place) const;

    // Another look for each place, by chance.
    void randomizeChoices();

    std::shared_ptr<Template> NodePrefab;
    Ref<SceneObject> Nodes, CloseButton;

private:
    void createNodes();
    void createNode(const Ref<ChoiceTask>& task);
    void destroyNodes();

    // With none in the picture, the camera goes to the nearest one.
    void LeadToPlaces() const;
    void handleChoiceTaskLoaded(const Ref<ChoiceTask>& task);
    void handleChoiceTaskUnloaded(const std::string& taskId);
    void handleReload();
    std::vector<Ref<CustomizationNode>> _nodes;
    bool _isVisible = true;
};
