// A picture that goes over into its blurred copy.
uniform sampler2D _AltTex;
uniform float _Blend;
vec4 Paint() { return mix(Picture(Uv), texture(_AltTex, Uv), _Blend); }
