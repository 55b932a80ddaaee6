//! shader Blur
//! float _fBright 0

// Each copy takes the mean of four places and, with _fBright, some of the light: eight copies leave a soft, dim picture.

uniform float _fBright;

#ifndef VERTEX

void main()
{
    result = lookAround() * vec4(vec3(1.0 - _fBright * 0.22), 1.0);
}

#endif
