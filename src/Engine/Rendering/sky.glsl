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

void main()
{
    vec3 to = normalize(way);
    float height = max(0.0, to.y);
    vec3 sky = mix(mix(horizon.rgb, middle.rgb, min(1.0, height * 4.0)), top.rgb, clamp(height * 1.6 - 0.25, 0.0, 1.0));
    float near = max(0.0, dot(to, sunDirection.xyz));
    float glow = near * near;
    glow *= glow;
    sky += sunColor.rgb * (0.25 * glow * glow);
    sky = mix(sky, vec3(1.0, 0.94, 0.78), clamp((near - 0.9985) * 1430.0, 0.0, 1.0));   // the disc of the sun or the moon
    result = vec4(sky, 1.0);
}

#endif
