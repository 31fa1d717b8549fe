#pragma once
#include "core/engine.h"
#include "gs/crm/popup/popup.h"
#include "gs/crm/v2/customer_relationship_event.h"
#include <map>

namespace engine {
class UIRect;
}

// Promotions for tests inside the app. They come without a server, and are shown as any other.

// Places a template where the popup wants it.
class FakePopupSizer : public Component {
public:
    Ref<engine::UIRect> Target;
    void Describe(Fields& fields) override;
    void SetupForPopupValues(float x, float y, float width, float height);
};

// A popup that is a template with a button.
class FakePopup : public gs::popup::Popup, public engine::Owner {
public:
    // The button reports the argument as its id.
    FakePopup(std::shared_ptr<Template> shown, std::string clickArgument)
        : _template(std::move(shown)), _clickArgument(std::move(clickArgument)) {}
    void init(Ref<gs::popup::PopupFactory>, const std::string&, const gs::data::Dictionary&,
              const gs::popup::Files&) override {}
    int x() const override { return X; }
    int y() const override { return Y; }
    int width() const override { return Width; }
    int height() const override { return Height; }
    void SetX(int x) override { X = x; }
    void SetY(int y) override { Y = y; }
    double scale() const override { return 1; }
    void SetScale(double) override {}
    void click(const std::string& id) override { onButtonClick.Invoke({id}); }
    void show() override;
    void hide() override;
    gs::data::Dictionary data() const override { return {}; }
    std::map<std::string, std::shared_ptr<engine::Texture>> assets() const override { return {}; }
    bool isLoaded() const override { return true; }
    bool hasDisplayObject() const override { return true; }

    // Listeners may hold the promotion, which holds this.
    void Dispose() override {
        onButtonClick.Clear();
        onPopupShown.Clear();
        PopupLoadFailed.Clear();
    }

    int X = 0, Y = 0, Width = 0, Height = 0;

private:
    const std::shared_ptr<Template> _template;
    const std::string _clickArgument;
    Ref<SceneObject> _shown;
};

// A promotion that is made of what a test gives it.
class FakeCustomerRelationshipEvent : public gs::crm::CustomerRelationshipEvent {
public:
    FakeCustomerRelationshipEvent(std::shared_ptr<FakePopup> popup, std::string type,
                                  gs::data::Dictionary testData = {})
        : Shown(std::move(popup)), Type(std::move(type)),
          TestData(testData ? std::move(testData) : gs::data::Dictionary::New()) {}
    gs::data::Dictionary data() const override { return TestData; }
    Ref<gs::popup::Popup> popup() override { return Ref<FakePopup>(Shown.get()); }
    std::string eventId() const override { return "fake"; }
    std::string trigger() const override { return {}; }
    std::int64_t expireAt() const override { return 0; }
    std::string type() const override { return Type; }
    void seen() override {}
    void complete() override { Completions++; }
    bool hasNext() override { return !std::exchange(_nextCalled, true); }

    std::shared_ptr<FakePopup> Shown;
    std::string Type;
    gs::data::Dictionary TestData;

    // What follows it in its queue.
    std::shared_ptr<FakeCustomerRelationshipEvent> NextEvent;

    int Completions = 0;

private:
    bool _nextCalled = false;
};

// Knows a promotion for each of some triggers.
class FakeCustomerRelationshipManager {
public:
    // Each call makes a new one. None for an unknown trigger, and as long as no fake client has started.
    std::shared_ptr<gs::crm::CustomerRelationshipEvent> CheckForEvent(std::string_view trigger) const;
    bool IsEventAvailable(std::string_view trigger) const;
    bool Active = false;
};
inline constinit Global<FakeCustomerRelationshipManager> FakePromotions;
