/*
 * Applies deltas to JSON documents and works them out from two versions of one. To overlay, a
 * delta is looked up in a dictionary by its path, applied to the parsed original and the result
 * written as text again; to generate, both texts are parsed and compared. All texts pass through
 * ParseOr, which turns a parse error into a report and a null dictionary, so its callers test for
 * null before they go on.
 */
#include "core/log/log.h"
#include "core/util/json.h"
#include "services/client/qubo_client.h"

// Changes of levels and other documents.

using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::List;

// To the game's log and to the server's.
static void Report(const std::string& text) {
    static const auto logger = gs::LoggerFactory::GetLogger("Ozm.GameServices.QuboClient");
    Log::Warning("QuboClient", text);
    logger.Error(text);
}

// The engine reads them, because levels that ship have comments, which the SDK refuses.
// None for a text that is no document, which is reported.
static Dictionary ParseOr(const std::string& complaint, const std::string& json) {
    try {
        return CGUtil::ToTree(engine::Json::Parse(json, "a document")).AsDictionary();
    } catch (const engine::JsonError& failure) {
        Report(complaint + failure.what());
        return nullptr;
    }
}

// The name "easy" is looked up as "deltaConfigs.easy". Before the start Config() is null, and the
// level comes back unchanged.
std::string QuboClient::OverlayLevelDelta(std::string_view deltaName, std::string originalLevelJson) {
    return OverlayDeltaFromDictionary(Config(), "deltaConfigs." + std::string(deltaName), originalLevelJson);
}

std::string QuboClient::OverlayDeltaFromDictionary(const Dictionary& dictionary, std::string_view deltaPath,
                                                   const std::string& originalJson) {
    // A path that isn't there is an ordinary case and leaves just a debug line, while an entry
    // that is there but can't be used is reported below. Both give back the caller's own text.
    if (!dictionary || deltaPath.empty() || !Data::Has(dictionary, deltaPath)) {
        Log::Debug("QuboClient", "Path not found in config: " + std::string(deltaPath));
        return originalJson;
    }
    auto malformed = "The Config 'has' the given delta, but it could not be parsed.The delta is probably malformed: " +
                     std::string(deltaPath);
    auto delta = Data::Opt<gs::data::Value>(dictionary, deltaPath).AsList();
    try {
        if (delta) return OverlayDeltaFromRawObject(delta, originalJson);
    } catch (const gs::Error&) {
        // An entry of it doesn't fit this document.
    }
    Report(malformed);
    return originalJson;
}

std::string QuboClient::OverlayDeltaFromRawObject(const List& delta, const std::string& originalJson) {
    // An original that can't be parsed gives an empty text. Errors of ApplyDelta pass through to
    // the caller; OverlayDeltaFromDictionary catches them.
    auto original = ParseOr("Delta could not be overlayed, the original isn't valid json.", originalJson);
    return original ? JSON::Stringify(Data::ApplyDelta(original, delta)) : "";
}

List QuboClient::GenerateDelta(const std::string& originalJson, const std::string& newJson) {
    // Both texts are parsed before either is tested, so two bad ones give two reports.
    auto original = ParseOr("Delta could not be generated, the original isn't valid json.", originalJson);
    auto changed = ParseOr("Delta could not be generated, the new isn't valid json.", newJson);
    return original && changed ? Data::GetDelta(original, changed) : nullptr;
}

List QuboClient::GenerateDeltaFromSubDir(const std::string& subDir, const std::string& originalJson,
                                         const std::string& newJson) {
    auto original = getFileDelta(subDir, originalJson), changed = getFileDelta(subDir, newJson);
    return original && changed ? Data::GetDelta(original, changed) : nullptr;
}
Dictionary QuboClient::getFileDelta(const std::string& subDir, const std::string& json) {
    auto content = ParseOr("Delta could not be generated, a part isn't valid json.", json);
    if (!content) return nullptr;
    // Wraps the content under its place in the larger document, so that the delta fits that
    // document: with subDir "boards", {"x": 1} becomes {"boards": {"x": 1}}.
    auto part = Dictionary::New();
    Data::Set(part, subDir, content);
    return part;
}
