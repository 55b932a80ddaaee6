using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Runs its events when it is tapped. It shows its state by the colour of a widget and gives way a little
/// under the finger.</summary>
public sealed class Button : Control
{
    const float Quickness = 18;   // share of the way a second: states blend within a tenth of it

    /// <summary>What takes the colours; by default the widget on the object.</summary>
    public Widget? target;
    public Vector4 normal = new(0.94f, 0.94f, 0.94f, 1), hover = Vector4.One, pressed = new(0.78f, 0.78f, 0.8f, 1),
        disabled = new(0.6f, 0.62f, 0.68f, 0.55f);

    /// <summary>What its labels wear while it is unusable; see-through: they keep their colour.</summary>
    public Vector4 disabledText;
    public float hoverScale = 1.02f, pressedScale = 0.96f;

    /// <summary>Pictures that stand in for the sprite's own in these states; none: it stays.</summary>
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

    /// <summary>Off: shown as unusable, and the object hears of no touches.</summary>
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
            ownSprite = sprite.spriteName;   // somebody else has chosen another one meanwhile
        var special = !usable ? disabledSprite : isHeld ? pressedSprite : isHovered ? hoverSprite : "";
        sprite.spriteName = shownSprite = special.Length > 0 ? special : ownSprite;
    }

    // The state's look at once.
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
        var step = 1 - MathF.Exp(-Quickness * Clock.RealDelta);
        var isThere = MathF.Abs(scale - StateScale) < 0.002f;
        scale = isThere ? StateScale : float.Lerp(scale, StateScale, step);
        if (target.Alive())
            target.Tint = isThere ? StateColor : Vector4.Lerp(target.Tint, StateColor, step);
        ApplyScale(scale);
        isMoving = !isThere || StateScale != 1;
    }

    // Leaves the object alone once somebody else has sized it meanwhile.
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

    // Also when a drag begins: it will be no click.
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
