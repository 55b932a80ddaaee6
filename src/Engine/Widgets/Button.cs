using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A button that runs its events when tapped. Its state changes a widget's colour, and it shrinks slightly
/// while pressed.</summary>
public sealed class Button : Control
{
    // The rate per second at which the button's look adapts to a new state. This takes about 0.1 s.
    const float BlendRate = 18;

    /// <summary>The widget whose colour shows whether the button is pressed, disabled or under the pointer. Defaults to
    /// the one on this object.</summary>
    public Widget? target;
    public Vector4 normal = new(0.94f, 0.94f, 0.94f, 1), hover = Vector4.One, pressed = new(0.78f, 0.78f, 0.8f, 1),
        disabled = new(0.6f, 0.62f, 0.68f, 0.55f);

    /// <summary>The colour of the button's labels while it is disabled. If transparent, they keep their own
    /// colour.</summary>
    public Vector4 disabledText;
    public float hoverScale = 1.02f, pressedScale = 0.96f;

    /// <summary>The names of the sprite's pictures while the pointer is over the button, while it is pressed and while
    /// it is disabled. If empty, the sprite keeps its normal picture.</summary>
    public string hoverSprite = "", pressedSprite = "", disabledSprite = "";
    public EventList onClick = new();

    [Kept] bool usable = true;
    Vector3 restScale, setScale;
    float scale = 1;
    string ownSprite = "", shownSprite = "";
    Vector4 shownText;
    bool isHovered, isHeld, isMoving;

    /// <summary>The button whose click events are currently running, or null.</summary>
    public static Button? Current { get; private set; }

    /// <summary>Whether the button can be pressed. If false, it looks disabled and the object receives no
    /// touches.</summary>
    public bool isEnabled
    {
        get => usable;
        set
        {
            usable = value;
            BeginMoving();
        }
    }

    Vector4 StateColor => !usable ? disabled : isHeld ? pressed : isHovered ? hover : normal;
    float StateScale => !usable ? 1 : isHeld ? pressedScale : isHovered ? hoverScale : 1;

    protected override void OnCreated()
    {
        base.OnCreated();
        if (!target.Alive())
            target = Object.GetComponent<Widget>();
    }

    protected override void OnEnabled() => Settle();

    protected override void OnDisabled()
    {
        isHovered = isHeld = false;
        Settle();
    }

    void ShowTexts()
    {
        var standIn = usable ? default : disabledText;
        if (standIn == shownText)
            return;
        shownText = standIn;
        foreach (var label in Object.GetComponentsBelow<Label>(includeInactive: true))
            label.StandInColor = standIn;
    }

    void ShowPicture()
    {
        ShowTexts();
        if (target is not Sprite sprite || !target.Alive())
            return;
        if (sprite.spriteName != shownSprite)
            // Other code has changed the sprite, so use the new one whenever the button is in its normal state.
            ownSprite = sprite.spriteName;
        var special = !usable ? disabledSprite : isHeld ? pressedSprite : isHovered ? hoverSprite : "";
        sprite.spriteName = shownSprite = special.Length > 0 ? special : ownSprite;
    }

    // Shows the button's current state immediately, without an animation.
    void Settle()
    {
        ShowPicture();
        if (target.Alive())
            target.Tint = StateColor;
        if (isMoving)
            ApplyScale(1);
        isMoving = false;
        scale = 1;
    }

    void BeginMoving()
    {
        if (isMoving || ReferenceEquals(Object, null) || !IsActiveAndEnabled)
            return;
        restScale = setScale = Transform.LocalScale;
        isMoving = true;
    }

    protected override void OnUpdate()
    {
        if (!isMoving)
            return;
        ShowPicture();
        var step = 1 - MathF.Exp(-BlendRate * Clock.RealDelta);
        var isThere = MathF.Abs(scale - StateScale) < 0.002f;
        scale = isThere ? StateScale : float.Lerp(scale, StateScale, step);
        if (target.Alive())
            target.Tint = isThere ? StateColor : Vector4.Lerp(target.Tint, StateColor, step);
        ApplyScale(scale);
        isMoving = !isThere || StateScale != 1;
    }

    // Scales the button by `factor`. If other code has changed its scale in the meantime, that becomes its normal size.
    void ApplyScale(float factor)
    {
        if (Transform.LocalScale != setScale)
            restScale = Transform.LocalScale;
        else
            Transform.LocalScale = setScale = restScale * factor;
    }

    void OnHover(bool isOver)
    {
        isHovered = isOver;
        BeginMoving();
    }

    void OnPress(bool isDown)
    {
        isHeld = isDown;
        BeginMoving();
    }

    // A drag cancels the press, so there will be no click.
    void OnDragOut() => OnPress(false);
    void OnDrag() => OnPress(false);

    void OnClick()
    {
        if (!IsActiveAndEnabled)
            return;
        Current = this;
        onClick.Run();
        Current = null;
    }
}
