namespace Larkfield;

/// Shows an object while the pointer is over this one, or a finger holds it.
public class HoverTip : Control
{
    public SceneObject? tip;

    void OnHover(bool isOver) => tip.OrNull()?.SetActive(isOver);

    void OnPress(bool isDown) => OnHover(isDown || Pointers.Hovered == Object);

    protected override void OnDisabled() => OnHover(false);
}
