/*
 * Turns a stored exception into a dictionary of its type name and message.
 */
#include "gs/core/util/error_utils.h"
#include "gs/data/data.h"

namespace gs::util {

data::Dictionary ErrorUtils::errorAsData(const std::exception_ptr& error) {
    return data::Data::Obj("t", TypeName(error), "m", MessageOf(error));
}
}
