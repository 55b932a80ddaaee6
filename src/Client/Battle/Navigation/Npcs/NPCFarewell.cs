namespace Larkfield;

/// <summary>Fades out the model of an NPC who is no longer there, for example because a quest has sent him elsewhere, and
/// then hides it. Otherwise, he would vanish before the player's eyes.</summary>
public sealed class NPCFarewell : Component
{
    const float Seconds = 1;

    // The final opacity isn't 0, because `WallHideController2` would hurry then.
    static readonly WallHideOption fade = new() { alphaHide = 0.01f, hideDuration = Seconds };

    WallHideController2[] parts = [];

    // The NPC's name and his colliders.
    List<Component> presence = [];
    float left;

    protected override void OnEnabled()
    {
        left = Seconds;
        parts = [.. Object.GetComponentsBelow<ModelRenderer>().Select(part => part.Object.GetOrAddComponent<WallHideController2>())];
        presence = Object.GetComponentsBelow<Component>()
            .FindAll(part => part is { Enabled: true } and (Collider or XUIScreenPlate));
        ShowPresence(false);   // Nobody can tap him, or walk into his portal, any more.
    }

    protected override void OnDisabled() => ShowPresence(true);

    void ShowPresence(bool on)
    {
        foreach (var part in presence)
            part.OrNull()?.Enabled = on;
    }

    protected override void OnUpdate()
    {
        left -= Clock.GameDelta;
        foreach (var part in parts)
            if (part.Alive())
            {
                part.SetHide(fade);
                part.targetAlpha = fade.alphaHide;   // Giants have another one.
            }
        // A scene shows all models opaque, and may show this NPC at another place.
        if (left > 0 && KBattleScript.cutsceneCount == 0)
            return;
        Enabled = false;
        Object.SetActive(false);
    }
}
