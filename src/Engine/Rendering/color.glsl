//! shader Copy
//! shader Saturation define=SATURATION
//! shader Grading define=SATURATION,GRADING
//! shader RadialBlur define=RADIAL
//! shader Lightning define=LIGHTNING
//! float _Saturation 1
//! float _Contrast 1
//! color _TintColor 1 1 1 1
//! float _BlurStrength 2.2
//! float _BlurWidth 1
//! float _iWidth 1
//! float _iHeight 1
//! float _ThunLightPow 1

// Changes a whole picture as the definitions say. Without any, it only copies it.

uniform float _Saturation;
uniform float _Contrast;
uniform vec4 _TintColor;
uniform float _BlurStrength;
uniform float _BlurWidth;
uniform float _iWidth;
uniform float _iHeight;
uniform float _ThunLightPow;

#ifndef VERTEX

void main()
{
    result = texture(_MainTex, at);
#ifdef SATURATION
    result.rgb = mix(vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114))), result.rgb, _Saturation);
#endif
#ifdef GRADING
    result.rgb = ((result.rgb - 0.5) * _Contrast + 0.5) * _TintColor.rgb;
#endif
#ifdef RADIAL
    vec2 way = (vec2(0.5) - at) * vec2(_iHeight, _iWidth);   // _iHeight scales it across, _iWidth upwards
    vec3 sum = result.rgb;
    for (int i = 1; i < 6; i++)
        sum += texture(_MainTex, at + way * (float(i) * 0.018 * _BlurWidth)).rgb;
    result.rgb = mix(result.rgb, sum / 6.0, clamp(length(way) * _BlurStrength, 0.0, 1.0));
#endif
#ifdef LIGHTNING
    result.rgb += (1.0 - _ThunLightPow) * vec3(0.75, 0.82, 1.0) * (0.35 + result.rgb);
#endif
}

#endif
