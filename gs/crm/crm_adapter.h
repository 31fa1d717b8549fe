#pragma once
#include "gs/core/di/service.h"

namespace gs::crm {

// The platform's side of promotions. The SDK itself asks nothing of it: it is the place for an app's own class, which
// the descriptor's "di" binds to this name.
class CRMAdapter {
public:
    virtual ~CRMAdapter() = default;
};
inline const di::Register<CRMAdapter> crmAdapterInterface("gs.crm.CRMAdapter");

// What is bound on phones and desktops, and in a browser.
class MobileCRMAdapter : public di::Service, public CRMAdapter {};
class NullCRMAdapter : public di::Service, public CRMAdapter {};
}
