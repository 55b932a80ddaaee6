using System.Numerics;

namespace Larkfield;

// Steps that wait until the player has done something in the field. Their object's parent shows the next one.

/// <summary>Waits until the hero has walked 15 metres, wherever to.</summary>
public class MoveTutorial : Component
{
    const float Distance = 15;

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
            stPt = hero.displayPosition;   // the step may have begun before the hero was there
        sum += Vector3.Distance(stPt, hero.displayPosition);
        stPt = hero.displayPosition;
        if (sum <= Distance)
            return;
        check = false;
        this.EndStep();
    }
}

/// <summary>Waits until the player presses the button that mounts and dismounts, and then for the hero to be
/// up.</summary>
public class RideTutorial : Component
{
    public string BtnName = "Button_Ride";

    /// <summary>A frame that highlights the button. It is moved onto that.</summary>
    public SceneObject? FocusLayer;
    public float delayTime = 3;

    protected override void OnEnabled() => ButtonWatch.Begin(BtnName, FocusLayer, doneTuto);
    protected override void OnDisabled() => ButtonWatch.End(BtnName, FocusLayer);

    void doneTuto() => VLUtil.Invoke2(this, End, delayTime, "");

    // Ends the step, only once: a second press must not end the next step, too.
    void End()
    {
        if (IsActiveAndEnabled)
            this.EndStep();
    }
}

/// <summary>Waits until the player presses the button of the basic attack.</summary>
public class SkillTutorial : Component
{
    public string BtnName = "Button_Skill_Normal";

    /// <summary>A frame that highlights the button. It is moved onto that.</summary>
    public SceneObject? FocusLayer;

    string Button => "SkillButtonLayer/" + BtnName;

    protected override void OnStarted() => ButtonWatch.Begin(Button, FocusLayer, this.EndStep);
    protected override void OnDisabled() => ButtonWatch.End(Button, FocusLayer);
}

/// <summary>Marks what a tutorial wants touched.</summary>
public class SkillTouch : Component;

/// <summary>Puts the speech bubble on its object at the height of the main quest in the list.</summary>
public class QuestTouchTutorial : Component
{
    const float Delay = 1;   // seconds until the bubble is there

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

/// <summary>Hides a hand that points at the HUD while a popup covers what it points at. The hand itself would be drawn above
/// the popup.</summary>
public class HandOnHud : Component
{
    protected override void OnLateUpdate() => GetComponent<Panel>().OrNull()?.alpha = PopupManager.IsCovered(Object) ? 0 : 1;
}

/// <summary>Reports presses on a button of the HUD, which still works as usual.</summary>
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

    /// <summary>Stops watching. The HUD may be hidden or destroyed by then.</summary>
    public static void End(string path, SceneObject? focus)
    {
        if (TransformUtil.Find(path) != null)
            foreach (var button in Find(path))
                button.setEtcHandler(null);
        focus.OrNull()?.Destroy();
    }

    static UIButtonHandler[] Find(string path)
    {
        if (TransformUtil.Find(path) is { } place)
            return [.. place.Children.Select(child => child.GetComponent<UIButtonHandler>()).OfType<UIButtonHandler>()];
        Log.Error($"CRASHED : BUTTON Objeect is null [{path}]");
        return [];
    }
}
