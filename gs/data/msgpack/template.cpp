/*
 * Helpers that templates share for null, for error messages and for checking their source.
 * SourceList and SourceDictionary let through only the SDK's own containers, and use NameOf to say
 * what came instead.
 */
#include "gs/data/msgpack/template.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/errors.h"

namespace gs::data::msgpack {

std::string_view NameOf(const Value& value) {
    if (auto dictionary = value.AsDictionary(); dictionary && !dictionary.IsOwn()) return "DictionaryView";
    if (auto list = value.AsList(); list && !list.IsOwn()) return "ListView";
    return value.GetType().Name();
}

void WriteNull(Packer& packer, bool required, const char* refusal) {
    if (required) throw MessagePackException(refusal);
    packer.WriteNil();
}

List SourceList(const Value& from) {
    List list = from.AsList();
    // A list that isn't the SDK's own is refused too, with "Expected List<object>, got ListView".
    if (!list || !list.IsOwn()) throw MessagePackException(Format("Expected List<object>, got {0}", NameOf(from)));
    return list;
}

Dictionary SourceDictionary(const Value& from) {
    Dictionary dictionary = from.AsDictionary();
    if (!dictionary || !dictionary.IsOwn())
        throw MessagePackException(Format("Expected Dictionary<string, object>, got {0}", NameOf(from)));
    return dictionary;
}
}
