namespace Larkfield;

/// <summary>Fades out the model of an NPC who is no longer there, for example because a quest has sent him elsewhere, and
/// then hides it. Otherwise, he would vanish before the player's eyes.</summary>
public sealed class NPCFarewell : Component
{
    const float Seconds = 1;

    // The final opacity isn't 0, because `WallHideController2` would hurry then.
    static readonly WallHideOption fade = new() { alphaHide = 0.01f, hideDuration = Seconds };

    WallHideController2[] parts = [];
    float left;

    protected override void OnEnabled()
    {
        left = Seconds;
        parts = [.. Object.GetComponentsBelow<ModelRenderer>().Select(part => part.Object.GetOrAddComponent<WallHideController2>())];
    }

    protected override void OnUpdate()
    {
        left -= Clock.GameDelta;
        foreach (var part in parts)
            part.OrNull()?.SetHide(fade);
        if (left > 0)
            return;
        Enabled = false;
        Object.SetActive(false);
    }
}
