#include "core/records/prices.h"

void InventoryExchange::Describe(engine::Fields& fields) { ENGINE_FIELDS(Id, Resource, Cost, Items); }
