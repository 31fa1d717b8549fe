/*
 * Shows the lost books on their shelf, and the pages that explain the event. Fill derives
 * everything from the number of books and the stages: each stage's own count, which of its parts
 * are seen, and how faint each book is. For its help page the shelf hides itself, listens for
 * popped menus, and comes back when that page is gone.
 */
#include "events/progression/lost_lore_menus.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/ui/canvas.h"
#include "events/progression/lost_lore_event.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"

static const Register<LostLoreEventMenu> menu("LostLoreEventMenu");
static const Register<LostLoreEventPopup> popup("LostLoreEventPopup");
static const Register<LostLoreEventInfo> info("LostLoreEventInfo");

Ref<BaseEvent> LostLoreEventMenu::Event() const { return LostLoreEvent::instance(); }
OzmEvent<>& LostLoreEventMenu::StatusChanged() const { return GlobalEvent->LostLoreEventChanged; }
Ref<BaseEvent> LostLoreEventPopup::Event() const { return LostLoreEvent::instance(); }
OzmEvent<>& LostLoreEventPopup::StatusChanged() const { return GlobalEvent->LostLoreEventChanged; }
// From now on the event announces itself with the shelf, as soon as a book has been found.
void LostLoreEventPopup::Fill() { LostLoreEvent::instance()->SetExplained(); }

void LostLoreEventMenu::Describe(Fields& fields) {
    EventMenu::Describe(fields);
    ENGINE_FIELDS(Books, Checkmarks, Birds, BooksLabels, Names, Rewards, MilestoneCounts);
    fields("ShowInfo", &LostLoreEventMenu::ShowInfo);
}

static void Show(const std::vector<Ref<SceneObject>>& objects, std::size_t index, bool shown) {
    // A list may be shorter than the number of stages; what it lacks is skipped.
    if (index < objects.size()) CGUtil::SetActive(objects[index], shown);
}

void LostLoreEventMenu::Fill() {
    auto event = LostLoreEvent::instance();
    // With stages in rising order, the number of completed ones is also the index of the stage in
    // progress, which the comparisons below rely on.
    int books = event->GetPlayerWins(), completed = event->GetMilestonesCompleted(), before = 0;
    auto& stages = event->Milestones();
    for (std::size_t i = 0; i < std::min(stages.size(), MilestoneCounts.size()); i++) {
        int needed = stages[i].IncrementalWins, stage = int(i);
        // Books fill the stages in order. With stages that need 5 and 10, 7 books give 5/5 and
        // 2/10; a stage not yet begun is held at 0.
        int found = std::clamp(books - before, 0, needed);
        before += needed;
        CGUtil::SetText(MilestoneCounts[i], std::to_string(found) + "/" + std::to_string(needed));
        if (MilestoneCounts[i]) MilestoneCounts[i]->Object().SetActive(stage <= completed);
        Show(Names, i, stage <= completed);
        Show(BooksLabels, i, stage <= completed);
        Show(Checkmarks, i, stage < completed);
        Show(Birds, i, stage == completed);
        Show(Rewards, i, stage == completed);
    }
    constexpr float missing = 0.15f;
    for (std::size_t i = 0; i < Books.size(); i++)
        if (auto group = Books[i] ? Books[i]->Find<engine::CanvasGroup>() : nullptr)
            group->Alpha = int(i) < books ? 1 : missing;
}

void LostLoreEventMenu::ShowInfo() {
    Object().SetActive(false);
    // Registered before the page is pushed, so that its closing can't be missed.
    MenuManager->MenuPoppedEvent.Register(this, &LostLoreEventMenu::handleInfoPopped);
    MenuManager->PushMenu(GameConst::LOST_LORE_EVENT_INFO, true);
}
void LostLoreEventMenu::handleInfoPopped(const std::string& name) {
    // The event tells of other menus, too, and those must not bring the shelf back.
    if (name != GameConst::LOST_LORE_EVENT_INFO) return;
    // Each ShowInfo registers anew, so the handler is taken off after one use.
    MenuManager->MenuPoppedEvent.UnRegister(this, &LostLoreEventMenu::handleInfoPopped);
    Object().SetActive(true);
}
void LostLoreEventMenu::OnDestroyed() {
    // The shelf may be destroyed while the help page is still open, and the handler must not be
    // called on it afterwards.
    MenuManager->MenuPoppedEvent.UnRegister(this, &LostLoreEventMenu::handleInfoPopped);
    EventMenu::OnDestroyed();
}

void LostLoreEventInfo::Describe(Fields& fields) { fields("ResumePressed", &LostLoreEventInfo::ResumePressed); }
void LostLoreEventInfo::ResumePressed() {
    if (auto menu = Object().Find<MenuBase>()) menu->Close();
}
