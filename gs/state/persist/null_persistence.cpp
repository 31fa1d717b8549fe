#include "gs/state/persist/null_persistence.h"

namespace gs::persist {
namespace {
const di::Register<NullPersistence> registered("gs.persist.NullPersistence");
}

std::shared_ptr<PersistenceHandle> NullPersistence::Register(Persistable& source,
                                                             const std::optional<std::string>& key) {
    return std::make_shared<NullHandle>(key ? *key : std::string(engine::ClassName(typeid(source))));
}
}
