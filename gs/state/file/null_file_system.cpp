#include "gs/state/file/null_file_system.h"
#include <istream>

namespace gs::file {
namespace {
const di::Register<NullFileSystem> registered("gs.file.NullFileSystem");
}

std::unique_ptr<std::istream> NullFileSystem::OpenRead(const std::string&, bool) { return {}; }
std::unique_ptr<std::ostream> NullFileSystem::OpenWrite(const std::string&, bool) { return {}; }
}
