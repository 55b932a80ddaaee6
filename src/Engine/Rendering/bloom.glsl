//! shader Bloom
//! color _Parameter 1.5 4 0.99 150
//! color _OffsetsA 0 0 0 0
//! color _OffsetsB 0 0 0 0
//! texture _Bloom

// Pass 1 keeps what is brighter than _Parameter.z, pass 2 spreads it, pass 0 lays it over the picture.

uniform vec4 _Parameter;
uniform vec4 _OffsetsA;
uniform vec4 _OffsetsB;
uniform sampler2D _Bloom;

#ifndef VERTEX

vec4 look()
{
    return 0.25 * (texture(_MainTex, at + _OffsetsA.xy) + texture(_MainTex, at + _OffsetsA.zw) + texture(_MainTex, at + _OffsetsB.xy) + texture(_MainTex, at + _OffsetsB.zw));
}

void main()
{
#if PASS == 1
    vec4 seen = look();
    float light = max(seen.r, max(seen.g, seen.b));
    result = vec4(seen.rgb * min(1.0, max(0.0, light - _Parameter.z) * _Parameter.w), seen.a);
#elif PASS == 2
    result = look();
#else
    vec4 seen = texture(_MainTex, at);
    result = vec4(seen.rgb + texture(_Bloom, at).rgb * (1.0 - seen.rgb), seen.a);
#endif
}

#endif
