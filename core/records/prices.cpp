#include "core/records/prices.h"

void InventoryExchange::Describe(engine::Fields& fields) {
    fields("Id", Id);
    fields("Resource", Resource);
    fields("Cost", Cost);
    fields("Items", Items);
}
