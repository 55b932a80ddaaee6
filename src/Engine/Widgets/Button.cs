using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Runs its events when it is tapped. Its state shows in the colour of a widget, and it shrinks a little while
/// pressed.</summary>
public sealed class Button : Control
{
    const float BlendRate = 18;   // rate at which a state blends in, about 0.1 s

    /// <summary>The widget that is coloured by the state; by default the one on the object.</summary>
    public Widget? target;
    public Vector4 normal = new(0.94f, 0.94f, 0.94f, 1), hover = Vector4.One, pressed = new(0.78f, 0.78f, 0.8f, 1),
        disabled = new(0.6f, 0.62f, 0.68f, 0.55f);

    /// <summary>The colour of its labels while it is disabled; transparent: they keep their own.</summary>
    public Vector4 disabledText;
    public float hoverScale = 1.02f, pressedScale = 0.96f;

    /// <summary>The sprite's pictures in these states; empty: its own.</summary>
    public string hoverSprite = "", pressedSprite = "", disabledSprite = "";
    public EventList onClick = new();

    [Kept] bool usable = true;
    Vector3 restScale, setScale;
    float scale = 1;
    string ownSprite = "", shownSprite = "";
    Vector4 shownText;
    bool isHovered, isHeld, isMoving;

    /// <summary>The button whose events are running.</summary>
    public static Button? Current { get; private set; }

    /// <summary>Whether the button can be pressed. While false it is shown as disabled, and the object gets no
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
            ownSprite = sprite.spriteName;   // other code has set another picture meanwhile
        var special = !usable ? disabledSprite : isHeld ? pressedSprite : isHovered ? hoverSprite : "";
        sprite.spriteName = shownSprite = special.Length > 0 ? special : ownSprite;
    }

    // Shows the state at once, without blending.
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

    // Scales the object by a factor. If other code has set the scale meanwhile, that counts as the new size.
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

    // Called when a drag begins: there will be no click.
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
