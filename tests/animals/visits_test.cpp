#include "tests/animals/care_test.h"

namespace {

// Somebody looks at the pictures.
TEST_F(CareTest, EachVisitEndsInTheWorld) {
    ReachWorld();
    for (int type = 1; type < 8; type++) {
        std::string name(engine::NameOf(OpenType(type)));
        SCOPED_TRACE(name);
        Visit(OpenType(type));
        engine::RunSeconds(3);
        Take("visit_" + name);
        Play(OpenType(type));
        Film("visit_" + name + "_film", 24, 0.3f);
        ASSERT_TRUE(engine::RunUntil(IsOver, 30));
    }
}
}
