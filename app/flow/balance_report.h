#pragma once

// Tells analytics what the player owns, has earned and has used.
void TrackGameBalance();
