/*
 * Registers the manager that never has a promotion under its name.
 */
#include "gs/crm/v2/customer_relationship_manager.h"

static const gs::di::Register<gs::crm::NullCustomerRelationshipManager>
    registered("gs.crm.NullCustomerRelationshipManager");
