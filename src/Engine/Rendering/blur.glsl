//! shader Blur
//! float _fBright 0

// Each pixel becomes the mean of four around it, darkened by _fBright. After eight copies the picture is soft and dim.

uniform float _fBright;

#ifndef VERTEX

void main()
{
    result = lookAround() * vec4(vec3(1.0 - _fBright * 0.22), 1.0);
}

#endif
