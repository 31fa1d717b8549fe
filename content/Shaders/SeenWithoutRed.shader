// A picture in the colours for players who see no red, also while the game has its usual ones: its material has the keyword
// COLOR_BLIND_PROTANOPIA.
vec4 Paint() { return Picture(Uv) * Tint; }
