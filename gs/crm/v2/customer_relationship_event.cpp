/*
 * Gives the game the promotion at hand and reports what becomes of it. Once hasNext() has made a
 * promotion current, popup() builds its window and connects the window's signals to this object.
 * When the window appears, a click id is drawn for this showing; it goes into the link and into
 * _analytics, which the reports to the manager then carry. _ev is the document that the reports
 * and rules are read from, _data is what the game reads, and without _ev no report is made.
 */
#include "gs/crm/v2/customer_relationship_event.h"
#include "gs/core/system/system_services.h"
#include "gs/crm/popup/popup_factory.h"
#include "gs/crm/v2/kivo_customer_relationship_manager.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::crm {

using data::Data;

BaseCustomerRelationshipEvent::BaseCustomerRelationshipEvent(engine::Ref<KivoCustomerRelationshipManager> manager,
                                                             system::SystemServices& sys, std::string trigger,
                                                             engine::Ref<popup::PopupFactory> popupFactory)
    : _manager(manager), _sys(sys), _trigger(std::move(trigger)), _popupFactory(popupFactory) {}

engine::Ref<popup::Popup> BaseCustomerRelationshipEvent::popup() {
    // A popup that was built is kept, so its signals are connected once for each promotion. After
    // a failure _popup is still null, and the next call tries again.
    if (_popup || !_ev || !_manager || !_popupFactory) return _popup;
    try {
        _popup = _popupFactory->build(_eventId, _ev);
        if (!_popup) throw APIError("A picture is missing");
    } catch (const Error& error) {
        _logger.Error("Error during popup initialization on trigger {0} and event {1}: {2}", _trigger, _eventId,
                      error.Message());
        return nullptr;
    }
    // Without a display object no signal is connected, so the showing isn't told from here. seen()
    // can still be called from outside.
    if (_popup->hasDisplayObject()) {
        _popup->onPopupShown.Register(this, &BaseCustomerRelationshipEvent::OnPopupShown);
        _popup->onButtonClick.Register(this, &BaseCustomerRelationshipEvent::OnButtonClick);
    }
    return _popup;
}

std::int64_t BaseCustomerRelationshipEvent::expireAt() const {
    return _ev ? Data::Opt<std::int64_t>(_ev, "ts", -1) : -1;
}
std::string BaseCustomerRelationshipEvent::type() const { return _ev ? Data::Get<std::string>(_ev, "type") : ""; }

void BaseCustomerRelationshipEvent::OnPopupShown() {
    if (!_manager || !_ev) return;
    std::string clickId = data::Format("{0}-{1}", _sys.EpochMilliseconds(), _sys.randomString(16));
    // This replaces what an earlier showing left, so clicks and completions are reported under the
    // newest click id.
    _analytics = Data::Obj("click_id", clickId);
    // "page" becomes "page?click_id=...", and "page?x=1" becomes "page?x=1&click_id=...".
    if (auto link = Data::Opt<std::string>(_data, "link"); !link.empty())
        _data.Set("link", link + (link.find('?') == link.npos ? "?" : "&") + "click_id=" + clickId);
    // Comes last, because it reports _analytics, which must hold the new click id by then.
    seen();
}

void BaseCustomerRelationshipEvent::OnButtonClick(const popup::ButtonClickArgs& click) {
    if (!_manager || !_ev) return;
    // In these types a button's id is also the key of one offer in _data. The analytics of the
    // chosen offer take the place of the showing's, and only the click id is carried over.
    // "cancel" and "close" choose no offer.
    if (type().starts_with("more_") && click.id != "cancel" && click.id != "close") {
        auto clickId = Data::Get<std::string>(_analytics, "click_id");
        const data::Value* offered = _data.Find(click.id);
        auto own = offered ? Data::Opt<data::Dictionary>(*offered, "analytics") : nullptr;
        _analytics = own ? own.Copy() : data::Dictionary::New();
        _analytics.Set("click_id", clickId);
    }
    // A copy, so that button_id stays out of the later report of a completion.
    auto told = _analytics.Copy();
    told.Set("button_id", type() == "map_badge" ? "open_popup" : click.id);
    _manager->AnalyticsHelper.TrackEvent(analytics::CRMv2Event::PROMO_CLICKED, _trigger, _eventId, _ev, told);
}

void BaseCustomerRelationshipEvent::seen() {
    if (_manager && _ev) _manager->markSeen(_trigger, _eventId, _analytics);
}

std::string BaseCustomerRelationshipEvent::CompletionId() const {
    if (type() == "sale") return "comp_sale";
    if (type() != "deep_link" || Data::Opt<std::string>(_ev, "data.type") != "web_url") return {};
    auto link = Data::Opt<std::string>(_ev, "data.link"), app = Data::Opt<std::string>(_ev, "data.deeplink");
    return link == app ? "comp_reeng" : "comp_install";
}

void BaseCustomerRelationshipEvent::complete() {
    if (!_manager || !_ev) return;
    auto told = _analytics.Copy();
    if (auto id = CompletionId(); !id.empty()) told.Set("comp_id", id);
    _manager->markComplete(_trigger, _eventId, told, Data::Opt<data::List>(_ev, "actionIds"));
}

KivoCustomerRelationshipEvent::KivoCustomerRelationshipEvent(engine::Ref<KivoCustomerRelationshipManager> manager,
                                                             system::SystemServices& sys, std::string trigger,
                                                             std::string eventId, const data::Dictionary& ev,
                                                             engine::Ref<popup::PopupFactory> popupFactory)
    : BaseCustomerRelationshipEvent(manager, sys, std::move(trigger), popupFactory) {
    _eventId = std::move(eventId);
    _ev = ev;
    // Raises an error if there is no such dictionary. buildDefaultCustomerRelationshipEvent
    // catches it and drops the promotion.
    _data = Data::Get<data::Dictionary>(ev, "data");
}

WaterfallCustomerRelationshipEvent::WaterfallCustomerRelationshipEvent(
    engine::Ref<KivoCustomerRelationshipManager> manager, system::SystemServices& sys, std::string trigger,
    std::vector<data::Dictionary> events, engine::Ref<popup::PopupFactory> popupFactory)
    : BaseCustomerRelationshipEvent(manager, sys, std::move(trigger), popupFactory), _events(std::move(events)) {}

bool WaterfallCustomerRelationshipEvent::hasNext() {
    bool isThere = _next < _events.size();
    // The window belongs to the promotion before, so popup() has to build a new one. After the
    // last promotion _ev and _data become none and the id empty, which silences the reports.
    _popup = nullptr;
    _ev = isThere ? _events[_next++] : nullptr;
    _eventId = isThere ? Data::Get<std::string>(_ev, "__id") : "";
    // A link that is changed for a showing stays as it was in the document.
    _data = isThere ? Data::Clone(Data::Get<data::Dictionary>(_ev, "data")) : nullptr;
    return isThere;
}
}
