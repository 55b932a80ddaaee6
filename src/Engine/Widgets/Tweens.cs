using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Animates the opacity of the object's widget, or of its panel if it has no widget.</summary>
public sealed class TweenAlpha : Tween
{
    public float from = 1, to = 1;

    public float value
    {
        get => Object.GetComponent<Widget>() is { } widget
            ? widget.alpha : Object.GetComponent<Panel>() is { } panel ? panel.alpha : 1;
        set
        {
            if (Object.GetComponent<Widget>() is { } widget)
                widget.alpha = value;
            else if (Object.GetComponent<Panel>() is { } panel)
                panel.alpha = value;
        }
    }

    private protected override void Apply(float share) => value = float.Lerp(from, to, share);
}

public sealed class TweenColor : Tween
{
    public Vector4 from = Vector4.One, to = Vector4.One;

    private protected override void Apply(float share)
    {
        if (Object.GetComponent<Widget>() is { } widget)
            widget.color = Vector4.Lerp(from, to, share);
    }
}

public sealed class TweenPosition : Tween
{
    public Vector3 from, to;

    private protected override void Apply(float share) => Transform.LocalPosition = Vector3.Lerp(from, to, share);
}

public sealed class TweenScale : Tween
{
    public Vector3 from = Vector3.One, to = Vector3.One;

    private protected override void Apply(float share) => Transform.LocalScale = Vector3.Lerp(from, to, share);
}

public sealed class TweenRotation : Tween
{
    /// <summary>The rotations in degrees. They are interpolated as numbers, so the object turns by the full difference
    /// even if that exceeds 180 degrees.</summary>
    public Vector3 from, to;

    private protected override void Apply(float share) => Transform.LocalEuler = Vector3.Lerp(from, to, share);
}

public sealed class TweenSize : Tween
{
    public Vector2 from, to;

    private protected override void Apply(float share)
    {
        var size = Vector2.Lerp(from, to, share);
        if (Object.GetComponent<Widget>() is { } widget)
            widget.SetSize(size.X, size.Y);
    }
}
