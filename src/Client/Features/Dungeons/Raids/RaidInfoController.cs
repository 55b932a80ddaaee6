using System.Collections;
using System.Numerics;

namespace Larkfield;

/// <summary>Shows the selected raid with an animated model of its boss.</summary>
public class RaidInfoController : Component
{
    const string Layer = "Hero";

    /// <summary>The parent of the boss's model.</summary>
    public Transform? bossRoot;

    /// <summary>Unused, but layouts can set it.</summary>
    public GridMapper? rewardList;

    [State] public ZManagedUnitGameObject? u;
    [State] public rk.Monster? lastMob;
    bool is_drawing, isFitted;

    public void OnSelectedRaidChanged()
    {
        if (RaidDataManager.SELECTED_RAID is { } raid)
            Object.Bind(raid);
        setBoss();
    }

    void setBoss()
    {
        if (is_drawing || !bossRoot.Alive() || RaidDataManager.SELECTED_RAID?.STAGE is not { } stage)
            return;
        var boss = MainDataProvider.getStageMonsterProvider()?.getStageMonstersByStageIdx(stage.STAGE_IDX)?
            .Select(spawn => spawn.MONSTER).FirstOrDefault(mob => mob is { IS_BOSS: true } && mob.MOB_IDX != lastMob?.MOB_IDX);
        if (boss == null)
            return;
        u?.Destroy();
        u = null;
        VLUtil.DestroyAllChildren(bossRoot);
        (lastMob, isFitted) = (boss, false);
        bossRoot.LocalScale = Vector3.One;
        StartRoutine(drawBoss(boss, bossRoot));
    }

    IEnumerator drawBoss(rk.Monster boss, Transform root)
    {
        is_drawing = true;
        var figure = u = ZManagedUnitGameObject.CreateUnitDisplay("HeroUnit", boss.BASE_MOB_IDX, null, root,
            VLObjectManagerDummy.instance_battle);
        figure.AddOnRealizedChanged(() => VLUtil.ChangeLayersRecursively(root, Layer));
        while (root.Alive() && root.Object.Children.Count == 0)
            yield return null;
        is_drawing = false;
    }

    protected override void OnEnabled() => OnSelectedRaidChanged();

    protected override void OnUpdate()
    {
        if (!isFitted && bossRoot.Alive())
            isFitted = ModeBossController.Fit(u, bossRoot);
    }

    /// <summary>Removes the boss's model, because other pages use the same parent object.</summary>
    protected override void OnDisabled()
    {
        is_drawing = false;
        u?.Destroy();
        (u, lastMob) = (null, null);
    }
}

/// <summary>A page of the mode selector. Selects the raid that the page shows.</summary>
public class RaidPageController : Component
{
    DataMapper? page;

    protected override void OnEnabled()
    {
        (page = GetComponent<DataMapper>()).OrNull()?.addEvent(Select);
        Select();
    }

    protected override void OnDisabled() => page.OrNull()?.removeEvent(Select);

    void Select()
    {
        if (page.OrNull()?.getData<rk.Mode>() is { MODE_TYPE: "RAID", RAID: { } raid } && raid != RaidDataManager.SELECTED_RAID)
            RaidDataManager.SELECTED_RAID = raid;
    }
}

/// <summary>A raid in a list. Tells its layout whether the raid is selected or, for the type "MATCH", whether the
/// player is waiting for a match.</summary>
public class RaidSlotController : Component, IToggleChecker
{
    public event EventManager.VoidDelegate? onToggleValueChanged;

    public bool getToggleValue(string type)
        => GetComponent<DataMapper>() is { } mapper && mapper.class_name.Equals("RAID", StringComparison.OrdinalIgnoreCase)
            && mapper.getData<rk.Raid>() is { } raid && (type == "MATCH"
                ? MainDataManager.getMatchDataManager()?.IsWaiting("RAID", raid.RAID_IDX) == true
                : RaidDataManager.SELECTED_RAID?.RAID_IDX == raid.RAID_IDX);

    public void checkToggleValue() => onToggleValueChanged.Raise();
}
