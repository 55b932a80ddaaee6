using System.Numerics;

namespace Larkfield;

/// <summary>Shows an animated model of the boss of the selected dungeon or raid.</summary>
public class ModeBossController : Component
{
    // The tallest model that fits the frame, in metres. Taller ones are scaled down.
    const float Tallest = 2.9f;

    public SceneObject? bossRoot;

    DataMapper? shown;
    ZManagedUnitGameObject? model;
    int job;
    bool isFitted;

    protected override void OnEnabled()
    {
        (shown = GetComponentAbove<DataMapper>()).OrNull()?.addEvent(Draw);
        Draw();
    }

    protected override void OnDisabled()
    {
        shown.OrNull()?.removeEvent(Draw);
        Clear();
    }

    /// <summary>Shrinks the boss's model as soon as it has loaded, if it is too tall for the page.</summary>
    protected override void OnUpdate()
    {
        if (!isFitted && bossRoot.Alive())
            isFitted = Fit(model, bossRoot.Transform);
    }

    /// <summary>Shrinks the object `root` if the model below it is taller than `Tallest`. Returns false while the model
    /// is still loading.</summary>
    internal static bool Fit(ZManagedUnitGameObject? figure, Transform root)
    {
        if (figure?.FindPivot("Pivot_Top") is not { } top)
            return false;
        root.LocalScale = new(Math.Min(1, Tallest / Math.Max(0.1f, top.Position.Y - root.Position.Y)));
        return true;
    }

    void Clear()
    {
        model?.Destroy();
        (model, job) = (null, 0);
    }

    void Draw()
    {
        var boss = shown.OrNull()?.getData<rk.Mode>()?.BOSS;
        if (!bossRoot.Alive() || boss?.BASE_MOB_IDX == job)
            return;
        Clear();
        if (boss == null)
            return;
        bossRoot.DestroyChildren();
        (job, isFitted) = (boss.BASE_MOB_IDX, false);
        bossRoot.Transform.LocalScale = Vector3.One;
        model = ZManagedUnitGameObject.CreateUnitDisplay("HeroUnit", job, null, bossRoot.Transform,
            VLObjectManagerDummy.instance_battle);
        HeroManagedUnitController.PutOnScreenLayer(model);
    }
}
