//! shader Picture blend=Alpha queue=3000 depth=Read back=true
//! shader Digits blend=Alpha queue=3200 depth=Read back=true
//! shader DigitsAbove blend=Alpha queue=3300 depth=None back=true
//! color _TintColor 1 1 1 1
//! texture _MainTex

// Draws characters from a strip of them, or any other flat picture in the world.

uniform vec4 _TintColor;
uniform sampler2D _MainTex;
uniform bool _MainTex_IsDrawn;

#ifdef VERTEX

out vec2 at;
out vec4 tint;

void main()
{
    gl_Position = worldToClip * vec4(vec4(position, 1.0) * findPlace(), 1.0);
    at = placeIn(_MainTex_IsDrawn, uv);
    tint = vec4(color.rgb * _TintColor.rgb, 1.0) * (color.a * _TintColor.a);
}

#else

in vec2 at;
in vec4 tint;
out vec4 result;

void main()
{
    result = texture(_MainTex, at) * tint;
}

#endif
