#include "gs/core/di/injector.h"
#include "gs/data/errors.h"

namespace gs::di {

void Injector::RefuseType(const std::type_info& type) {
    throw InvalidCastError("The service behind " + std::string(NameOf(type)) + " is no such service");
}
}
