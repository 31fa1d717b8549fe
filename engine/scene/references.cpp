/*
 * Lets records refer to assets by resource path: reading asks Resources for the asset and hands it
 * to the reference, writing puts down its path or null.
 */
#include "engine/scene/references.h"
#include "engine/base/log.h"
#include "engine/scene/resources.h"

namespace engine {

namespace {
AssetReferences assets;
// Runs while statics are set up, just for its side effect: it makes this instance the everyday
// one.
[[maybe_unused]] const bool known = [] {
    References::everyday = &assets;
    return true;
}();
}

void AssetReferences::Complain(const Json& at, std::string_view file, const std::string& text) {
    Log->Error(std::string(file) + ":" + std::to_string(at.line) + ": " + text);
}

void AssetReferences::WriteText(std::string& json, std::string_view text) {
    if (text.empty())
        json += "null";
    else
        AppendQuoted(json, text);
}

void AssetReferences::Read(void* reference, const Kind& kind, const Json& from, std::string_view file) {
    if (from.kind == Json::Null) {
        kind.Refer(reference, nullptr);
        return;
    }
    if (kind.group != Kind::Asset) return Complain(from, file, "only a template can name an object or a component");
    if (from.kind != Json::Text) return Complain(from, file, "expected the path of a resource, in quotes");
    std::string fault;
    auto asset = Resources->Find(*kind.info, from.text, fault);
    // Find explains its own failures in fault. If fault is still empty, the asset was found but
    // Refer refused it.
    if (!asset || !kind.Refer(reference, &asset))
        Complain(from, file, fault.empty() ? "'" + from.text + "' is of another kind" : fault);
}

void AssetReferences::Write(std::string& json, const void* reference, const Kind& kind) {
    // A reference to an object or a component has no path and is written as null.
    auto* asset = kind.group == Kind::Asset ? static_cast<Asset*>(kind.Target(reference)) : nullptr;
    WriteText(json, asset ? asset->Path() : "");
}
}
