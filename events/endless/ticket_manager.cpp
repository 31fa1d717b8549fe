/*
 * Recharges tickets by comparing clock times rather than counting ticks, so time spent away counts
 * too. The device state holds two values: the count, and the second at which the present wait
 * began. A tick turns the whole intervals since then into tickets and carries the rest over, with
 * a ceiling and an interval that depend on whether all levels are won. Init comes first, as it
 * fills the count and subscribes to the ticks.
 */
#include "events/endless/ticket_manager.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/device/device_state.h"
#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "core/util/time.h"
#include "services/service_factory.h"

static const DefaultService<ITicketManager, TicketManager> usual;

// On the device.
static constexpr auto PLAYER_TICKETS = "tickets", PLAYER_TICKETS_TS = "tickets_ts";

// Since when the next one is on its way, in seconds since 1970. 0 when none is.
static std::int64_t GetTicketsTS() { return DeviceState::GetValue<std::int64_t>(PLAYER_TICKETS_TS); }
static void SetTicketsTS(std::int64_t time) { DeviceState::OnChangeSetValue(PLAYER_TICKETS_TS, time); }

// Without that section of the configuration, the defaults of MatchMarathonConfig apply.
static MatchMarathonConfig Config() {
    auto& config = GameConfig::instance().MatchMarathon;
    return config ? *config : MatchMarathonConfig();
}

// All levels are won.
static bool isEOC() { return PlayerState::MaxLevelCompleted() >= GameConfig::MaxPlayableLevel(); }
static int getMaxTickets() { return isEOC() ? Config().MaxTicketsEOC : Config().MaxTickets; }
static int getRechargeTime() { return isEOC() ? Config().TicketTimerSecondsEOC : Config().TicketTimerSeconds; }

int TicketManager::GetTickets() { return DeviceState::GetValue<int>(PLAYER_TICKETS); }
void TicketManager::SetTickets(int tickets) {
    DeviceState::SetValue(PLAYER_TICKETS, tickets);
    GlobalEvent->TicketsUpdated.Invoke();
}
bool TicketManager::IsMaxTickets() { return GetTickets() >= getMaxTickets(); }

std::int64_t TicketManager::TimeLeft() {
    auto since = GetTicketsTS();
    return since ? getRechargeTime() + since - CGUtil::GetUTCSeconds() : 0;
}

void TicketManager::Init() {
    // Only a device without a stored count starts full. A stored 0 stays 0.
    if (!DeviceState::HasValue<int>(PLAYER_TICKETS)) SetTickets(getMaxTickets());
    GlobalEvent->ReachedEndOfContent.Register(this, &TicketManager::eocReached);
    GlobalEvent->Tick.Register(this, &TicketManager::onTick);
}
TicketManager::~TicketManager() {
    GlobalEvent->ReachedEndOfContent.UnRegister(this, &TicketManager::eocReached);
    GlobalEvent->Tick.UnRegister(this, &TicketManager::onTick);
}

// Raises the count but never lowers it: with a ceiling of 5, 2 tickets become 5, and 7 stay 7.
void TicketManager::eocReached() { SetTickets(std::max(GetTickets(), Config().MaxTicketsEOC)); }

void TicketManager::onTick() {
    std::int64_t now = CGUtil::GetUTCSeconds(), since = GetTicketsTS(), each = getRechargeTime();
    if (IsMaxTickets()) return SetTicketsTS(0);
    if (each <= 0) return;
    // The first tick below the ceiling starts the wait, and pays nothing yet.
    if (!since) return SetTicketsTS(now);
    std::int64_t passed = now - since;
    // The clock was set back.
    if (passed < 0) return SetTicketsTS(0);
    if (passed <= each) return;
    // Whoever was away for long has more than the ceiling.
    std::int64_t tickets = GetTickets() + passed / each;
    // With 600 seconds each, 2 tickets and a ceiling of 5, 1500 seconds make 4 tickets, and the
    // new wait began 300 seconds ago. This is stored before SetTickets, whose event may lead
    // listeners to ask for TimeLeft.
    SetTicketsTS(tickets < getMaxTickets() ? now - passed % each : 0);
    SetTickets(int(std::min<std::int64_t>(tickets, INT_MAX)));
}
