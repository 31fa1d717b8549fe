/*
 * Keeps debug flags in a dictionary and invokes OnChange once a change is stored. An instance made
 * from an environment starts with a clone of the flags of the object under "debug" in the
 * descriptor, so later changes to one don't reach the other.
 */
#include "gs/core/debug/default_debug.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"

namespace gs::debug {
namespace {
const di::Register<DefaultDebug, environment::Environment> registered("gs.debug.DefaultDebug");

// Whether a flag would stay unchanged. Another container counts as a change, even with equal content.
bool IsVerySame(const data::Value& a, const data::Value& b) {
    return a.IsSame(b) || (a.Kind() == b.Kind() && data::Data::ValuesEqual(a, b));
}
}

DefaultDebug::DefaultDebug(const environment::Environment& env) {
    data::Dictionary startupInfo = env.StartupInfo();
    const data::Value* given = startupInfo.Find("debug");
    Debug* const* process = given ? given->Held<Debug*>() : nullptr;
    // Without such an entry, or with one of another kind, the flags stay empty.
    if (auto* source = process ? dynamic_cast<DefaultDebug*>(*process) : nullptr)
        _flags = data::Data::Clone(source->_flags);
}

data::Value DefaultDebug::GetDebug(std::string_view flag) {
    if (flag == SELF) return data::Value::Hold<Debug*>(this);
    const data::Value* value = _flags.Find(flag);
    return value ? *value : data::Value();
}

data::Value DefaultDebug::SetDebug(std::string_view flag, const data::Value& value) {
    data::Value old = GetDebug(flag);
    // The object's own name can't be set as a flag. Setting a flag from 1 to 1 ends here too,
    // without an OnChange.
    if (flag == SELF || (!old.IsNull() && IsVerySame(old, value))) return old;
    if (value.IsNull())
        _flags.Remove(flag);
    else
        _flags.Set(flag, value);
    // Comes after the storing, so that handlers who ask for the flag read the new value.
    OnChange.Invoke();
    return old;
}
}
