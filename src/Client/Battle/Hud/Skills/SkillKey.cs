namespace Larkfield;

/// <summary>Lets a key press the skill button in this slot, like a touch. During the skill's cooldown, the key only
/// ends automatic movement.</summary>
public class SkillKey : Component
{
    public Key key;

    // The skill button that is pressed by `key` until the key is released.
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
            // send the click when the key goes down, because a key press can't be cancelled by dragging off the button
            held.OrNull()?.Send("OnClick");
        }
        else
            OnPress(true);
    }

    /// <summary>Called for a press that the skill's button ignores, for example during the cooldown. It only ends
    /// automatic movement.</summary>
    public void OnPress(bool isPressed)
    {
        if (isPressed && Button(static _ => true).OrNull()?.GetComponent<XUISkill>().OrNull()?.Skill is { } skill)
            KBattleScript.s_instance.OrNull()?.TakeOverToFight(skill);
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
