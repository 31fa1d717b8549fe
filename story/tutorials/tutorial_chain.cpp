// What can be known of a tutorial before it plays.
#include "core/constants/tutorials.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/ftue_scrim.h"
#include <set>

// Loads the template without making an object of it, so a tutorial can be asked about while it
// isn't playing. Null for an empty name.
static std::shared_ptr<Template> PanelOf(const std::string& tutorial) {
    if (tutorial.empty()) return nullptr;
    return engine::Resources->Load<Template>(GameConst::USED_TUTORIAL_PATH + ("/" + tutorial));
}
static Ref<FTUEObject> ObjectOf(const std::string& tutorial) {
    auto panel = PanelOf(tutorial);
    return panel ? panel->Root().Find<FTUEObject>() : nullptr;
}
bool FollowsMove(const std::string& tutorial) {
    auto object = ObjectOf(tutorial);
    return object && object->FollowsMove;
}
// True for a panel that has a scrim and waits neither for a move nor for the board. The manager
// then lets the dark pass to it without a fade.
bool KeepsDark(const std::string& tutorial) {
    auto object = ObjectOf(tutorial);
    return object && !object->FollowsMove && !object->WaitsForBoard &&
           object->GetScrim() != FTUEObject::ScrimOptions::None;
}
bool HasTutorialPanel(const std::string& tutorial) { return bool(PanelOf(tutorial)); }
// Empty at the end of a chain and for a missing panel alike, so callers treat both as the end.
std::string NextTutorialOf(const std::string& tutorial) {
    auto object = ObjectOf(tutorial);
    return object ? object->NextTutorial : "";
}

std::vector<Vector2Int> LightCellsOfTutorial(const std::string& tutorial) {
    std::vector<Vector2Int> cells;
    // Panels may name each other in a circle.
    std::set<std::string> seen;
    // With A naming B and B naming A, the third insert fails, and the cells of A and B are each
    // taken once.
    for (std::string next = tutorial; seen.insert(next).second; next = NextTutorialOf(next)) {
        auto panel = PanelOf(next);
        if (!panel) break;
        for (auto& scrim : panel->Root().FindAllBelow<FTUEScrim>(Self::Include, Hidden::Include))
            for (auto* light :
                 {&scrim->CustomMaskCoordinates1, &scrim->CustomMaskCoordinates2, &scrim->CustomMaskCoordinatesExtra})
                cells.insert(cells.end(), light->begin(), light->end());
    }
    return cells;
}
