/*
 * Registers the probes and describes the field and the operations that the engine can reach by
 * name.
 */
#include "tests/engine/scene/probe.h"

using namespace engine;

static const Register<Probe> probe("Probe");
static const Register<BusyProbe> busy("BusyProbe");
static const Register<EarlyProbe> early("EarlyProbe", -10);

void Probe::Describe(Fields& fields) {
    ENGINE_FIELDS(Name);
    fields("Poke", &Probe::Poke);
    fields("Write", &Probe::Write);
}
