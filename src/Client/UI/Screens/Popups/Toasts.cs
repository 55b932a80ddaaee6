using System.Numerics;

namespace Larkfield;

/// <summary>The content of a toast. Shows the text, and destroys the toast after its display time.</summary>
public class ToastAlertMsg : Component
{
    static readonly Vector3 TouchSize = new(2000, 1000, 0);

    public Label? MsgLabel;

    /// <summary>Whether a click anywhere closes the toast. Clicks in the first `collideDuration` seconds are ignored,
    /// because they were meant for something else.</summary>
    public bool useCollider;
    public float collideDuration = 0.5f;

    /// <summary>Called when the toast ends. Add handlers with `+=`, because other code may also have set one.</summary>
    public Action? end_cb;
    public float immediateDuration { get; } = 0.3f;
    [State] public BoxCollider? col;
    [State] public UIButtonHandler? handler;

    // The display time of the message in seconds; 0 if it stays.
    float time;

    protected override void OnStarted()
    {
        if (!useCollider)
            return;
        col = Object.GetOrAddComponent<BoxCollider>();
        col.size = TouchSize;
        col.Enabled = true;
        handler = Object.GetOrAddComponent<UIButtonHandler>();
        handler.handler = destory;
        handler.Enabled = false;
        CallLater(nameof(EnableHandler), collideDuration);
    }

    public void EnableHandler()
    {
        if (handler.Alive())
            handler.Enabled = true;
    }

    /// <summary>Shows this text for some seconds. If it is empty, the text from the layout stays. `noDestroy` keeps the
    /// toast open.</summary>
    public void setMessage(string? msg, float duration, bool noDestroy = false)
    {
        time = noDestroy ? 0 : duration;
        if (!noDestroy)
            CallLater(nameof(destory), duration);
        if (!MsgLabel.Alive())
            return;
        if (!string.IsNullOrEmpty(msg))
            ShowText(msg);
        SetFade(duration + 1);
    }

    void ShowText(string msg)
    {
        if (MsgLabel!.GetComponent<LabelAnimation>() is { } counting)
            counting.Set("0", msg);
        else
            MsgLabel.text = msg;
    }

    void SetFade(float duration)
    {
        if (MsgLabel.Alive() && MsgLabel.GetComponent<TweenAlpha>() is { } fade)
            fade.duration = duration;
    }

    public void InvokeImmediately()
    {
        CancelCalls();
        CallLater(nameof(destory), immediateDuration);
        SetFade(immediateDuration + 1.5f);
    }

    public void cancelDestroy() => CancelCalls(nameof(destory));

    /// <summary>Starts the display time of a toast that had to wait before it was shown.</summary>
    internal void BeginTime()
    {
        if (time > 0)
            CallLater(nameof(destory), time);
    }

    public void destory() => Object.Destroy();

    protected override void OnDestroyed()
    {
        var callbacks = end_cb;
        end_cb = null;
        callbacks?.Invoke();
    }
}

/// <summary>Stacks toasts, so that they don't hide each other. A new toast takes the first position and moves the
/// others on: down on a screen, away from its top bar, and up in the field, away from the hero. A toast that would
/// leave the screen ends.</summary>
public class StackedToast : Component
{
    /// <summary>How far apart the positions of two neighbouring toasts in the stack are, in UI units.</summary>
    public float distance = 56;
    public int mostAtOnce = 3, mostInField = 2;

    /// <summary>How much lower toasts appear in the field than on other screens, in UI units. This places them below
    /// the frame of the hero's target.</summary>
    public float lowerInField = 84;

    // How far toasts move down to make room for a score or an announcement, in UI units, and their speed in UI units
    // per second.
    const float BelowScore = 40, BelowAnnouncement = 98, Speed = 500;

    // How far toasts move up to the place between a score and a banner, in UI units.
    const float AboveBanner = 8;

    // The space that a toast needs around its text, in UI units.
    static readonly Vector3 margin = new(42, 15, 0);

    // The toast's position in the stack, starting with 1 for the newest. 0 while it waits to be shown.
    int place;
    bool isInField;
    float heightInField;
    MessageRoom? room;

    protected override void OnStarted()
    {
        isInField = MainSceneItem.IsHome() && !PopupManager.IsFieldCovered;
        if (isInField)
        {
            heightInField = Transform.LocalPosition.Y - lowerInField;
            Transform.LocalPosition = Transform.LocalPosition with { Y = HeightNow };
        }
        else if (GetComponent<ToastAlertMsg>().OrNull()?.MsgLabel is { } text && text.Alive())
            room = new(Object, text, margin);
        room?.Take();
        foreach (var toast in PopupManager.listToast.ToArray())
            if (toast.Alive() && toast.GetComponent<StackedToast>() is { place: > 0 } older)
                older.MakeRoom(Transform.LocalPosition, isInField || room?.HasBelow(distance * older.place) != false);
        place = 1;
    }

    float HeightNow => FieldBanner.IsInView ? heightInField + AboveBanner : heightInField
        - (AnnouncementTurn.IsTelling && !AnnouncementTurn.IsAboveMessages ? BelowAnnouncement : NewsLane.IsTaken ? BelowScore : 0);

