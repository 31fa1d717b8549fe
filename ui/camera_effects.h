#pragma once
#include "core/events/event.h"
#include "engine/base/global.h"

// What covers the whole screen hides the world behind, so that it isn't drawn for nothing; what lies over a part of it
// blurs or dims the rest. Each holds until everybody who asked for it has taken it back:
//     CameraEffects->ShowWorld(false);  ...  CameraEffects->ShowWorld(true);
class WorldEffects {
public:
    void ShowWorld(bool show) { Count(_worldRefCount, !show); }
    void ShowBlur(bool show) { Count(_blurRefCount, show); }
    void ShowDim(bool show) { Count(_dimRefCount, show); }
    bool HasWorld() const { return _worldRefCount == 0; }
    bool HasBlur() const { return _blurRefCount > 0; }
    bool HasDim() const { return _dimRefCount > 0; }

    // A world that is entered anew shows as it is, whatever was asked for before.
    void Init() { _worldRefCount = _blurRefCount = _dimRefCount = 0; }

    // One of the three has begun or ended.
    OzmEvent<> EffectChangedEvent;

private:
    void Count(int& count, bool more);
    int _worldRefCount = 0, _blurRefCount = 0, _dimRefCount = 0;
};
inline constinit engine::Global<WorldEffects> CameraEffects;

// Whether one party hides the world. It counts once, however often that party says so. Who goes shows it again.
class WorldHiding {
public:
    void Hide(bool hide) {
        if (std::exchange(_hides, hide) != hide) CameraEffects->ShowWorld(!hide);
    }
    bool Hides() const { return _hides; }

private:
    bool _hides = false;
};
