//! shader Overlay
//! color _TintColor 1 1 1 1
//! float _Intensity 1

// Lays a colour over the picture, strongest in the corners and not at all in the middle.
// The pass is the blend mode: add, screen, multiply, overlay, alpha.

uniform vec4 _TintColor;
uniform float _Intensity;

#ifndef VERTEX

vec3 blended(vec3 below, vec3 above)
{
#if PASS == 0
    return below + above;
#elif PASS == 1
    return 1.0 - (1.0 - below) * (1.0 - above);
#elif PASS == 2
    return below * above;
#elif PASS == 3
    return mix(2.0 * below * above, 1.0 - 2.0 * (1.0 - below) * (1.0 - above), step(0.5, below));
#else
    return above;
#endif
}

void main()
{
    result = texture(_MainTex, at);
    vec2 off = at - 0.5;
    float share = smoothstep(0.04, 0.42, dot(off, off)) * _Intensity * _TintColor.a;
    result.rgb = mix(result.rgb, blended(result.rgb, _TintColor.rgb), share);
}

#endif
