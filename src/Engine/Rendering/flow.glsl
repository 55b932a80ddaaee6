//! shader Flow blend=Alpha queue=3100 depth=Read back=true
//! shader Wavering define=WAVERING blend=Alpha queue=3100 depth=Read back=true
//! color _TintColor 1 1 1 1
//! float _Alpha 1
//! float _Image01_X_Speed 0
//! float _Image01_Y_Speed 0
//! float _Image02_X_Speed 0
//! float _Image02_Y_Speed 0

// Light that flows over a mesh: two layers of stripes scroll at different speeds, and are multiplied.
// As in the shader Flare, they also hide some of what is behind them: on sunlit ground, blue light would look white.
// WAVERING is for `Flare`: there is some light between the stripes, too, and it fades with the alpha of its tint.

uniform vec4 _TintColor;
uniform float _Alpha;
uniform float _Image01_X_Speed;
uniform float _Image01_Y_Speed;
uniform float _Image02_X_Speed;
uniform float _Image02_Y_Speed;

#ifdef VERTEX

out vec4 layers;
out vec4 tint;

void main()
{
    gl_Position = worldToClip * vec4(vec4(position, 1.0) * findPlace(), 1.0);
    vec2 onSurface = vec2(position.x + position.z, position.y);
    layers = onSurface.xyxy - eye.w * vec4(_Image01_X_Speed, _Image01_Y_Speed, _Image02_X_Speed, _Image02_Y_Speed);
    tint = vec4(color.rgb * _TintColor.rgb, color.r * 0.7) * _Alpha;
#ifdef WAVERING
    tint *= _TintColor.a;
#endif
}

#else

in vec4 layers;
in vec4 tint;
out vec4 result;

void main()
{
    float one = 0.5 + 0.5 * sin(layers.x * 9.0 + layers.y * 3.0);
    float other = 0.5 + 0.5 * sin(layers.z * 2.0 + layers.w * 7.0);
#ifdef WAVERING
    result = tint * (0.35 + 0.95 * one * other);
#else
    result = tint * one * other;
#endif
}

#endif
