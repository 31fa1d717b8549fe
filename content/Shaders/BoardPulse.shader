// What the board's camera has drawn, lit and bent around the place where a special piece goes off, and blurred or wetted by
// powers of animals. ParticleManager and ScreenFilter set these values. Lengths are cells.
uniform highp vec4 _LightPos;
uniform highp float _LightIntensity;
uniform highp float _LightRange;
uniform highp float _WarpIntensity;
uniform highp float _WarpRange;
uniform highp vec4 _RipplePos;
uniform highp float _RippleRadius;
uniform highp float _RippleHeight;
uniform highp float _RippleWidth;
uniform highp vec4 _BlurPos;
uniform highp float _BlurIntensity;
uniform highp float _WaterIntensity;
uniform vec4 _WaterTint;
uniform highp float _DropsIntensity;

// Water that runs down over the picture.
highp vec2 Flow(highp vec2 place) {
    return vec2(sin(place.y * 2.3 + place.x * 0.9) + 0.5 * sin(place.y * 5.1 - place.x * 1.7), cos(place.x * 3.1 + place.y));
}

// Drops on the glass: every cell of a grid has one of its own size and place, which shows what is behind it turned round.
highp vec2 Drop(highp vec2 place) {
    highp vec2 cell = floor(place * 1.1);
    highp vec2 chance = fract(sin(vec2(dot(cell, vec2(12.7, 31.1)), dot(cell, vec2(26.9, 18.3)))) * 437.5);
    highp vec2 away = fract(place * 1.1) - 0.3 - 0.4 * chance;
    return -4.0 * away * smoothstep(0.12 + 0.16 * chance.x, 0.05, length(away));
}

vec4 Paint() {
    highp vec2 away = World.xy - _LightPos.xy;
    highp float distance = length(away);

    // A lens: most of the push is a range away from the middle, and none in it.
    highp float along = distance / max(_WarpRange, 0.01);
    highp float push = 0.22 * _WarpIntensity * along * exp(0.5 - 0.5 * along * along);
    highp vec2 imagePerCell = vec2(dFdx(Uv.x) / dFdx(World.x), dFdy(Uv.y) / dFdy(World.y));
    highp vec2 bent = Uv - away / max(distance, 0.01) * push * imagePerCell;

    // A ring.
    highp vec2 fromRipple = World.xy - _RipplePos.xy;
    highp float beside = (length(fromRipple) - _RippleRadius) * 2.0 / max(_RippleWidth, 0.01);
    highp float lift = _RippleHeight * exp(-beside * beside);
    bent -= fromRipple / max(length(fromRipple), 0.01) * lift * imagePerCell;

    if (_WaterIntensity > 0.0) bent += _WaterIntensity * Flow(World.xy) * imagePerCell;
    if (_DropsIntensity > 0.0) bent += _DropsIntensity * Drop(World.xy) * imagePerCell;
    vec4 color = Picture(bent);

    // Streaks towards one point. The pieces stay visible in them.
    if (_BlurIntensity > 0.0) {
        highp vec2 inwards = 0.6 * (_BlurPos.xy - World.xy) * _BlurIntensity * imagePerCell;
        color *= 5.0;
        for (int i = 1; i < 8; i++) color += Picture(bent + inwards * float(i) / 7.0);
        color /= 12.0;
    }
    if (_WaterIntensity > 0.0) color.rgb *= _WaterTint.rgb;

    // Warm light that never goes as far as white.
    highp float near = distance / max(_LightRange, 0.01);
    vec3 light = vec3(1.0, 0.7, 0.32) * min(0.5 * _LightIntensity * exp(-near * near), 0.7);
    color.rgb = 1.0 - (1.0 - color.rgb) * (1.0 - light);
    return color;
}
