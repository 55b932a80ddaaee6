//! shader Copy
//! shader Saturation define=SATURATION
//! shader Finish define=SMOOTH,SATURATION,GRADING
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

#ifdef IN_SOFTWARE
#undef SMOOTH   // there it would halve the frame rate
#endif

#ifdef SMOOTH
vec3 colorAt(vec2 away)
{
    return textureLod(_MainTex, at + away * pixel, 0.0).rgb;
}

float lightAt(vec2 away)
{
    return dot(colorAt(away), vec3(0.299, 0.587, 0.114));
}

// Follows the seam between two rows of pixels until its light differs from `light` by `most`. Returns how far that is,
// and the difference.
vec2 follow(vec2 seam, vec2 along, float light, float most)
{
    vec2 end = vec2(0.0);
    for (int i = 0; i < 8; i++)
    {
        end.x += i < 4 ? 1.0 : 3.0;
        end.y = lightAt(seam + along * end.x) - light;
        if (abs(end.y) >= most)
            break;
    }
    return end;
}

// Makes slopes of the steps in slanting edges: the nearer a pixel is to the end of its step, the more it takes of the
// colour across the edge. So do pixels that differ from all around them, as on thin lines.
vec3 smoothEdge(vec3 color)
{
    float own = lightAt(vec2(0.0)), n = lightAt(vec2(0.0, 1.0)), s = lightAt(vec2(0.0, -1.0));
    float e = lightAt(vec2(1.0, 0.0)), w = lightAt(vec2(-1.0, 0.0));
    float brightest = max(own, max(max(n, s), max(e, w)));
    float range = brightest - min(own, min(min(n, s), min(e, w)));
    if (range < max(0.04, 0.12 * brightest))
        return color;
    float ne = lightAt(vec2(1.0)), sw = lightAt(vec2(-1.0)), nw = lightAt(vec2(-1.0, 1.0)), se = lightAt(vec2(1.0, -1.0));
    bool isLevel = abs(nw + sw - 2.0 * w) + 2.0 * abs(n + s - 2.0 * own) + abs(ne + se - 2.0 * e)
        >= abs(nw + ne - 2.0 * n) + 2.0 * abs(w + e - 2.0 * own) + abs(sw + se - 2.0 * s);
    vec2 across = isLevel ? vec2(0.0, 1.0) : vec2(1.0, 0.0), along = across.yx;
    float other = isLevel ? n : e, opposite = isLevel ? s : w;
    if (abs(opposite - own) > abs(other - own))
    {
        other = opposite;
        across = -across;
    }
    float middle = 0.5 * (own + other), most = 0.25 * abs(other - own);
    vec2 ahead = follow(across * 0.5, along, middle, most), behind = follow(across * 0.5, -along, middle, most);
    vec2 end = ahead.x < behind.x ? ahead : behind;
    float shift = end.y * (own - middle) < 0.0 ? 0.5 - end.x / (ahead.x + behind.x) : 0.0;
    float alone = smoothstep(0.0, 1.0, abs((2.0 * (n + s + e + w) + ne + nw + se + sw) / 12.0 - own) / range);
    return colorAt(across * max(shift, 0.75 * alone * alone));
}
#endif

void main()
{
    result = texture(_MainTex, at);
#ifdef SMOOTH
    result.rgb = smoothEdge(result.rgb);
#endif
#ifdef SATURATION
    result.rgb = mix(vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114))), result.rgb, _Saturation);
#endif
#ifdef GRADING
    result.rgb = ((result.rgb - 0.5) * _Contrast + 0.5) * _TintColor.rgb;
#endif
#ifdef RADIAL
    vec2 way = (vec2(0.5) - at) * vec2(_iHeight, _iWidth);   // _iHeight scales it across, _iWidth upwards
#ifdef IN_SOFTWARE
    const int copies = 5;
#else
    const int copies = 16;   // so close together that none is seen by itself
#endif
    vec3 sum = result.rgb;
    for (int i = 1; i <= copies; i++)
        sum += texture(_MainTex, at + way * (float(i) / float(copies) * 0.09 * _BlurWidth)).rgb;
    result.rgb = mix(result.rgb, sum / float(copies + 1), clamp(length(way) * _BlurStrength, 0.0, 1.0));
#endif
#ifdef LIGHTNING
    result.rgb += (1.0 - _ThunLightPow) * vec3(0.75, 0.82, 1.0) * (0.35 + result.rgb);
#endif
}

#endif
