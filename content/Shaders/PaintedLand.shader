// Land whose ground is mixed by a map: red is path, green is dry, blue is sand, and black is meadow. Where its alpha is low, the
// meadow grows over all of that.
uniform highp sampler2D _BlendMapTex;
uniform sampler2D _TerrainTex;    // the grain of the ground, tiled
uniform highp vec4 _TerrainTex_Area;
uniform sampler2D _BrushTex;      // the shape of the brush
uniform highp vec4 _BrushProp;    // where the brush is on the map, and its radius

vec3 Hex(float r, float g, float b) { return vec3(r, g, b) / 255.0; }

vec4 Paint() {
    vec4 map = texture(_BlendMapTex, Uv);
    float grain = texture(_TerrainTex, _TerrainTex_Area.xy + Uv * _TerrainTex_Area.zw).a;
    vec3 meadow = mix(Hex(143.0, 202.0, 107.0), Hex(118.0, 181.0, 86.0), grain);
    vec3 path = mix(Hex(217.0, 189.0, 132.0), Hex(240.0, 219.0, 166.0), smoothstep(0.35, 0.6, map.r));
    vec3 dry = mix(Hex(192.0, 177.0, 149.0), Hex(169.0, 154.0, 127.0), grain);
    vec3 sand = mix(Hex(239.0, 224.0, 180.0), Hex(232.0, 211.0, 160.0), grain);

    // Each ground ends where another is stronger, in a soft edge.
    vec3 share = smoothstep(0.2, 0.55, map.rgb * map.a);
    vec3 color = mix(meadow, dry, share.g);
    color = mix(color, sand, share.b);
    color = mix(color, path, share.r);
    color *= Tint.rgb;
#ifdef BRUSH
    highp vec2 toBrush = (Uv - _BrushProp.xy) / max(_BrushProp.z, 0.001);
    float inside = texture(_BrushTex, toBrush * 0.5 + 0.5).a * step(length(toBrush), 1.0);
    float ring = smoothstep(0.12, 0.0, abs(length(toBrush) - 0.95));
    color = mix(color, vec3(1.0), 0.15 * inside + 0.7 * ring);
#endif
    return vec4(color, 1.0);
}
