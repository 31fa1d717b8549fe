#pragma once
#include "events/event_menu.h"

// The shelf of lost books: how many are back, and what each stage brings. Lists have an entry for each stage.
class LostLoreEventMenu : public EventMenu {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Tells how books are won, on a page of its own over this one.
    void ShowInfo();

    // One for each book.
    std::vector<Ref<SceneObject>> Books;

    std::vector<Ref<SceneObject>> Checkmarks, Birds, BooksLabels, Names, Rewards;
    std::vector<Ref<engine::Label>> MilestoneCounts;

protected:
    Ref<BaseEvent> Event() const override;
    OzmEvent<>& StatusChanged() const override;
    void Fill() override;

private:
    void handleInfoPopped(const std::string& name);
};

// Introduces the event on its day.
class LostLoreEventPopup : public EventMenu {
protected:
    Ref<BaseEvent> Event() const override;
    OzmEvent<>& StatusChanged() const override;
    void Fill() override;
};

class LostLoreEventInfo : public Component {
public:
    void Describe(Fields& fields) override;
    void ResumePressed();
};
