#pragma once
#include "events/event_menu.h"

class BaseMeter;
class ProgressionEvent;

// Makes a mark for each stage but the last that so many wins don't reach. Its name ends in the number of the stage.
void PlaceStageMarks(const Ref<SceneObject>& model, const ProgressionEvent& event, int wins, float length,
                     float offset);

// The way through the medals: a bar with a mark at each stage that is still ahead.
class FirstWinEventMenu : public EventMenu {
public:
    void Describe(Fields& fields) override;

    // Tells how medals are won.
    void ShowInfo();

    Ref<BaseMeter> Meter;

    // The model of the marks, and the one of the last stage, which has its place.
    Ref<SceneObject> MilestoneClone, LastReward;

    // From the start of the bar to its end, and where its start is seen from the marks.
    float TrackLength = 215, TrackOffset = -10;

protected:
    Ref<BaseEvent> Event() const override;
    OzmEvent<>& StatusChanged() const override;
    void Fill() override;
};

// How medals are won. It leads back to the menu.
class FirstWinEventPopup : public Component {
public:
    void Describe(Fields& fields) override;
    void ResumePressed();
};
