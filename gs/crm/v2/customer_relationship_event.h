#pragma once
#include "engine/base/owner.h"
#include "gs/crm/popup/popup.h"
#include "gs/data/log.h"

namespace gs::popup {
class PopupFactory;
}
namespace gs::system {
class SystemServices;
}

namespace gs::crm {

class KivoCustomerRelationshipManager;

// A promotion that the server has picked for the player. It may be several, which are shown one after the other:
//     while (event->hasNext()) Show(event->popup());
class CustomerRelationshipEvent {
public:
    virtual ~CustomerRelationshipEvent() = default;

    // What the game reads of the promotion at hand. None after the last one.
    virtual gs::data::Dictionary data() const = 0;

    // None if it can't be shown.
    virtual engine::Ref<popup::Popup> popup() = 0;

    virtual std::string eventId() const = 0;
    virtual std::string trigger() const = 0;

    // Milliseconds since 1970. -1 means never.
    virtual std::int64_t expireAt() const = 0;

    // Such as "sale", "deep_link" or "map_badge".
    virtual std::string type() const = 0;

    // The player has seen the promotion, or has done what it asks for. The former is told by the popup itself.
    virtual void seen() = 0;
    virtual void complete() = 0;

    // Goes on to the next promotion. The first one needs this, too.
    virtual bool hasNext() = 0;
};

// What both kinds do alike: they tell the server and the makers what becomes of the promotion at hand.
class BaseCustomerRelationshipEvent : public CustomerRelationshipEvent, public engine::Owner {
public:
    BaseCustomerRelationshipEvent(engine::Ref<KivoCustomerRelationshipManager> manager, system::SystemServices& sys,
                                  std::string trigger, engine::Ref<popup::PopupFactory> popupFactory);
    gs::data::Dictionary data() const override { return _data; }
    engine::Ref<popup::Popup> popup() override;
    std::string eventId() const override { return _eventId; }
    std::string trigger() const override { return _trigger; }
    std::int64_t expireAt() const override;
    std::string type() const override;
    void seen() override;
    void complete() override;

protected:
    // The document of the promotion at hand, which is none before the first and after the last one, and what the game
    // reads of it.
    gs::data::Dictionary _ev, _data;
    std::string _eventId;
    engine::Ref<popup::Popup> _popup;

private:
    void OnPopupShown();
    void OnButtonClick(const popup::ButtonClickArgs& click);

    // Says what kind of completion it is. Empty for most.
    std::string CompletionId() const;

    engine::Ref<KivoCustomerRelationshipManager> _manager;
    system::SystemServices& _sys;
    const std::string _trigger;
    engine::Ref<popup::PopupFactory> _popupFactory;

    // Names the present showing.
    gs::data::Dictionary _analytics = gs::data::Dictionary::New();

    log::Logger _logger = LoggerFactory::GetLogger("gs.crm.CustomerRelationshipEvent");
};

// A single promotion.
class KivoCustomerRelationshipEvent : public BaseCustomerRelationshipEvent {
public:
    KivoCustomerRelationshipEvent(engine::Ref<KivoCustomerRelationshipManager> manager, system::SystemServices& sys,
                                  std::string trigger, std::string eventId, const gs::data::Dictionary& ev,
                                  engine::Ref<popup::PopupFactory> popupFactory);
    bool hasNext() override { return !std::exchange(_nextCalled, true); }

private:
    bool _nextCalled = false;
};

// Several promotions in a row. Each bears its id as "__id".
class WaterfallCustomerRelationshipEvent : public BaseCustomerRelationshipEvent {
public:
    WaterfallCustomerRelationshipEvent(engine::Ref<KivoCustomerRelationshipManager> manager,
                                       system::SystemServices& sys, std::string trigger,
                                       std::vector<gs::data::Dictionary> events,
                                       engine::Ref<popup::PopupFactory> popupFactory);
    bool hasNext() override;

private:
    const std::vector<gs::data::Dictionary> _events;
    std::size_t _next = 0;
};
}
