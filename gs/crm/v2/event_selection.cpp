/*
 * Picks among the promotions that a trigger lists, by the way its type asks for, and hands out an
 * event with a prepared copy of the document. Each candidate must pass its own rules, which are
 * measured against the player's counters, and must have its files. A rule may ask for another
 * trigger, so a check can run inside a check; _checking holds the triggers under way, and _checked
 * counts the promotions looked at by all of them together. A promotion that raises an error or
 * lacks files is taken out of _events and stays away until an answer brings it again.
 */
#include "engine/net/url.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/backend/backend.h"
#include "gs/core/device_info.h"
#include "gs/core/system/system_services.h"
#include "gs/crm/popup/popup_factory.h"
#include "gs/crm/promotion_limits.h"
#include "gs/crm/v2/counters.h"
#include "gs/crm/v2/customer_relationship_event.h"
#include "gs/crm/v2/kivo_customer_relationship_manager.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/eval/default_evaluator.h"
#include "gs/expr/expression_evaluator.h"
#include "gs/state/state_manager.h"
#include <algorithm>

// Which promotion comes when the game reaches a trigger.

namespace gs::crm {

using data::Data;

// Only sends a question if there was one before. The first one follows from init(), which also
// sets the address that getInfo() needs.
std::shared_ptr<CustomerRelationshipEvent> KivoCustomerRelationshipManager::checkForEvent(const std::string& trigger) {
    // A window on a desktop may never go to the background.
    if (_lastFetchCall && _sys.RuntimeInMilliseconds() - *_lastFetchCall > LongestPause) getInfo(false);
    return innerCheckForEvent(trigger, false);
}
bool KivoCustomerRelationshipManager::isEventAvailable(const std::string& trigger) {
    return bool(innerCheckForEvent(trigger, true));
}

KivoCustomerRelationshipManager::Event KivoCustomerRelationshipManager::innerCheckForEvent(const std::string& trigger,
                                                                                           bool isValidation) {
    auto document = TreeIn(_triggers, trigger);
    // Triggers may ask each other in a circle.
    if (!document || std::ranges::find(_checking, trigger) != _checking.end()) return nullptr;
    // Only the outermost check starts the count anew. Linked triggers share it, so links between
    // triggers can't multiply the work beyond Limits::Checked promotions.
    if (_checking.empty()) _checked = 0;
    // If A asks B and B asks A, the list is {A, B} when A comes up again. That inner question gets
    // none, so the promotion of B that needs A doesn't come.
    _checking.push_back(trigger);
    Event event;
    try {
        event = getValidEvent(trigger, document);
        // Counts after the choice, so the rules see how often the trigger was checked before this
        // time. It counts as well when no promotion was found, but not when the choice raised an
        // error.
        if (!isValidation) CountOne(_triggerCounts, trigger);
    } catch (const std::exception& error) {
        _logger.Warn("Error during checkForEvent({0}): {1}", trigger, error.what());
    }
    // Is reached after an error, too, since errors end in the catch above. A trigger left in the
    // list would get no promotion any more, and _checked would never start anew.
    _checking.pop_back();
    return event;
}

// "rand" draws one by weight, "seq" lets them take turns, and "wat" gathers all that may come. Any
// other type, or none, gives no promotion.
KivoCustomerRelationshipManager::Event
KivoCustomerRelationshipManager::getValidEvent(const std::string& trigger, const data::Dictionary& document) {
    auto type = Data::Opt<std::string>(document, "type");
    if (type == "rand") return getEventForTriggerTypeRandom(trigger, document);
    if (type == "seq") return getEventForTriggerTypeSequential(trigger, document);
    if (type == "wat") return getEventForTriggerTypeWaterFall(trigger, document);
    return nullptr;
}

bool KivoCustomerRelationshipManager::HasFiles(const std::string& id) {
    if (_popupFactory->filesValid(_popupFactory->getFilesForEvent(TreeIn(_events, id)))) return true;
    // Only _events loses the promotion. The trigger's list keeps the id, so the loops over it can
    // go on, and isEventValid turns the id down from now on.
    _events.Remove(id);
    return false;
}

KivoCustomerRelationshipManager::Event
KivoCustomerRelationshipManager::getEventForTriggerTypeRandom(const std::string& trigger,
                                                              const data::Dictionary& document) {
    // No sum of weights gets too large for a random number.
    constexpr int mostWeight = 1'000'000;
    struct Candidate {
        std::string id;
        int weight;
    };
    std::vector<Candidate> candidates;
    int total = 0;
    for (const data::Value& entry : Data::Get<data::List>(document, "events")) {
        auto id = Data::Get<std::string>(entry, "id");
        if (!isEventValid(id, trigger) || !HasFiles(id)) continue;
        // A negative weight counts as 0.
        candidates.push_back({id, std::clamp(Data::Opt<int>(entry, "weight"), 0, mostWeight)});
        // One check lets at most Limits::Checked promotions through, so the sum stays within 1000
        // * 1,000,000 = 1,000,000,000, which fits into an int.
        total += candidates.back().weight;
    }
    // Without any weight there is nothing to draw from.
    if (total < 1) return nullptr;
    int chosen = _sys.randomInt(0, total);
    // Walks along the weights until the drawn number is used up. With weights 3, 0 and 2, the
    // numbers 0 to 2 choose the first and 3 and 4 the third. A weight of 0 is never chosen, as it
    // can't bring the number below 0.
    for (auto& candidate : candidates) {
        chosen -= candidate.weight;
        if (chosen < 0) return buildDefaultCustomerRelationshipEvent(trigger, candidate.id);
    }
    return nullptr;
}

KivoCustomerRelationshipManager::Event
KivoCustomerRelationshipManager::getEventForTriggerTypeSequential(const std::string& trigger,
                                                                  const data::Dictionary& document) {
    auto ids = Data::Get<data::List>(document, "events");
    // The next check begins behind the promotion that is chosen now.
    auto turnTo = [&](std::size_t first) {
        // Builds a new list, because the old one is still being read. If B is chosen from A, B, C,
        // D, turnTo(2) stores C, D, A, B. The order is kept in the trigger's document, so it lasts
        // until the next answer replaces that.
        auto turned = data::List::New();
        for (std::size_t i = 0; i < ids.Count(); i++) turned.Add(ids[(first + i) % ids.Count()]);
        document.Set("events", turned);
    };
    // Takes the first that may come. If none may, the order stays as it is.
    for (std::size_t i = 0; i < ids.Count(); i++) {
        auto id = ids[i].As<std::string>();
        if (!isEventValid(id, trigger) || !HasFiles(id)) continue;
        // A promotion that only leads here, such as a badge, takes nobody's turn.
        if (_checking.size() == 1) turnTo(i + 1);
        return buildDefaultCustomerRelationshipEvent(trigger, id);
    }
    return nullptr;
}

KivoCustomerRelationshipManager::Event
KivoCustomerRelationshipManager::getEventForTriggerTypeWaterFall(const std::string& trigger,
                                                                 const data::Dictionary& document) {
    // Keeps the order of the list. The rules are checked here for all of them at once, and not
    // again between two showings.
    std::vector<data::Dictionary> prepared;
    for (const data::Value& entry : Data::Get<data::List>(document, "events")) {
        auto id = entry.As<std::string>();
        if (!isEventValid(id, trigger) || !HasFiles(id)) continue;
        try {
            prepared.push_back(prepareEvent(id, trigger));
            // prepareEvent returns a copy, so this mark doesn't get into _events. hasNext() reads
            // the id from it.
            prepared.back().Set("__id", id);
        } catch (const std::exception& error) {
            // One that can't be prepared doesn't keep the others from being shown.
            Drop(id, error);
        }
    }
    if (prepared.empty()) return nullptr;
    return std::make_shared<WaterfallCustomerRelationshipEvent>(this, _sys, trigger, std::move(prepared),
                                                                _popupFactory);
}

KivoCustomerRelationshipManager::Event
KivoCustomerRelationshipManager::buildDefaultCustomerRelationshipEvent(const std::string& trigger,
                                                                       const std::string& id) {
    try {
        auto ev = prepareEvent(id, trigger);
        // HasFiles has looked at the document without its overrides. Those for this trigger may
        // name other pictures, so the prepared copy is checked again. If a file is missing here,
        // the promotion stays in _events, since it may still fit another trigger.
        if (!_popupFactory->filesValid(_popupFactory->getFilesForEvent(ev))) return nullptr;
        return std::make_shared<KivoCustomerRelationshipEvent>(this, _sys, trigger, id, ev, _popupFactory);
    } catch (const std::exception& error) {
        Drop(id, error);
        return nullptr;
    }
}

void KivoCustomerRelationshipManager::Drop(const std::string& id, const std::exception& error) {
    _logger.Warn("Error loading promo {0}: {1}", id, error.what());
    _events.Remove(id);
}

// ---------------------------------------------------------------------- The rules

bool KivoCustomerRelationshipManager::isEventValid(const std::string& id, const std::string& trigger) {
    // The old value equals the limit on just one call, the 1001st, so the line is logged once for
    // each check. That call and all later ones return false below.
    if (_checked++ == Limits::Checked) _logger.Info("The check of {0} ends after too many promotions", trigger);
    auto ev = TreeIn(_events, id);
    if (!ev || _checked > Limits::Checked) return false;
    try {
        return MayCome(ev, id, trigger);
    } catch (const Error& error) {
        // A rule that can't be read keeps no other promotion from coming.
        Drop(id, error);
        return false;
    }
}

// Every rule must hold. A time that is missing sets no limit, and at the very millisecond of its
// start or end a promotion may still come. The conditions and the linked trigger come last, as
// they take the most work.
bool KivoCustomerRelationshipManager::MayCome(const data::Dictionary& ev, const std::string& id,
                                              const std::string& trigger) {
    std::int64_t now = _sys.EpochMilliseconds();
    auto time = [&](const char* name) { return Data::GetProperty<std::int64_t>(ev, name); };
    if (auto start = time("startTime"); start && now < *start) return false;
    if (auto end = time("endTime"); end && *end < now) return false;
    if (auto expiry = time("ts"); expiry && *expiry < now) return false;
    if (IsUsedUp(ev, id, trigger)) return false;
    // A showing that lies further ahead than its pause lasts was noted while the clock was wrong.
    if (auto pause = time("cooldown"); pause && std::abs(now - CountIn(_userCooldowns, id)) < *pause) return false;
    // A delay of 2 holds the promotion back on the first two checks of the trigger, when the count
    // is 0 and 1. The third one lets it through.
    if (auto delays = Data::Opt<data::Dictionary>(ev, "delay"))
        if (CountIn(_triggerCounts, trigger) < CountIn(delays, trigger)) return false;
    if (auto conditions = Data::Opt<data::List>(ev, "clientLimitations"))
        if (!HoldsConditions(conditions)) return false;
    auto linked = Data::Opt<std::string>(ev, "linkedTrigger");
    // The promotion comes only if the linked trigger has one to offer now. This is asked as a mere
    // validation, so the linked trigger's own count doesn't rise.
    return linked.empty() || innerCheckForEvent(linked, true);
}

bool KivoCustomerRelationshipManager::IsUsedUp(const data::Dictionary& ev, const std::string& id,
                                               const std::string& trigger) const {
    // One action that the player has already completed is enough. markComplete notes only whole
    // numbers, so an action that can't be read as one matches none of those.
    if (auto actions = Data::Opt<data::List>(ev, "actionIds"))
        for (const data::Value& action : actions)
            for (const data::Value& done : _userCompletedActions)
                if (data::TryConvert<int>(action) == data::TryConvert<int>(done)) return true;
    int completes = Data::Opt<int>(ev, "completes");
    // Here 0 means no limit, unlike in the limits below.
    if (completes > 0 && CountIn(_userCompletes, id) >= completes) return true;
    auto limits = Data::Opt<data::Dictionary>(ev, "limits");
    if (!limits) return false;
    // A limit of 3 lets a promotion come at counts 0, 1 and 2. A limit of 0 is reached from the
    // start, and so is one that is no number, because CountIn reads it as 0. Only a missing name
    // sets no limit.
    auto isReached = [](const data::Dictionary& limits, const std::string& name, std::int64_t count) {
        return limits && limits.Has(name) && count >= CountIn(limits, name);
    };
    // None until something was shown at this trigger, which counts as 0 below.
    auto shownHere = TreeIn(_userTriggers, trigger);
    return isReached(limits, "total", CountIn(_userTotal, id)) ||
           isReached(limits, "session", CountIn(_userSession, id)) ||
           isReached(TreeIn(limits, "triggers"), trigger, shownHere ? CountIn(shownHere, id) : 0);
}

bool KivoCustomerRelationshipManager::HoldsConditions(const data::List& conditions) const {
    // The keys here and in the context are the names that the conditions of the service use, so
    // renaming one breaks those conditions.
    auto seen = Data::Obj("session", _userSession, "total", _userTotal, "triggers", _userTriggers);
    auto context = Data::Obj("cooldowns", _userCooldowns, "promosCompleted", _userCompletes, "promosSeen", seen,
                             "state", _stateManager.UserState(), "currentTime", _sys.EpochMilliseconds(),
                             "triggersSeen", _triggerCounts, "usedActionIds", _userCompletedActions);
    for (const data::Value& condition : conditions) {
        try {
            if (!eval::DefaultEvaluator(condition.As<std::string>(), context).evaluateBoolean()) return false;
        } catch (const std::exception& error) {
            // The error isn't passed on, so the promotion doesn't come this time but stays in
            // _events. Other errors in its rules make isEventValid drop it.
            _logger.Error("Error evaluating clientLimitation {0}: {1}", condition, error.what());
            return false;
        }
    }
    return true;
}

// ---------------------------------------------------------------------- The chosen one

data::Dictionary KivoCustomerRelationshipManager::prepareEvent(const std::string& id, const std::string& trigger) {
    auto ev = TreeIn(_events, id);
    if (!ev) throw APIError("There is no such promotion");
    // Its time begins now, and goes on until the next answer.
    if (ev.Has("runTime")) {
        // Changes the stored document, not a copy. With runTime gone, later calls don't start the
        // time again, and MayCome compares with ts from now on. At 1,000,000 a runTime of
        // 3,600,000 gives 4,600,000. CountIn keeps the sum from overflowing.
        ev.Set("ts", _sys.EpochMilliseconds() + CountIn(ev, "runTime"));
        ev.Remove("runTime");
        // Then only the time that has just begun ends the promotion, even if it goes beyond the
        // former endTime.
        if (Data::Opt<bool>(ev, "assignmentEndtime")) ev.Remove("endTime");
    }
    // All that follows is changed in the copy. The stored document keeps its overrides for other
    // triggers and the names in its link, which are filled in anew each time.
    auto copy = Data::Clone(ev);
    if (auto overrides = Data::Opt<data::Dictionary>(copy, "overrides")) {
        // Must come before the data is read, since the changes for this trigger may concern the
        // link or the scheme.
        if (const data::Value* delta = overrides.Find(trigger)) Data::ApplyDeltaInPlace(copy, delta->AsList());
        copy.Remove("overrides");
    }

    auto data = Data::Get<data::Dictionary>(copy, "data");
    auto scheme = Data::Opt<std::string>(data, "appScheme");
    // An empty scheme stands for an app that isn't there. The link then isn't exchanged for the
    // app's own, and MayOpen accepts web pages only.
    if (scheme.empty() || !_sys.AppInstalled(scheme)) scheme.clear();
    if (data.Has("deeplink") && !scheme.empty()) data.Set("link", *data.Find("deeplink"));
    auto link = Data::Opt<std::string>(data, "link");
    if (link.empty()) return copy;
    link = FillLink(link, LinkContext(id, trigger, copy));
    // Checked after filling, because the values put in may decide where the link leads. The error
    // makes the callers drop the promotion.
    if (!MayOpen(link, scheme)) throw APIError("The link leads to no page");
    data.Set("link", link);
    return copy;
}

// What a link can name in double braces. "event" is the prepared copy, so a name in it finds the
// values with this trigger's overrides. An id that isn't known yet is empty.
data::Dictionary KivoCustomerRelationshipManager::LinkContext(const std::string& id, const std::string& trigger,
                                                              const data::Dictionary& ev) const {
    auto& device = _sys.DeviceInfo();
    return Data::Obj("eventId", id, "clientId", _backend.ClientId().value_or(""), "deviceId", device.DeviceIdentifier(),
                     "socialId", _stateManager.SocialId().value_or(""), "currentTime", _sys.EpochMilliseconds(),
                     "appVersion", _sys.AppVersion(), "osVersion", device.OsVersion(), "deviceModel",
                     device.DeviceModel(), "locale", device.GameLocale(), "store", device.Store(), "state",
                     _stateManager.UserState(), "config", _userConfig.GsRoot(), "event", ev, "trigger", trigger,
                     "analyticsCd", _analyticsCd);
}

// The first name in double braces, with its braces. Empty if there is none. Such a name
// consists of letters, digits, "_", dots and blanks.
static std::string_view PlaceholderIn(std::string_view text) {
    // Where char is signed, bytes beyond ASCII are negative, and std::isalnum and std::isspace
    // aren't defined for those. The test for c > 0 keeps them out.
    auto isPart = [](char c) { return c == '_' || c == '.' || (c > 0 && (std::isalnum(c) || std::isspace(c))); };
    // Goes on just one character after a miss. In "{{{a}}" the braces at 0 have no name behind
    // them, but those at 1 give "{{a}}".
    for (std::size_t at = text.find("{{"); at != text.npos; at = text.find("{{", at + 1)) {
        std::size_t end = at + 2;
        while (end < text.size() && isPart(text[end])) end++;
        // Braces with nothing between them are no placeholder and stay in the text.
        if (end > at + 2 && text.substr(end, 2) == "}}") return text.substr(at, end + 2 - at);
    }
    return {};
}

std::string KivoCustomerRelationshipManager::FillLink(std::string link, const data::Dictionary& context) const {
    // What an address can't hold is escaped, so no value brings new braces.
    constexpr std::string_view inAddress = "-._~:/?#[]@!$&'()*+,;=";
    std::size_t formulas = 0;
    // Searches from the start each time, since the replacement changes the text that found points
    // into.
    for (auto found = PlaceholderIn(link); !found.empty(); found = PlaceholderIn(link)) {
        // Raises the error at the 21st placeholder, which also bounds the loop. The length
        // includes the four braces.
        if (formulas++ == Limits::Formulas || found.size() > Limits::FormulaLength)
            throw APIError("The link has too many formulas");
        auto formula = found.substr(2, found.size() - 4);
        auto value = expr::ExpressionEvaluator(_sys, formula).evaluate(nullptr, context, false);
        std::string text = value.IsNull() ? "" : engine::PercentEncoded(data::Format("{0}", value), inAddress);
        // Comes after the last use of formula, which is a view into the link like found.
        // "page?id={{eventId}}" with the id "a b" becomes "page?id=a%20b". A null value leaves
        // nothing in its place.
        link.replace(std::size_t(found.data() - link.data()), found.size(), text);
    }
    return link;
}
}