    protected override void OnUpdate()
    {
        if (isInField)
            LeaveToAnnouncements();
        if (place != 1 || room == null)
            return;
        var before = Transform.LocalPosition;
        room.Keep();
        if (Transform.LocalPosition - before is var way && way != default)
            foreach (var toast in PopupManager.listToast)
                if (toast.Alive() && toast.GetComponent<StackedToast>() is { place: > 1 } older)
                    // Moves the older toasts by the same distance, so that the newest doesn't cover them.
                    older.Transform.LocalPosition += way;
    }

    void LeaveToAnnouncements()
    {
        if (place > 1 && (AnnouncementTurn.IsTelling || FieldBanner.IsInView))
        {
            Object.Destroy();
            return;
        }
        var at = Transform.LocalPosition;
        var way = HeightNow + distance * (place - 1) - at.Y;
        var step = Speed * Clock.GameDelta;
        Transform.LocalPosition = at with { Y = at.Y + Math.Clamp(way, -step, step) };
    }

    void MakeRoom(Vector3 newest, bool hasRoom)
    {
        Transform.LocalPosition = newest + new Vector3(0, isInField ? distance * place : -distance * place, 0);
        if (++place > (isInField ? mostInField : mostAtOnce) || !hasRoom)
            Object.Destroy();
    }
}

/// <summary>Marks a banner across the middle of the screen. Toasts in the field make room for it.</summary>
public class FieldBanner : Component
{
    static FieldBanner? last;

    internal static bool IsInView => last.Alive() && last.Object.ActiveInHierarchy;

    protected override void OnEnabled() => last = this;
}

/// <summary>Hides a toast's content while a screen covers the field. For news of the fight, which would lie over the
/// screen's buttons.</summary>
public class FieldToast : Component
{
    public SceneObject? content;

    protected override void OnUpdate() => content.OrNull()?.SetActive(MainSceneItem.IsHome());
}

/// <summary>Shows in a toast whether the hero's battle power has risen or fallen, and how much of this comes from
/// equipment and how much from other changes.</summary>
public class EquipToast : Component
{
    public Label? title;
    public SceneObject? upArrow, downArrow, DetailLayer;
    public Label? equipLabel, skillLabel;
    public Sprite? ground;

    /// <summary>The title and the sum, which stand to the left of the details, or above them.</summary>
    public SceneObject? sum;

    /// <summary>The size of the toast when it has two lines, in UI units. It does where one long line would hide
    /// something.</summary>
    public int widthOfTwoLines = 252, heightOfTwoLines = 84;

    /// <summary>How far the sum and the details move for the form with two lines, in UI units.</summary>
    public Vector3 sumToFirstLine, detailToSecondLine;

    /// <summary>How far the toast is moved down while the field is in view, in UI units. It then appears between the
    /// target's frame and the hero's name.</summary>
    public float lowerInField = 88;

    static readonly Vector3 margin = new(8, 8, 0);

    MessageRoom? room;
    (int Width, int Height)? sizeOfOneLine;
    bool hasTwoLines;

    protected override void OnStarted()
    {
        if (AnnouncementTurn.IsFieldInView)
            Transform.LocalPosition -= new Vector3(0, lowerInField, 0);
        else if (ground.Alive())
        {
            room = new(Object, ground, margin);
            TakeRoom(room);
        }
    }

    protected override void OnUpdate()
    {
        if (room != null && room.Keep() > 0)
            TakeRoom(room);
    }

    void TakeRoom(MessageRoom free)
    {
        Write(inTwoLines: false);
        var hidden = free.Take();
        if (hidden == 0)
            return;
        Write(inTwoLines: true);
        if (free.Take() == 0 || free.TakeBesideWindow() < hidden)
            return;
        Write(inTwoLines: false);
        free.Take();
    }

    void Write(bool inTwoLines)
    {
        if (hasTwoLines == inTwoLines || !ground.Alive() || !sum.Alive() || !DetailLayer.Alive())
            return;
        hasTwoLines = inTwoLines;
        var oneLine = sizeOfOneLine ??= (ground.width, ground.height);
        (ground.width, ground.height) = inTwoLines ? (widthOfTwoLines, heightOfTwoLines) : oneLine;
        sum.Transform.LocalPosition += inTwoLines ? sumToFirstLine : -sumToFirstLine;
        DetailLayer.Transform.LocalPosition += inTwoLines ? detailToSecondLine : -detailToSecondLine;
    }

    /// <summary>The parts of the change that this toast tells.</summary>
    internal int Equip { get; private set; }
    internal int Skill { get; private set; }

    public void SetEquipScore(bool increase, int equip, int skill)
    {
        (Equip, Skill) = (equip, skill);
        setArrow(increase);
        setDetail(equip, skill);
    }

    public void setArrow(bool increase)
    {
        if (title.Alive())
            title.text = L.T(increase ? "전투력 상승" : "전투력 하락")!;
        if (upArrow.Alive())
            upArrow.SetActive(increase);
        if (downArrow.Alive())
            downArrow.SetActive(!increase);
    }

    public void setDetail(int equip, int skill)
    {
        if (!DetailLayer.Alive())
            return;
        if (equipLabel.Alive())
            equipLabel.text = rk.Texts.Number(equip);
        if (skillLabel.Alive())
            skillLabel.text = rk.Texts.Number(skill);
    }
}
