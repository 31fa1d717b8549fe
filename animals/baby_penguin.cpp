/*
 * Picks a random celebration at the start and enters it at a random point.
 */
#include "animals/baby_penguin.h"

static const Register<BabyPenguin> registered("BabyPenguin");

void BabyPenguin::OnStart() {
    auto* dance = anims[engine::Chance->Range(0, int(std::size(anims)))];
    if (animCheck(dance)) Anim()->Play(dance, 0, engine::Chance->Share());
}
