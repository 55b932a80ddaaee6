//! shader Lake

// Still water. It has the colour of its vertices where one looks down into it, and the sky's towards the horizon;
// ripples catch the sun and the lanterns. It may fill half the picture, so all but the ripples is computed per vertex.

#ifdef VERTEX

out vec3 lit;
out vec3 glint;
out vec2 at;

void main()
{
    vec3 world = vec4(position, 1.0) * findPlace();
    gl_Position = worldToClip * vec4(world, 1.0);
    vec3 mirrored = normalize(world - eye.xyz) * vec3(1.0, -1.0, 1.0);
    float grazing = pow(1.0 - clamp(mirrored.y, 0.0, 1.0), 5.0);
    vec3 lamp = lampLight(world, vec3(0.0, 1.0, 0.0));
    vec3 sun = sunColor.rgb * pow(max(0.0, dot(mirrored, sunDirection.xyz)), 14.0);
    float haze = fogAt(gl_Position.w);
    vec3 water = mix(color.rgb * (skyLight.rgb + 0.4), fogColor.rgb, grazing * 0.55) + lamp * 0.3 + sun * 0.15;
    lit = mix(water, fogColor.rgb, haze);
    glint = (fogColor.rgb * 0.16 + lamp * 0.6 + sun * 0.55) * (1.0 - haze) * clamp(1.4 - gl_Position.w / 40.0, 0.0, 1.0);
    at = world.xz;
}

#else

in vec3 lit;
in vec3 glint;
in vec2 at;
out vec4 result;

// A rounded triangle wave from 0 to 1: much cheaper than a sine in software.
vec3 wave(vec3 phase)
{
    vec3 t = abs(fract(phase) * 2.0 - 1.0);
    return t * t * (3.0 - 2.0 * t);
}

void main()
{
    vec3 swell = wave(at.x * vec3(0.23, -0.13, 0.37) + at.y * vec3(0.11, 0.19, -0.07) + eye.w * vec3(0.05, 0.04, -0.07));
    float crest = wave(vec3(at.y * 0.8 + at.x * 0.2 + swell.x * 0.5 + swell.z * 0.3 + eye.w * 0.12)).x;
    result = vec4(lit + glint * clamp((crest * swell.y * (0.6 + 0.4 * swell.z) - 0.62) * 9.0, 0.0, 1.0), 1.0);
}

#endif
