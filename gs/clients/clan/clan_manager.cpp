#include "gs/clients/clan/clan_manager.h"

namespace gs::clan {
namespace {
const di::Register<NullClanManager> registered("gs.clan.NullClanManager");

void Refuse(ClanManager::Failure& failure, const char* message) {
    if (failure) failure(APIError(message));
}
}

void NullClanManager::create(const std::string&, engine::OwnerRef, Success, Failure failure) {
    Refuse(failure, "NullClanManager does not support create");
}
void NullClanManager::create(const std::string& name, const data::Dictionary&, engine::OwnerRef owner, Success success,
                             Failure failure) {
    create(name, owner, std::move(success), std::move(failure));
}
void NullClanManager::search(const data::List&, const data::List&, int, int, engine::OwnerRef, Success,
                             Failure failure) {
    Refuse(failure, "NullClanManager does not support search");
}
}
