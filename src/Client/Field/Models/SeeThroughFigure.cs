namespace Larkfield;

/// <summary>Makes a unit's model see-through while it hides the hero or his target from the camera.</summary>
public sealed class SeeThroughFigure : Component
{
    static readonly WallHideOption option = new() { alphaHide = 0.4f, hideDuration = 0.25f, showDuration = 0.5f };

    WallHideController2[] parts = [];
    int lastFrame = -2;

    /// <summary>Call this in each frame in which the unit is in the way.</summary>
    public void Fade()
    {
        if (Clock.Frame - lastFrame > 1)
            FindParts();
        lastFrame = Clock.Frame;
        foreach (var part in parts)
            if (part.Alive())
            {
                part.SetHide(option);
                part.targetAlpha = option.alphaHide;   // An NPC who has faded away before (`NPCFarewell`) has another one.
            }
    }

    // Effects on the unit cast no shadow. They don't fade.
    void FindParts() => parts = [.. Object.GetComponentsBelow<ModelRenderer>().Where(part => part.CastsShadows)
        .Select(part => part.Object.GetOrAddComponent<WallHideController2>())];
}
