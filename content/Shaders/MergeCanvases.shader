// The colours of one picture with the red of another as alpha. Both are written as they are, so that nothing is lost where it is 0.
uniform sampler2D _AlphaTex;
vec4 Paint() { return vec4(Picture(Uv).rgb, texture(_AlphaTex, Uv).r); }
