using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>
/// A tutorial step that waits until the player taps a certain control. It puts an invisible copy of the control's
/// collider on top, which receives the tap and forwards it, so that the control works even if the step covers it.
///
/// If the control is missing for 2.5 seconds, the step is skipped.
/// </summary>
public class TutorialItemController : Component
{
    const float FirstWait = 1, Wait = 0.5f, Patience = 2.5f;
    const int Tries = 3;

    /// <summary>The path of the control, such as "UI_Hero_Equip/UI Root/Back". The first name must be an active object;
    /// the others are its descendants.</summary>
    public string path = "";

    /// <summary>The path of an object that is visible when the step isn't needed, such as a menu that is already open.
    /// The step is then skipped.</summary>
    public string unless = "";

    public SceneObject? arrowPrefab;
    public Vector2 arrowOffset;

    /// <summary>The rotation in degrees of the arrow that points to the control.</summary>
    public float arrowRot;

    [State] public SceneObject? targetObject, newGo, newArrow;

    float goneFor;

    // The menu that the player has unfolded for this step. It is folded again when the tutorial is over.
    Toggle? unfolded;

    protected override void OnEnabled()
    {
        targetObject = null;
        goneFor = 0;
        newGo.OrNull()?.Destroy();
        newArrow.OrNull()?.Destroy();
        if (unless != "" && TransformUtil.Find(unless) is { ActiveInHierarchy: true })
            Object.Parent.OrNull()?.Send(nameof(TutorialController.NextScene));
        else
            StartRoutine(checkPath());
    }

    IEnumerator checkPath()
    {
        yield return new WaitSeconds(FirstWait);
        for (var i = 0; i < Tries; i++)
        {
            if (i > 0)
                yield return new WaitSeconds(Wait);
            if (FindTarget() is not { ActiveInHierarchy: true } found)
                continue;
            targetObject = found;
            Init();
            yield break;
        }
        yield return new WaitSeconds(Wait);
        Pass($"checkPath() Cannot find go !! [path : {path}] PASS NEXT");
    }

    protected virtual SceneObject? FindTarget() => TransformUtil.Find(path);

    void Init()
    {
        if (!targetObject.Alive())
        {
            Pass($"Init() Cannot find go !! [path : {path}] PASS NEXT");
            return;
        }
        if (targetObject.GetComponent<BoxCollider>() is not { } targetBox)
        {
            Log.Error($"{targetObject.Path} has no box collider");
            return;
        }
        newGo = new SceneObject("T_" + targetObject.Name, Object) { Layer = targetObject.Layer };
        newGo.Transform.Position = targetObject.Transform.Position;
        newGo.AddComponent<Widget>().depth = Above;
        var box = newGo.AddComponent<BoxCollider>();
        (box.center, box.size) = (targetBox.center, targetBox.size);
        newGo.AddComponent<UIButtonHandler>().handler = OnClick;
        if (!arrowPrefab.Alive())
            return;
        newArrow = TransformUtil.addChild(Object, arrowPrefab);
        newArrow.Transform.LocalPosition = newGo.Transform.LocalPosition;
        if (newArrow.Find("Arrow") is not { } arrow)
            return;
        arrow.Transform.LocalPosition = new(arrowOffset, 0);
        arrow.Transform.LocalEuler = new(0, 0, arrowRot);
    }

    // The drawing depth of the invisible copy that receives the taps. It lies above everything else in the tutorial
    // step.
    const int Above = 100;

    /// <summary>Keeps the highlighted copy of a control at the control's position. The control may still be sliding in,
    /// or move when the window is resized.</summary>
    protected override void OnLateUpdate()
    {
        if (!newGo.Alive())
            return;
        var isThere = targetObject.Alive() && targetObject.ActiveInHierarchy;
        // An invisible button covers the control. Hide it together with the control. Otherwise it would catch taps on
        // whatever is now visible in its place.
        newGo.SetActive(isThere);
        newArrow.OrNull()?.SetActive(isThere);
        if (!isThere)
        {
            if ((goneFor += Clock.GameDelta) >= Patience)
                Pass($"The control has gone [path : {path}] PASS NEXT");
            return;
        }
        goneFor = 0;
        newGo.Transform.Position = targetObject!.Transform.Position;
        if (newArrow.Alive())
            newArrow.Transform.LocalPosition = newGo.Transform.LocalPosition;
    }

    public void OnClick()
    {
        if (!targetObject.Alive())
        {
            Pass($"OnClick() targetObject is null !! [path : {path}] PASS NEXT");
            return;
        }
        // Read this before the tap. The tap may end this tutorial step, which then has no parent any more.
        var scene = Object.Parent;
        if (targetObject.GetComponent<Button>() is not { isEnabled: false })
        {
            // Some controls act when they are pressed, and not only when they are clicked.
            targetObject.Send("OnPress", true);
            targetObject.OrNull()?.Send("OnPress", false);
            targetObject.OrNull()?.Send("OnClick");
            // The toggle of a tab belongs to a group. It stays on, as one tab of a group is always selected.
            unfolded = targetObject.OrNull()?.GetComponent<Toggle>() is { group: 0 } menu ? menu : null;
        }
        scene.OrNull()?.Send(nameof(TutorialController.NextScene));
    }

    protected override void OnDestroyed() => unfolded.OrNull()?.Set(false);

    void Pass(string why)
    {
        Log.Error(why);
        Object.Parent.OrNull()?.Send(nameof(TutorialController.NextScene));
    }
}

/// <summary>A step that waits for a tap on the main quest in the HUD's quest list.</summary>
public class MainQuestTapController : TutorialItemController
{
    // Ends the tutorial step if the quest is already selected, because another tap would deselect it.
    protected override void OnUpdate()
    {
        if (FindTarget() is { } slot && slot.GetComponent<DefaultQuestController>().OrNull()?.IS_FOCUSED() == true)
            this.EndStep();
    }

    protected override SceneObject? FindTarget()
        => World.Find("NewQuestManager").OrNull()?.GetComponent<NewQuestManager>().OrNull()?.getMainQuestObject();
}
