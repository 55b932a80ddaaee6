using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A widget with an optional vertical colour gradient.</summary>
public abstract class ShadedWidget : Widget
{
    [Kept] bool hasGradient;
    [Kept] Vector4 top = Vector4.One, bottom = Vector4.One;

    public bool applyGradient
    {
        get => hasGradient;
        set => Change(ref hasGradient, value);
    }

    /// <summary>The gradient's top colour. Setting either colour enables the gradient.</summary>
    public Vector4 gradientTop
    {
        get => top;
        set
        {
            hasGradient = true;
            Change(ref top, value);
        }
    }

    public Vector4 gradientBottom
    {
        get => bottom;
        set
        {
            hasGradient = true;
            Change(ref bottom, value);
        }
    }
}
