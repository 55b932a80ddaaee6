//! shader VertexColor

// Draws the colours of the vertices unchanged, without light or fog: for pictures whose pixels are read.

#ifdef VERTEX

out vec3 paint;

void main()
{
    gl_Position = worldToClip * vec4(vec4(position, 1.0) * findPlace(), 1.0);
    paint = color.rgb;
}

#else

in vec3 paint;
out vec4 result;

void main()
{
    result = vec4(paint, 1.0);
}

#endif
