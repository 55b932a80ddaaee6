// Stands before the text of shaders that change whole pictures. They only say what a pixel becomes.

#ifdef VERTEX

out vec2 at;

void main()
{
    at = vec2(float(gl_VertexID & 1) * 2.0, float(gl_VertexID >> 1) * 2.0);
    gl_Position = vec4(at * 2.0 - 1.0, 0.0, 1.0);
}

#else

in vec2 at;              // from the bottom left
out vec4 result;
uniform sampler2D _MainTex;
uniform vec2 pixel;      // size of one of the source
uniform vec2 taps[4];    // where a copy of four looks at, in pixels

vec4 lookAround()
{
    return 0.25 * (texture(_MainTex, at + taps[0] * pixel) + texture(_MainTex, at + taps[1] * pixel)
        + texture(_MainTex, at + taps[2] * pixel) + texture(_MainTex, at + taps[3] * pixel));
}

#endif
