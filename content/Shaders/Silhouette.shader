// The outline of a picture, in one colour.
uniform vec4 _Color;
vec4 Paint() { return vec4(_Color.rgb, 1.0) * Picture(Uv).a * Tint.a; }
