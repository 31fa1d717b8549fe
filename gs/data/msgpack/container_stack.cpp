#include "gs/data/msgpack/container_stack.h"
#include "gs/data/msgpack/errors.h"

namespace gs::data::msgpack {

void ContainerStack::Open(Type type, std::int64_t values) {
    if (_top + 1 == MaxStackSize) throw IndexOutOfRangeError("More than 127 containers inside each other");
    ReduceCount();
    _levels[++_top] = {type, values};
}

void ContainerStack::RefuseMore() const {
    std::string name = TopType() == Type::Array ? "Array" : "Map";
    throw MessagePackException(name + " is end but " + _verb + name + "End() is not called");
}
}
