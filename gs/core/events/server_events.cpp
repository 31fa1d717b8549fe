#include "gs/core/events/server_events.h"
#include "engine/base/log.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"

namespace gs::events {

using data::Data;

namespace {
const di::Register<OOBServerEvents, oob::OOBManager, persist::MandatoryPersistence, system::SystemServices>
    registered("gs.events.OOBServerEvents");
}

void OOBServerEvents::Init() {
    _handle = _persistence.Register(*this);
    _oob.Register(OOB_KEY, *this);
}

void OOBServerEvents::OnStartup() {
    _bootstrapped = true;
    Flush();
}

void OOBServerEvents::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    _seqAck = Data::Opt<int>(blob, "ack");
    _seqSent = _seqAck;
    _seqSeen = _seqAck;
}
data::Dictionary OOBServerEvents::persist(const std::string&) { return Data::Obj("ack", _seqAck); }

data::Value OOBServerEvents::oobBuildRequest() {
    if (_seqSent >= _seqAck) return {};
    _seqSent = _seqAck;
    return Data::Obj("a", _seqAck);
}

void OOBServerEvents::oobProcessResponse(const data::Value& part) {
    // The server repeats whatever wasn't acknowledged. So one event that can't be read must not hold up those behind it.
    for (const data::Value& record : Data::Opt<data::List>(part, "q", data::List::New()))
        engine::Guard("an event of the server", [&] {
            int number = Data::Get<int>(record, "s");
            if (_seqSeen >= number) return;
            _seqSeen = number;
            // Whoever can't tell what has changed asks for all of it.
            bool isReadable = Data::Has<data::Dictionary>(record, "d");
            _queue.push_back({number,
                              {Data::Opt<std::string>(record, "t"),
                               isReadable ? Data::Get<data::Dictionary>(record, "d") : data::Dictionary::New()}});
        });
    Flush();
}

void OOBServerEvents::Flush() {
    if (!_queue.empty() && _bootstrapped) _sys.DelayedExecution(this, 0, [this] { RunEvents(); });
}

void OOBServerEvents::RunEvents() {
    // Whoever hears of an event may end the SDK.
    engine::Ref<OOBServerEvents> self(this);
    for (auto& record : std::exchange(_queue, {})) {
        OnEvent.Invoke(record.event);
        if (!self) return;
        // Without this, the next start would deliver the event again.
        _seqAck = record.number;
        _handle->Persist();
    }
}
}
