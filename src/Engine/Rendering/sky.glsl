// Draws the sky wherever no model is.

#ifdef VERTEX

uniform mat4 clipToWorld;
out vec3 way;

void main()
{
    vec2 corner = vec2(float(gl_VertexID & 1) * 4.0 - 1.0, float(gl_VertexID >> 1) * 4.0 - 1.0);
    gl_Position = vec4(corner, 1.0, 1.0);
    vec4 far = clipToWorld * vec4(corner, 1.0, 1.0);
    way = far.xyz / far.w - eye.xyz;
}

#else

uniform vec4 horizon;
uniform vec4 middle;
uniform vec4 top;
in vec3 way;
out vec4 result;

// How dark the moon is at a place of its disc, whose radius is 1.
float crater(vec2 at, vec2 middle, float radius)
{
    return 0.13 * clamp((radius - distance(at, middle)) * 12.0, 0.0, 1.0);
}

vec3 disc(vec3 to)
{
    vec3 right = normalize(cross(vec3(0.0, 1.0, 0.0), sunDirection.xyz));
    vec2 at = vec2(dot(to, right), dot(to, cross(sunDirection.xyz, right))) * 20.0;
    float dark = crater(at, vec2(-0.4, 0.32), 0.17) + crater(at, vec2(-0.05, 0.6), 0.1) + crater(at, vec2(0.34, -0.2), 0.24);
    float night = clamp(1.6 - dot(top.rgb, vec3(1.4)), 0.0, 1.0);   // the sun has no craters
    return vec3(1.0, 0.94, 0.78) * (1.0 - dark * night);
}

void main()
{
    vec3 to = normalize(way);
    float height = max(0.0, to.y);
    vec3 sky = mix(mix(horizon.rgb, middle.rgb, min(1.0, height * 4.0)), top.rgb, clamp(height * 1.6 - 0.25, 0.0, 1.0));
    float near = max(0.0, dot(to, sunDirection.xyz));
    float glow = near * near;
    glow *= glow;
    sky += sunColor.rgb * (0.25 * glow * glow);
    if (near > 0.9985)   // the disc of the sun or the moon
        sky = mix(sky, disc(to), min(1.0, (near - 0.9985) * 1430.0));
    result = vec4(sky, 1.0);
}

#endif
