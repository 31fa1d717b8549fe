/*
 * Reads a root through a chain of streams: the base document first, then a step for each archive
 * that has a delta for it, xform before whitelist. The decoder pulls from the last stream of the
 * chain. Afterwards the steps are ended and asked for a failure, which takes precedence over an
 * error of the decoder.
 */
#include "gs/config/configurationv2/root_archives.h"
#include "gs/config/configurationv2/delta_steps.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/errors.h"
#include <set>
#include <sstream>

namespace gs::configurationv2 {
namespace {
// A dictionary without entries, as MessagePack.
constexpr const char* Empty = "\x80";
}

bool RootArchives::Read(const std::string& root, bool hasThreads,
                        const std::function<void(std::istream& document)>& decode) {
    if (!Base) return false;
    auto open = [&](const std::unique_ptr<ZipArchive>& archive) { return archive ? archive->Open(root) : nullptr; };
    auto base = open(Base), xform = open(Xforms), whitelist = open(Whitelist);
    if (!base && !xform && !whitelist) return false;
    // A root that only a delta knows starts as an empty dictionary, so the delta has something to
    // change.
    if (!base) base = std::make_unique<std::istringstream>(Empty);

    // Declared after the streams and therefore destroyed before them, as its steps read from them.
    DeltaSteps steps(hasThreads);
    std::istream* document = base.get();
    if (xform) document = &steps.Add(*document, *xform, "xform");
    if (whitelist) document = &steps.Add(*document, *whitelist, "whitelist");
    std::exception_ptr error;
    try {
        decode(*document);
    } catch (...) {
        // Held back until the steps have ended, since a broken delta can be what made the decoder
        // fail. The exception for the delta carries it along.
        error = std::current_exception();
    }
    if (auto failure = steps.End()) {
        std::string text =
            data::Format("Error transforming config root {0} by {1}: {2}", root, failure->name, failure->text);
        _logger.Error("{0}", text);
        throw data::msgpack::MessagePackException(text, error);
    }
    if (error) std::rethrow_exception(error);
    return true;
}

std::vector<std::string> RootArchives::Names() const {
    std::set<std::string> names;
    for (auto* archive : {&Base, &Xforms, &Whitelist})
        if (*archive)
            names.merge([&] {
                auto all = (*archive)->Names();
                return std::set<std::string>(all.begin(), all.end());
            }());
    return {names.begin(), names.end()};
}
}
