namespace Larkfield;

/// <summary>Lets a key press the skill button at this position of the bar, whenever a touch could.</summary>
public class SkillKey : Component
{
    public Key key;

    // The button that the key holds down.
    SceneObject? held;

    protected override void OnUpdate()
    {
        if (held.Alive() && !FieldInput.IsHeld(key))
            Release();
        if (FieldInput.WentDown(key) && Touchable() is { } button)
        {
            Release();
            held = button;
            button.Send("OnPress", true);
            button.Send("OnClick");   // at once: a key can't be dragged off
        }
    }

    SceneObject? Touchable()
    {
        foreach (var child in Object.Children)
            if (child.GetComponent<XUISkill>().Alive() && child.GetComponent<Collider>() is { IsActiveAndEnabled: true }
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
