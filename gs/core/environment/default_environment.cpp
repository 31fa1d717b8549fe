#include "gs/core/environment/default_environment.h"
#include "gs/core/util/path_utils.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include <filesystem>

namespace gs::environment {
namespace {
const di::Register<DefaultEnvironment> registered("gs.environment.DefaultEnvironment");
}

void DefaultEnvironment::Init(const data::Dictionary& startupInfo) {
    if (_startupInfo) throw APIError("DefaultEnvironment has already been initialized");
    _startupInfo = startupInfo;
    _identifier = data::Data::GetProperty<std::string>(startupInfo, "identifier");
}

data::Dictionary DefaultEnvironment::StartupInfo() const {
    if (!_startupInfo) throw APIError("startupInfo not set");
    return _startupInfo;
}

// An empty name means that there is none, so it stays empty.
std::string DefaultEnvironment::Qualify(const std::string& name) const {
    return _identifier && !name.empty() ? name + "-" + *_identifier : name;
}

std::string DefaultEnvironment::QualifyPath(const std::string& folder) const {
    if (!_identifier || folder.empty()) return folder;
    std::string own = util::PathUtils::CombineFilePath(folder, *_identifier);
    std::filesystem::create_directories(own);
    return own;
}

std::string DefaultEnvironment::QualifyMessage(const std::string& text) const {
    return _identifier ? data::Format("****** {0} ******: {1}", *_identifier, text) : text;
}
}
