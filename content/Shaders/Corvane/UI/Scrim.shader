// The dark of a tutorial. Its rectangles stay light: left, bottom, right and top in shares of the screen.
uniform vec4 _Color;
uniform highp vec4 _Rect1;
uniform highp vec4 _Rect2;
uniform highp vec4 _Rect3;
uniform highp vec4 _Rect4;
uniform highp vec4 _Rect5;
uniform highp vec4 _Rect6;
uniform highp vec4 _Rect7;
uniform highp vec4 _Rect8;
uniform highp float _AttenuationFactor; // how far the light fades, at a screen height of 720

// 1 inside, and less with the distance. Rectangles that touch have no seam, since both are bright up to their edge.
float Light(highp vec4 rect, highp vec2 unit) {
    highp vec2 away = max(max(rect.xy - Uv, Uv - rect.zw), 0.0) / unit;
    return rect.z > rect.x ? 1.0 - smoothstep(0.0, max(_AttenuationFactor, 0.01), length(away)) : 0.0;
}

vec4 Paint() {
    highp vec2 pixel = vec2(dFdx(Uv.x), dFdy(Uv.y));
    highp vec2 unit = vec2(abs(pixel.x / pixel.y), 1.0) / 720.0;
    float light = max(max(Light(_Rect1, unit), Light(_Rect2, unit)), max(Light(_Rect3, unit), Light(_Rect4, unit)));
    light = max(light, max(max(Light(_Rect5, unit), Light(_Rect6, unit)), max(Light(_Rect7, unit), Light(_Rect8, unit))));
    return vec4(_Color.rgb, 1.0) * (_Color.a * (1.0 - light) * Tint.a);
}
