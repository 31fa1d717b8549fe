/*
 * Shows short sliding notices for the pieces that collection events report. At its start a manager
 * copies a template for the scheduled collection events, and each copy that belongs to an active
 * event listens to FeedbackEvent and queues what it hears. On update a waiting toast takes the
 * front of its queue if no toast of the manager is moving, then slides in, counts up and slides
 * out as a chain of tweens. ANIMATING works as the lock between the toasts: Show sets it and the
 * end of Leave gives it back.
 */
#include "app/config/game_config.h"
#include "board/model/board_config.h"
#include "board/view/block_pictures.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"
#include "events/shops/base_collection_event.h"
#include "events/social_events_manager.h"
#include <queue>

namespace {

class CollectionFeedbackManager;

// Slides in when the board has come to rest, tells how many pieces an event has got, and leaves. What comes meanwhile
// waits, and only one of them moves at a time.
class CollectionEventFeedback : public Component {
public:
    // WAITING also covers a toast with nothing to show. DONE is for one whose event was not active
    // when it was made; it hears no feedback and OnUpdate passes it by.
    enum class State { WAITING, ANIMATING, DONE };

    void Describe(Fields& fields) override { ENGINE_FIELDS(ThisRect, GoalIcon, GoalProgress); }

    // Needs to be called once after copying. The copy is switched on here just for an active
    // event.
    void InitWithEvent(const Ref<BaseCollectionEvent>& event, const Ref<CollectionFeedbackManager>& manager) {
        _event = event;
        _manager = manager;
        if (!event->IsActive()) {
            MyState = State::DONE;
            return;
        }
        event->FeedbackEvent.Register(this, &CollectionEventFeedback::Collect);
        Object().SetActive(true);
    }
    void OnDestroyed() override {
        if (_event) _event->FeedbackEvent.UnRegister(this, &CollectionEventFeedback::Collect);
    }
    void OnUpdate() override;

    // The panel that slides, the kind of pieces, and their number.
    Ref<engine::UIRect> ThisRect;
    Ref<engine::Image> GoalIcon;
    Ref<engine::Label> GoalProgress;
    State MyState = State::WAITING;

private:
    struct FeedbackEntry {
        std::string key;
        int amount;
    };
    void Collect(const std::string& key, int count) { _collects.push({key, count}); }
    void Show(const FeedbackEntry& entry);
    void CountUp(int amount);
    void Leave(Vector2 home);
    void ShowCount(int count) { CGUtil::SetText(GoalProgress, "+" + std::to_string(count)); }

    Ref<BaseCollectionEvent> _event;
    Ref<CollectionFeedbackManager> _manager;
    std::queue<FeedbackEntry> _collects;
    // The total over all notices of this toast, not the size of the last one. After notices of 2
    // and 3 pieces the second one counts from +2 to +5.
    int _collectionProgress = 0;
};
const Register<CollectionEventFeedback> toast("CollectionEventFeedback");

// Makes a toast for each event that collects pieces.
class CollectionFeedbackManager : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Cloneable); }
    void OnStart() override {
        auto events = SocialEventsManager::instance();
        if (!Cloneable || !events) return;
        for (auto& event : events->GetScheduledEventsList()) {
            // Events of other kinds fail this cast and get no toast.
            auto collection = dynamic_cast<BaseCollectionEvent*>(event.get());
            auto copy = collection ? engine::Copy(&Cloneable->Object(), &Object()) : nullptr;
            if (!copy) continue;
            _toasties.push_back(copy->Find<CollectionEventFeedback>());
            _toasties.back()->InitWithEvent(collection, this);
        }
    }
    bool IsBusy() const {
        return std::ranges::any_of(_toasties, [](auto& toast) {
            return toast && toast->MyState == CollectionEventFeedback::State::ANIMATING;
        });
    }
    Ref<CollectionEventFeedback> Cloneable;

private:
    std::vector<Ref<CollectionEventFeedback>> _toasties;
};
const Register<CollectionFeedbackManager> manager("CollectionFeedbackManager");

void CollectionEventFeedback::OnUpdate() {
    // Show changes the state at once, so the next toast that asks in the same round already finds
    // the manager busy.
    if (MyState != State::WAITING || _collects.empty() || !_manager || _manager->IsBusy()) return;
    auto entry = std::move(_collects.front());
    _collects.pop();
    Show(entry);
}

void CollectionEventFeedback::Show(const FeedbackEntry& entry) {
    constexpr float sliding = 0.4f;
    // The entry has left the queue by now, so with a part missing it is dropped. The state stays
    // WAITING and the other toasts aren't held up.
    if (!ThisRect || !GoalProgress || !GoalIcon) return;
    MyState = State::ANIMATING;
    // An empty key stands for the event's own goal. If no picture is found, the icon keeps the one
    // it had.
    if (auto picture = entry.key.empty() ? _event->GetGoalSprite() : LevelEditorUtil::GetSpriteForBlockType(entry.key))
        GoalIcon->SetPicture(picture);
    // The old total is seen while the panel slides in; CountUp raises it afterwards.
    ShowCount(_collectionProgress);
    // Kept for the way back. A panel 300 wide that rests at x = 0 slides to -300, and Leave
    // returns it to exactly 0.
    Vector2 home = ThisRect->Position();
    engine::MoveAnchored(ThisRect, home - Vector2(ThisRect->Size().x, 0), sliding)
        .With(Ease::OutBack)
        .Then(this, [this, home, amount = entry.amount] {
            CountUp(amount);
            Leave(home);
        });
}

void CollectionEventFeedback::CountUp(int amount) {
    constexpr float counting = 0.15f, punching = 0.35f;
    auto& board = *GameConfig::instance().Board;
    // The new total is stored before the animation begins: with 2 so far and an amount of 3, from
    // is 2 and the member is already 5.
    int from = std::exchange(_collectionProgress, _collectionProgress + amount);
    // The tween runs in fractions, so a step at 3.6 is shown as +4.
    engine::Schedule
        ->Value(this, float(from), float(_collectionProgress), counting,
                [this](float count) { ShowCount(int(std::lround(count))); })
        .With(Ease::InOutQuad)
        .Then(this,
              [this, &board] { engine::Scale(&GoalProgress->Object(), 1.2f, punching).With(board.GentlePunchCurve); });
    engine::TurnLocalZ(&GoalIcon->Object(), 30, counting).With(board.BlockHighlightAnimationCurve);
}

void CollectionEventFeedback::Leave(Vector2 home) {
    // The wait starts together with the count. Counting and punch take 0.15 + 0.35 = 0.5 seconds,
    // so the number stands still for 0.25 seconds before the panel leaves.
    constexpr float reading = 0.75f, sliding = 0.25f;
    engine::MoveAnchored(ThisRect, home, sliding).Delay(reading).With(Ease::InBack).Then(this, [this] {
        MyState = State::WAITING;
    });
}
}
