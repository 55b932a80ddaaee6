namespace vq;

/// A place in a field as battles count: millimetres, with Z upwards.
public partial struct GPoint
{
    public int X, Y, Z;
}
