using System.Numerics;

namespace Larkfield;

/// <summary>The body of a toast: shows its text and destroys the toast when its time is over.</summary>
public class ToastAlertMsg : Component
{
    static readonly Vector3 TouchSize = new(2000, 1000, 0);

    public Label? MsgLabel;

    /// <summary>Whether a touch anywhere dismisses the toast. Not in its first moments: that touch was meant for
    /// something else.</summary>
    public bool useCollider;
    public float collideDuration = 0.5f;

    /// <summary>Called at the end of the toast. Use `+=`, for other code may wait for it, too.</summary>
    public Action? end_cb;
    public float immediateDuration { get; } = 0.3f;
    [State] public BoxCollider? col;
    [State] public UIButtonHandler? handler;

    // How long the last message is shown, in seconds.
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

    /// <summary>Shows the toast with this text for some seconds. An empty text leaves the one that the layout
    /// has.</summary>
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

    /// <summary>Starts the display time of a toast that was held back until now.</summary>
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

/// <summary>Keeps toasts from hiding each other: the newest takes the first position, and older ones move on by one.
/// They move down on a screen, away from its top bar, and up in the field, away from the hero. One that would leave the
/// screen ends.</summary>
public class StackedToast : Component
{
    /// <summary>The distance between toasts, and the number that is visible at once.</summary>
    public float distance = 56;
    public int mostAtOnce = 3, mostInField = 2;

    /// <summary>How much lower they stand in the field: right below the target's frame, for the middle belongs to the
    /// fight.</summary>
    public float lowerInField = 84;

    // How much lower a toast stands in the field while a score or an announcement has its place, and how fast it moves
    // there.
    const float BelowScore = 40, BelowAnnouncement = 98, Speed = 500;

    // The space between the text and the edge of the toast on each side, with some air.
    static readonly Vector3 margin = new(42, 15, 0);

    // The toast's position in the stack: 1 for the newest; 0 while it waits for its turn.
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

    float HeightNow => heightInField - (AnnouncementTurn.IsTelling ? BelowAnnouncement : NewsLane.IsTaken ? BelowScore : 0);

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
                    older.Transform.LocalPosition += way;   // moves the older ones on, or the newest would lie on them
    }

    void LeaveToAnnouncements()
    {
        if (place > 1 && AnnouncementTurn.IsTelling)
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

/// <summary>The additional parts of a toast about battle power: whether it rose, and the source of the
/// change.</summary>
public class EquipToast : Component
{
    public Label? title;
    public SceneObject? upArrow, downArrow, DetailLayer;
    public Label? equipLabel, skillLabel;
    public Sprite? ground;

    /// <summary>How much lower the toast stands in the field: below the target, and above the hero's name.</summary>
    public float lowerInField = 88;

    static readonly Vector3 margin = new(8, 8, 0);

    MessageRoom? room;

    protected override void OnStarted()
    {
        if (AnnouncementTurn.IsFieldInView)
            Transform.LocalPosition -= new Vector3(0, lowerInField, 0);
        else if (ground.Alive())
            room = new(Object, ground, margin);
        room?.Take();
    }

    protected override void OnUpdate() => room?.Keep();

    public void SetEquipScore(bool increase, int equip, int skill)
    {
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
