#pragma once
#include "core/flow/fsm.h"
#include "engine/scene/object.h"
#include <optional>
#include <string>

// Small changes of the world and of what is around it. All but the reload end at once; where there is no such thing,
// they do nothing.

// "world" is the music of the player's part of the world; any other name is a piece of the audio catalogue.
class ActionPlayMusic : public FSMBase {
public:
    explicit ActionPlayMusic(std::string name) : _musicName(std::move(name)) {}
    void OnEnter() override;

private:
    std::string _musicName;
};

class ActionSetTimeScale : public FSMBase {
public:
    explicit ActionSetTimeScale(float scale) : _scale(scale) {}
    void OnEnter() override;

private:
    float _scale;
};

// Whether the player may begin a level, or has a task to do first.
class ActionLockPlayButton : public FSMBase {
public:
    explicit ActionLockPlayButton(bool isLocked) : _isLocked(isLocked) {}
    void OnEnter() override;

private:
    bool _isLocked;
};

// Makes the world anew where it stands, with the bars around it.
class ActionReloadGame : public FSMBase {
public:
    void OnEnter() override;
    void OnUpdate() override;
};

// Has the order in which tiles are opened go on with the first that lies under fog.
class ActionVerifyTileOrder : public FSMBase {
public:
    void OnEnter() override;
};

// A tile is known by its name or its number.
class ActionRevealTile : public FSMBase {
public:
    explicit ActionRevealTile(std::string tileName) : _tileName(std::move(tileName)) {}
    void OnEnter() override;

private:
    std::string _tileName;
};

// Points at a tile, or without such a one at the tile that comes next.
class ActionHighlightZone : public FSMBase {
public:
    explicit ActionHighlightZone(std::string zoneID) : _zoneID(std::move(zoneID)) {}
    explicit ActionHighlightZone(int index) : ActionHighlightZone(std::to_string(index)) {}
    void OnEnter() override;

private:
    std::string _zoneID;
};

// Nobody can open a locked zone.
class ActionZoneLock : public FSMBase {
public:
    ActionZoneLock(std::string zoneName, bool doLock);
    void OnEnter() override;

private:
    std::string _zoneName;
    bool _doLock;
};

// Selects a tile on the map, or without such a one the tile that comes next.
class ActionSelectZone : public FSMBase {
public:
    explicit ActionSelectZone(std::string zoneID) : _zoneID(std::move(zoneID)) {}
    void OnEnter() override;

private:
    std::string _zoneID;
};

// A thing of the world shows one of its looks, and how it gets there if that is wanted. Without a look it shows how far
// the player has come with it.
class ActionUpdateWorldObjectModel : public FSMBase {
public:
    explicit ActionUpdateWorldObjectModel(std::string name) : _objectName(std::move(name)) {}
    ActionUpdateWorldObjectModel(std::string name, int index, bool showEffect = false)
        : _objectName(std::move(name)), _index(index), _showEffect(showEffect) {}
    void OnEnter() override;

private:
    std::string _objectName;
    std::optional<int> _index;
    bool _showEffect = false;
};

// Leaves fly from the player's balance to the price of a task.
class ActionWorldLeafFly : public FSMBase {
public:
    ActionWorldLeafFly(engine::Ref<engine::SceneObject> costMarker, int count, float duration)
        : _costMarker(costMarker), _count(count), _duration(duration) {}
    void OnEnter() override;

private:
    engine::Ref<engine::SceneObject> _costMarker;
    int _count;
    float _duration;
};

// How far the crane at the building site has come.
class ActionUpdateCrane : public FSMBase {
public:
    ActionUpdateCrane(int progress, bool animateTransition) : _progress(progress), _animate(animateTransition) {}
    void OnEnter() override;

private:
    int _progress;
    bool _animate;
};
