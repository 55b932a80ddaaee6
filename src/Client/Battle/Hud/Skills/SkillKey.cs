namespace Larkfield;

/// <summary>Lets a key press the skill button at this position of the bar, whenever a touch could. A key or touch that finds
/// the button recharging still gives the hero back to the player.</summary>
public class SkillKey : Component
{
    public Key key;

    // The button that the key holds down.
    SceneObject? held;

    protected override void OnUpdate()
    {
        if (held.Alive() && !FieldInput.IsHeld(key))
            Release();
        if (!FieldInput.WentDown(key))
            return;
        Release();
        held = Button(static button => button.GetComponent<Collider>() is { IsActiveAndEnabled: true });
        if (held.Alive())
        {
            held.Send("OnPress", true);
            held.OrNull()?.Send("OnClick");   // at once: a key can't be dragged off
        }
        else
            OnPress(true);
    }

    /// <summary>A touch reaches this object only while the button in front takes none.</summary>
    public void OnPress(bool isPressed)
    {
        if (isPressed && Button(static _ => true).Alive())
            KBattleScript.s_instance.OrNull()?.TakeOverToFight();
    }

    SceneObject? Button(Func<SceneObject, bool> suits)
    {
        foreach (var child in Object.Children)
            if (child.ActiveInHierarchy && child.GetComponent<XUISkill>().Alive() && suits(child)
                && child.GetComponent<Widget>() is not { FinalAlpha: 0 })
                return child;
        return null;
    }

    void Release()
    {
        held.OrNull()?.Send("OnPress", false);
        held = null;
    }

    protected override void OnDisabled() => Release();
}
