/*
 * Keeps a list of receivers for each message type and passes a message to them in the order in
 * which they registered. A list is made on the first registration and removed with the last one.
 * Notify loops over a copy but checks each receiver against the live list, so receivers may
 * register and unregister during delivery.
 */
#include "gs/core/companion/companion_messages_notifier.h"
#include <algorithm>

namespace gs::companion {
namespace {
const di::Register<NullCompanionService> registeredNull("gs.companion.NullCompanionService");
const di::Register<DefaultCompanionMessagesNotifier> registered("gs.companion.DefaultCompanionMessagesNotifier");

bool Holds(const std::vector<CompanionDataReceiver*>* receivers, CompanionDataReceiver* receiver) {
    return receivers && std::ranges::find(*receivers, receiver) != receivers->end();
}
}

void DefaultCompanionMessagesNotifier::Register(CompanionDataReceiver& receiver, const std::string& messageType) {
    auto& receivers = _receivers[messageType];
    if (!Holds(&receivers, &receiver)) receivers.push_back(&receiver);
}

void DefaultCompanionMessagesNotifier::Unregister(CompanionDataReceiver& receiver, const std::string& messageType) {
    auto* receivers = _receivers.Find(messageType);
    if (!receivers) return;
    std::erase(*receivers, &receiver);
    if (receivers->empty()) _receivers.Remove(messageType);
}

void DefaultCompanionMessagesNotifier::Notify(const std::string& messageType, const data::Dictionary& data) {
    auto* receivers = _receivers.Find(messageType);
    if (!receivers) return;
    // A receiver may let others come and go, and may end the SDK.
    engine::Ref<DefaultCompanionMessagesNotifier> self(this);
    for (auto* receiver : std::vector(*receivers)) {
        // Must come before the next look at _receivers, which goes when the object does.
        if (!self) return;
        // The list is looked up afresh because it may have been removed or remade meanwhile. If
        // receiver A unregisters B, B is skipped and its pointer is not used again.
        if (Holds(_receivers.Find(messageType), receiver)) receiver->OnCompanionDataReceived(messageType, data);
    }
}
}
