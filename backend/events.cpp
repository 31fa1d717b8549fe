/*
 * Asks the file again for each part and keeps none itself.
 */
#include "backend/events.h"
#include "gs/data/data.h"

namespace backend {

using gs::data::Dictionary;

Dictionary Events::Part(const char* name) {
    return gs::data::Data::Opt<Dictionary>(_file.Read(), name, Dictionary::New());
}
}
