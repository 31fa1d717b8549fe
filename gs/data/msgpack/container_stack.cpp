/*
 * Does the bookkeeping for containers inside each other, and raises the errors for containers that
 * are opened too deep, ended wrongly or given too many values.
 */
#include "gs/data/msgpack/container_stack.h"
#include "gs/data/msgpack/errors.h"

namespace gs::data::msgpack {

void ContainerStack::Open(Type type, std::int64_t values) {
    if (_top + 1 == MaxStackSize) throw IndexOutOfRangeError("More than 127 containers inside each other");
    // Must come before the top moves, because the new container counts as one value of the
    // container around it.
    ReduceCount();
    _levels[++_top] = {type, values};
}

void ContainerStack::CheckEnd(Type type, bool check, bool tellsCount) const {
    std::string name = std::string(_verb) + (type == Type::Array ? "Array" : "Map");
    if (!_top || TopType() != type)
        throw MessagePackException(name + "End() is called but " + name + "Begin() is not called");
    // The count may also be below zero here, and that fails the check as well.
    if (!check || !TopCount()) return;
    std::string message =
        name + "End(check=true) is called but the " + (type == Type::Array ? "array" : "map") + " is not end";
    throw MessagePackException(tellsCount ? message + ": " + std::to_string(TopCount()) : message);
}

void ContainerStack::RefuseMore() const {
    std::string name = TopType() == Type::Array ? "Array" : "Map";
    throw MessagePackException(name + " is end but " + _verb + name + "End() is not called");
}
}
