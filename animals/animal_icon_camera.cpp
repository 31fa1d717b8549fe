#include "animals/animal_icon_camera.h"
#include "engine/render/camera.h"

static const Register<AnimalIconCamera> registered("AnimalIconCamera");

void AnimalIconCamera::Describe(Fields& fields) { fields("Camera", Camera); }
