#include "story/tutorials/ftue_object.h"
#include "app/player/player_tutorials.h"
#include "board/rules/hints/hint.h"
#include "core/constants/tutorials.h"
#include "core/log/log.h"
#include "engine/ui/canvas.h"
#include <set>

static const Register<FTUEObject> ftueObject("FTUEObject");
static const Register<FTUEScrim> ftueScrim("FTUEScrim");

void FTUEObject::Describe(Fields& fields) {
    fields("NextTutorial", NextTutorial);
    fields("TutorialCompleteKey", TutorialCompleteKey);
    fields("MyCanvas", MyCanvas);
    fields("KeepAnimal", KeepAnimal);
    fields("FadeIn", FadeIn);
    fields("FadeInSeconds", FadeInSeconds);
    fields("OnNext", &FTUEObject::OnNext);
}

void FTUEObject::OnStart() {
    if (MyCanvas) return;
    Log::Warning(this, "MyCanvas is not set for FTUEObject {0}", Object().Name());
    OnNext();
}

void FTUEObject::OnNext() {
    if (!TutorialCompleteKey.empty()) PlayerState::TutorialCompleted(TutorialCompleteKey, true, true);
    ContinueEvent.Invoke(NextTutorial, Skippable);
}

void FTUEObject::ChangeHint(std::shared_ptr<Hint> hint, float showDelay) {
    HintChangedEvent.Invoke(hint, showDelay);
    HintContext = std::move(hint);
}

void FTUEScrim::Describe(Fields& fields) {
    fields("CustomMaskCoordinates1", CustomMaskCoordinates1);
    fields("CustomMaskCoordinates2", CustomMaskCoordinates2);
    fields("CustomMaskCoordinatesExtra", CustomMaskCoordinatesExtra);
}

static std::shared_ptr<Template> PanelOf(const std::string& tutorial) {
    return engine::Resources->Load<Template>(std::string(GameConst::USED_TUTORIAL_PATH) + "/" + tutorial);
}
static std::string NextOf(const std::shared_ptr<Template>& panel) {
    auto object = panel ? panel->Root().Find<FTUEObject>() : nullptr;
    return object ? object->NextTutorial : "";
}
bool HasTutorialPanel(const std::string& tutorial) { return bool(PanelOf(tutorial)); }
std::string NextTutorialOf(const std::string& tutorial) { return NextOf(PanelOf(tutorial)); }

std::vector<Vector2Int> LightCellsOfTutorial(const std::string& tutorial) {
    std::vector<Vector2Int> cells;
    // Panels may name each other in a circle.
    std::set<std::string> seen;
    std::string next = tutorial;
    while (!next.empty() && seen.insert(next).second) {
        auto panel = PanelOf(next);
        next = NextOf(panel);
        if (!panel) break;
        for (auto& scrim : panel->Root().FindAllBelow<FTUEScrim>(Self::Include, Hidden::Include))
            for (auto* light :
                 {&scrim->CustomMaskCoordinates1, &scrim->CustomMaskCoordinates2, &scrim->CustomMaskCoordinatesExtra})
                cells.insert(cells.end(), light->begin(), light->end());
    }
    return cells;
}
