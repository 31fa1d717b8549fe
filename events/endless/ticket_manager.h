#pragma once
#include "core/engine.h"
#include "services/ticket_manager.h"

// The tickets that a run on the path without end costs. The device keeps them, and gets new ones as time goes by, up to
// a ceiling. GlobalEvent->TicketsUpdated tells of each change.
class TicketManager : public engine::Owner, public ITicketManager {
public:
    ~TicketManager() override;
    void Init() override;

    static int GetTickets();
    static void SetTickets(int tickets);
    static bool IsMaxTickets();

    // Until there is one more. 0 while none is on its way.
    static std::int64_t TimeLeft();

private:
    void eocReached();
    void onTick();
};
