/*
 * Registers both adapters with di under their full names.
 */
#include "gs/crm/crm_adapter.h"

static const gs::di::Register<gs::crm::MobileCRMAdapter> registered("gs.crm.MobileCRMAdapter");
static const gs::di::Register<gs::crm::NullCRMAdapter> registeredNull("gs.crm.NullCRMAdapter");
