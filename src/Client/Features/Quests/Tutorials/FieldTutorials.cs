using System.Numerics;

namespace Larkfield;

// Tutorial steps that wait for an action of the player in the field. The controller on the parent object then shows the
// next step.

/// <summary>Waits until the hero has walked a certain distance, in any direction.</summary>
public class MoveTutorial : Component
{
    /// <summary>How far the hero must walk, in metres.</summary>
    public float distance = 15;

    /// <summary>Where the hero walks automatically if the player taps the quest. This must be farther away from him than
    /// `distance`, or the walk is too short to complete the step.</summary>
    public Vector3 goal;

    [State] public Vector3 stPt;
    [State] public float sum;
    [State] public bool check = true;

    protected override void OnStarted()
    {
        if (KBattleScript.getSelectedUnitObject() is { } hero)
            stPt = hero.displayPosition;
    }

    protected override void OnUpdate()
    {
        if (!check || KBattleScript.getSelectedUnitObject() is not { } hero)
            return;
        if (stPt == default)
            // There was no hero yet when the tutorial step started, so measure the walked distance from here.
            stPt = hero.displayPosition;
        sum += Vector3.Distance(stPt, hero.displayPosition);
        stPt = hero.displayPosition;
        if (sum <= distance)
            return;
        check = false;
        this.EndStep();
    }

    internal void Walk() => TraceUtil.BeginTraceSpot(goal.X, goal.Z);
}

/// <summary>Waits until the player presses the mount button, and then `delayTime` seconds for the hero to
/// mount.</summary>
public class RideTutorial : Component
{
    public string BtnName = "Button_Ride";

    /// <summary>A highlight frame, which is moved to the mount button.</summary>
    public SceneObject? FocusLayer;
    public float delayTime = 3;

    bool isPressed, isAskedByQuest;

    static string LearntKey => $"LEARNT_TO_RIDE_{Session.vsession?.userInfo?.USER_SEQ}";

    protected override void OnEnabled()
    {
        if (KBattleScript.getSelectedUnitObject() is { x.RIDING: not 0 } || KeyValueStore.GetText(LearntKey) != "")
            // The player knows the mount button from an earlier lesson, or because the hero is riding.
            VLUtil.Invoke2(this, End, 0, "");
        else
            ButtonWatch.Begin(BtnName, FocusLayer, doneTuto);
    }

    protected override void OnDisabled() => ButtonWatch.End(BtnName, FocusLayer);

    /// <summary>Presses the mount button for a player who taps the quest instead, and rides on for him if that is the next
    /// step. Doesn't press it a second time, because the hero would dismount.</summary>
    internal void Mount()
    {
        isAskedByQuest = true;
        if (!isPressed)
            ButtonWatch.Press(BtnName);
    }

    void doneTuto()
    {
        isPressed = true;
        KeyValueStore.Set(LearntKey, "Y");
        VLUtil.Invoke2(this, End, delayTime, "");
    }

    // Ends the tutorial step, unless an earlier press has already ended it.
    void End()
    {
        if (!IsActiveAndEnabled)
            return;
        this.EndStep();
        if (isAskedByQuest && !KBattleScript.IsPlayerSteering)
            World.FindComponent<MoveTutorial>().OrNull()?.Walk();
    }
}

/// <summary>Waits until the player presses the button of the basic attack.</summary>
public class SkillTutorial : Component
{
    public string BtnName = "Button_Skill_Normal";

    /// <summary>A highlight frame, which is moved to the button of the basic attack.</summary>
    public SceneObject? FocusLayer;

    string Button => "SkillButtonLayer/" + BtnName;

    protected override void OnStarted() => ButtonWatch.Begin(Button, FocusLayer, this.EndStep);
    protected override void OnDisabled() => ButtonWatch.End(Button, FocusLayer);
}

/// <summary>Marks an object that a tutorial asks the player to touch.</summary>
[UnusedHere]
public class SkillTouch : Component;

/// <summary>Moves the tutorial's speech bubble beside the main quest in the quest list.</summary>
[UnusedHere]
public class QuestTouchTutorial : Component
{
    const float Delay = 1;   // Seconds to wait until the speech bubble exists.

    [State] public SceneObject? mq;

    protected override void OnStarted()
    {
        mq = World.Find("NewQuestManager").OrNull()?.GetComponent<NewQuestManager>().OrNull()?.getMainQuestObject();
        VLUtil.Invoke2(this, Align, Delay, "");
    }

    void Align()
    {
        if (!mq.Alive() || GetComponent<HeroDialogue>().OrNull()?.heroDialogueUI is not { Parent: { } place } bubble
            || !bubble.Alive())
            return;
        var up = mq.Transform.Position.Y - bubble.Transform.Position.Y;
        place.Transform.Position += place.Transform.Up * up;
    }
}

static class FieldTutorials
{
    /// <summary>Lets the tutorial show its next step.</summary>
    public static void EndStep(this Component step) => step.Object.Parent.OrNull()?.Send(nameof(TutorialController.NextScene));
}

/// <summary>Hides a pointing hand on the HUD while a popup covers its target. Otherwise the hand would be drawn above
/// the popup.</summary>
public class HandOnHud : Component
{
    protected override void OnLateUpdate() => GetComponent<Panel>().OrNull()?.alpha = PopupManager.IsCovered(Object) ? 0 : 1;
}

/// <summary>Notifies a tutorial when a HUD button is pressed. The button keeps its normal function.</summary>
static class ButtonWatch
{
    public static void Begin(string path, SceneObject? focus, Action pressed)
    {
        foreach (var button in Find(path))
        {
            button.setEtcHandler(pressed);
            if (!focus.Alive())
                continue;
            focus.SetParent(button.Object.Parent);
            focus.Transform.LocalPosition = default;
            focus.GetOrAddComponent<HandOnHud>();
        }
    }

    /// <summary>Stops watching the HUD button at `path`, and removes the highlight `focus`. Works even if the button no
    /// longer exists.</summary>
    public static void End(string path, SceneObject? focus)
    {
        if (TransformUtil.Find(path) != null)
            foreach (var button in Find(path))
                button.setEtcHandler(null);
        focus.OrNull()?.Destroy();
    }

    public static void Press(string path) => Find(path).FirstOrDefault().OrNull()?.OnClick();

    static UIButtonHandler[] Find(string path)
    {
        if (TransformUtil.Find(path) is { } place)
            return [.. place.Children.Select(child => child.GetComponent<UIButtonHandler>()).OfType<UIButtonHandler>()];
        Log.Error($"CRASHED : BUTTON Objeect is null [{path}]");
        return [];
    }
}
