#pragma once
#include "core/engine.h"
#include <memory>

class ISocialEvent;
namespace engine {
class Label;
class LineLayout;
}

// The badge of a live event among the buttons around the world. It shows itself while the event runs, with the time that
// is left, and leads to its information. A thing on the map may stand for the event, too: the template in
// content/Menus/EventBadges that MapObjectName names. A badge of a kind says which event it is for, and hears when that
// begins and ends.
class EventBadgeController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    virtual ISocialEvent* Event() const { return _evt.get(); }
    virtual std::string GetMapObjectLabel() const;

    // Its button, and the thing on the map.
    virtual void OnClick();

    // What made it.
    Ref<class EventBadgePanelManager> BadgeManager;

    // What is left, and the clock around it.
    Ref<engine::Label> TimerLabel;
    Ref<SceneObject> Clock;

    Ref<SceneObject> Notification;
    std::string MapObjectName;

protected:
    virtual void setVisible();
    virtual void setMapObjectVisible(bool visible);
    virtual void registerForEvents();
    virtual void onTick();
    virtual void onEventStatusChanged(bool) { setVisible(); }

    // None before it is shown for the first time. It goes with the badge.
    Ref<SceneObject> mapObject;

    std::shared_ptr<ISocialEvent> _evt;
};

// A row of badges: makes one of each template, in their order. When many of them show, they move together, and those
// that still don't fit stand in another row.
class EventBadgePanelManager : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Badges, MoreBadges); }
    void OnStart() override;
    void OnLateUpdate() override;
    std::vector<std::shared_ptr<Template>> Badges;

    // The other row. Without one all of them stay here.
    Ref<SceneObject> MoreBadges;

private:
    void ShareOut();
    std::vector<Ref<SceneObject>> _made;
    std::shared_ptr<engine::Pending> _drawn;
    Ref<engine::LineLayout> _row;
    float _spacing = 0;
};

// The thing on the map. A touch does what the badge does.
class EventMapObject : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const Ref<EventBadgeController>& badgeController, const std::string& name);
    void OnTouchDown();

    // In the world.
    Vector3 WorldPos;

private:
    Ref<EventBadgeController> _badgeController;
};
