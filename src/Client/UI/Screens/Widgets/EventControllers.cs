using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Lets a layout handle an event by calling a component's method by name. Listens from the first time that
/// this object is shown until it is destroyed, but doesn't call hidden targets.</summary>
public abstract class NamedEventTarget : Component
{
    /// <summary>The object with the component whose method is called. If null, this object is used.</summary>
    public SceneObject? TargetObject;

    /// <summary>`eventName` is the event to handle. `targetObjectName` is the class of the component to call, despite
    /// its name, and `targetMethodName` is the component's method.</summary>
    public string eventName = "", targetObjectName = "", targetMethodName = "";

    bool isFirst = true;

    protected override void OnCreated()
    {
        if (!isFirst)
            return;
        isFirst = false;
        if (!TargetObject.Alive())
            TargetObject = Object;
        setEvent();
    }

    protected override void OnDestroyed() => removeEvent();

    public abstract void setEvent();
    public abstract void removeEvent();

    protected bool IsComplete => eventName != "" && targetObjectName != "" && targetMethodName != "";

    protected void Call(string? argument)
    {
        if (!TargetObject.Alive() || TypeTable.Find(targetObjectName) is not { } type || !TargetObject.GetComponent(type).Alive())
            return;
        TargetObject.Send(targetMethodName, argument);   // A hidden object doesn't receive this call.
    }
}

/// <summary>Calls a method on `TargetObject` when a data manager raises an event.</summary>
public class EventController : NamedEventTarget
{
    public string dataManagerName = "";
    Action? ev;

    public string DataManagerName { get => dataManagerName; set => dataManagerName = value; }
    public string EventName { get => eventName; set => eventName = value; }
    public string TargetObjectName { get => targetObjectName; set => targetObjectName = value; }
    public string TargetMethodName { get => targetMethodName; set => targetMethodName = value; }

    DataManager? Manager => IsComplete && dataManagerName != "" ? MainDataManager.getDataManager(dataManagerName) : null;

    public override void setEvent()
    {
        if (Manager is not { } manager)
            return;
        ev = () => Call(null);
        manager.setVoidDelegate(eventName, ev);
    }

    public override void removeEvent()
    {
        if (ev != null)
            Manager?.removeVoidDelegate(eventName, ev);
    }
}

/// <summary>Calls a method when a global event is raised, that is, one that doesn't belong to a data manager. Can also
/// raise the event itself.</summary>
public class VLEventListener : NamedEventTarget
{
    /// <summary>The argument for the method `TargetMethodName`. If empty, the method is called without one.</summary>
    public string Param1 = "";
    EventManager.VoidDelegate? ev;

    public string TargetObjectName { get => targetObjectName; set => targetObjectName = value; }
    public string TargetMethodName { get => targetMethodName; set => targetMethodName = value; }

    public override void setEvent()
    {
        if (!IsComplete)
            return;
        ev = () => Call(Param1 == "" ? null : Param1);
        MainDataManager.AddEvent(eventName, ev);
    }

    public override void removeEvent()
    {
        if (ev != null)
            MainDataManager.RemoveEvent(eventName, ev);
    }

    public void Fire() => MainDataManager.Fire(eventName);
}

/// <summary>Raises the event `eventName` of a data manager when this object is shown or hidden.</summary>
[UnusedHere]
public class VLEventTrigger : Component
{
    public enum ActionType { None, OnEnable, OnDisable }

    public ActionType actionType;
    public string dataManagerName = "", eventName = "";

    public string DataManagerName { get => dataManagerName; set => dataManagerName = value; }
    public string EventName { get => eventName; set => eventName = value; }

    protected override void OnEnabled()
    {
        if (actionType == ActionType.OnEnable)
            fireEvent();
    }

    protected override void OnDisabled()
    {
        if (actionType == ActionType.OnDisable)
            fireEvent();
    }

    public void fireEvent()
    {
        if (dataManagerName != "" && eventName != "")
            MainDataManager.getDataManager(dataManagerName)?.Fire(eventName);
    }
}

/// <summary>Parameters that a layout stores on an object, for the code of its screen to read.</summary>
public class VLEventParam : Component
{
    public string StringValue = "";
    public int IntValue;
    public long LongValue;
    public bool BoolValue;
}

/// <summary>Moves or hides the HUD while a cut scene plays in the field.</summary>
[UnusedHere]
public class VLEventSceneInitializer : Component
{
    static readonly string[] hidden = ["UI Root (Battle)/BattleMode", "UI Root (Town)/00_Basic", "UI Root (Town)/01_Home"];
    const string TownQuest = "UI Root (Town)/99_MainQuestInfo/TopRight/QuestDpLayer",
        StageQuest = "UI Root (Battle)/StageQuestInfo";
    static readonly Vector3 Aside = new(1000, 0, 0);

    [State] public Vector3 TownStartPos, StageStartPos;

    public void hideScene()
    {
        Switch(false);
        TownStartPos = Move(TownQuest, Aside) ?? TownStartPos;
        StageStartPos = Move(StageQuest, Aside) ?? StageStartPos;
    }

    public void openScene()
    {
        Switch(true);
        Move(TownQuest, TownStartPos);
        Move(StageQuest, StageStartPos);
    }

    static void Switch(bool on)
    {
        foreach (var path in hidden)
            if (TransformUtil.Find(path) is { } o)
                o.SetActive(on);
    }

    // Moves an object and returns its former position; null when there is no such object.
    static Vector3? Move(string path, Vector3 to)
    {
        if (TransformUtil.Find(path) is not { } o)
            return null;
        var before = o.Transform.LocalPosition;
        o.Transform.LocalPosition = to;
        return before;
    }
}

/// <summary>Distinguishes a long press from a tap.</summary>
[UnusedHere]
public class PressClickController : Component
{
    /// <summary>The minimum duration of a long press, in milliseconds.</summary>
    public int ElapsedMilliseconds = 200;
    public EventList onPress = new(), onClick = new();

    double pressedAt;
    Routine? waiting;

    double Elapsed => (Clock.RealTime - pressedAt) * 1000 + 0.001;

    public void OnPress(bool pressed)
    {
        var isTap = !pressed && waiting is { IsRunning: true };
        waiting?.Stop();
        if (pressed)
        {
            pressedAt = Clock.RealTime;
            waiting = StartRoutine(OpenPopupRoutin());
        }
        else if (isTap)
        {
            onClick.Run();
        }
    }

    IEnumerator OpenPopupRoutin()
    {
        while (Elapsed < ElapsedMilliseconds)
            yield return null;
        ExecuteOnPress();
    }

    public void ExecuteOnPress() => onPress.Run();
}
