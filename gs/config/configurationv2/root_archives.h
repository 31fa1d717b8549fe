#pragma once
#include "gs/config/configurationv2/zip_archive.h"
#include "gs/data/log.h"
#include <functional>

namespace gs::configurationv2 {

// The archives that are open, and how a root comes out of them: as the document of the base, changed by the deltas of the
// other two. Nothing of it is in memory before somebody reads it.
class RootArchives {
public:
    // The last two are null when there are no such deltas.
    std::unique_ptr<ZipArchive> Base, Xforms, Whitelist;

    // Has a root decoded, and answers false if it is nowhere. A delta that can't be applied is a MessagePackException.
    // With threads the document is changed while it is decoded.
    bool Read(const std::string& root, bool hasThreads, const std::function<void(std::istream& document)>& decode);

    // The roots of all three, each once.
    std::vector<std::string> Names() const;

private:
    log::Logger _logger = LoggerFactory::GetLogger("gs.configurationv2.AbstractConfigurationV2");
};
}
