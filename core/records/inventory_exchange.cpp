/*
 * Lists the four fields of an offer under their record names.
 */
#include "core/records/inventory_exchange.h"

void InventoryExchange::Describe(engine::Fields& fields) {
    fields("Id", Id);
    fields("Resource", Resource);
    fields("Cost", Cost);
    fields("Items", Items);
}
