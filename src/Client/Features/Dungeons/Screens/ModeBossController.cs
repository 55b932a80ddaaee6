namespace Larkfield;

/// The boss of the mode on show, alive on its stand. The pages of the selector share the stand; who is shown last has it.
public class ModeBossController : Component
{
    public SceneObject? bossRoot;

    DataMapper? shown;
    ZManagedUnitGameObject? model;
    int job;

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
        job = boss.BASE_MOB_IDX;
        model = ZManagedUnitGameObject.CreateUnitDisplay("HeroUnit", job, null, bossRoot.Transform,
            VLObjectManagerDummy.instance_battle);
        HeroManagedUnitController.PutOnScreenLayer(model);
    }
}
