namespace Larkfield;

/// <summary>Manages one NPC of the stage. The condition row that currently applies decides whether the NPC is visible,
/// where it stands and which model it has.</summary>
public sealed partial class NPCManager
{
    public const string GuildTreeClass = "GUILD_TREE_CARE";

    /// <summary>The NPC of the current stage who lets players care for the guild's tree.</summary>
    internal static rk.Npc? GuildTreeKeeper
        => MainDataManager.getAreaNpcDataManager()?.getNowNpcList().Find(static npc => npc.SKILL_CLASS == "GUILD_TREE_CARE2");

    readonly int npc_idx;
    readonly rk.Npc? npc;

    // The units created for this NPC, by the index of their model (JOB_IDX). Only one of them is shown at a time.
    readonly Dictionary<int, NPCUnitObject> unit_dic = [];
    bool is_hide = true;

    // The guild tree model that replaces the NPC's own model.
    SceneObject? unitPrefab;

    /// <summary>The NPC's unit with the model that it should have now, or null if the NPC isn't shown.</summary>
    public NPCUnitObject? unitObject { get; private set; }

    public NPCManager(rk.Npc npc) => (this.npc, npc_idx) = (npc, npc.NPC_IDX);
    public NPCManager(int npcIdx) => (npc, npc_idx) = (MainDataProvider.getNpcProvider()?.getInfo(npcIdx), npcIdx);

    public bool isHide() => is_hide;
    public rk.Npc? GetNpcInfo() => npc;

    /// <summary>Does nothing: the NPC's models are kept, because they may be shown again later.</summary>
    public void removeNPC(int jobIdx) { }

    /// <summary>Whether this NPC only removes the debuff after a revival, and the player has no such debuff.</summary>
    internal static bool IsUnneededHealer(rk.Npc npc)
        => npc.NPC_TYPE == "NPC_REBIRTH" && MainDataManager.getUnitDataManager() is not { IS_REBIRTH_DEBUFF: true };

    // Whether this NPC carries the player's hero to another field. He looks the same at both ends of the flight, so he would be
    // seen twice.
    static bool IsCarryingHero(rk.Npc npc) => npc.NPC_TYPE == "NPC_PEGASUS" && KBattleScript.s_instance.OrNull()?.isFlying == true;

    public void StartNpc(rk.Npc? row, rk.NpcCondition? condition) => MakeNpcUnit(row, condition);

    /// <summary>Creates the NPC's unit at the place given by `condition`, or hides the NPC if it shouldn't be visible
    /// now. Null arguments are looked up in the tables.</summary>
    public void MakeNpcUnit(rk.Npc? row, rk.NpcCondition? condition)
    {
        condition ??= MainDataProvider.getNpcConditionProvider()?.getNowCondition(npc_idx, false);
        row ??= MainDataProvider.getNpcProvider()?.getInfo(npc_idx);
        if (row == null || condition is not { NPC_IDX: not 0, DP_YN: "Y" })
        {
            Leave();
            unitObject = null;
            return;
        }
        unitObject = GetNpcUnit(condition.JOB_IDX, row, condition.ANIM_TYPE);
        if (!Place(unitObject, row, condition.SPOT_NAME))
        {
            ShowNpc(false);
            return;
        }
        ShowNpc(!IsUnneededHealer(row) && !IsCarryingHero(row));
        SetQuestMark();
        if (row.NPC_TYPE == "PORTAL")
            AimPortal(unitObject, row);
        else if (row.SKILL_CLASS == GuildTreeClass)
            PlaceGuildTree(unitObject, row);
    }

    public NPCUnitObject GetNpcUnit(int jobIdx, rk.Npc row, string? animType)
    {
        if (unit_dic.TryGetValue(jobIdx, out var unit) && unit.mgo.rt.Alive())
            return unit;
        unit?.setEnd();
        unit = unit_dic[jobIdx] = NPCUnitObject.CreateNPCUnit(npc_idx, jobIdx, KBattleScript.s_instance.OrNull()?.broot,
            animType, row);
        unit.mgo.rt!.Object.AddComponent<NPCCloser>().setNPCManager(this, jobIdx, npc_idx);
        return unit;
    }

    static bool Place(NPCUnitObject unit, rk.Npc row, string? spotName)
    {
        if (KBattleScript.GetSpotPos(spotName ?? "") is not { } spot)
        {
            Log.Error($"NPC [{row.NPC_NAME}] SPOT IS NULL!");
            return false;
        }
        unit.SetPosition(new(spot.X, spot.Y, spot.Z));
        unit.mgo.SetRotation3(Angles.ToRotation(new(0, spot.DAngle / -10f + 90, 0)));
        return true;
    }

    /// <summary>Hides the NPC. Only his model stays for a moment, and fades out.</summary>
    internal void Leave()
    {
        unitObject?.UpdateQMark("");
        if (!is_hide)
            unitObject?.mgo.rt.OrNull()?.Object.GetOrAddComponent<NPCFarewell>().Enabled = true;
        is_hide = true;
    }

    /// <summary>Shows or hides the NPC's current model. Its other models stay hidden.</summary>
    public void ShowNpc(bool show)
    {
        is_hide = !show;
        foreach (var unit in unit_dic.Values)
            if (unit.mgo.rt is { } model && model.Alive())
            {
                model.Object.GetComponent<NPCFarewell>().OrNull()?.Enabled = false;
                model.Object.SetActive(show && unit == unitObject);
            }
    }

    internal void EndUnits()
    {
        foreach (var unit in unit_dic.Values)
            unit.setEnd();
        unit_dic.Clear();
        unitObject = null;
    }

    // Sets the portal's destination from the NPC's row.
    static void AimPortal(NPCUnitObject unit, rk.Npc row)
    {
        if (MainDataProvider.getStageProvider()?.getInfo(row.STAGE_IDX) is not { STAGE_IDX: not 0 } stage)
        {
            Log.Error($"No Stage {row.STAGE_IDX}");
            return;
        }
        var portal = unit.mgo.rt!.Object.GetOrAddComponent<PortalNpcConfig>();
        portal.LEVEL_NAME = stage.FIELD_NAME ?? "";
        portal.SPOT_NAME = row.SPOT_NAME ?? "";
    }

    public void RefreshUnitPrefab()
    {
        unitPrefab.Destroy();
        MakeNpcUnit(null, null);
    }

    // Replaces the NPC's model with the tree of the player's guild, if there is one.
    void PlaceGuildTree(NPCUnitObject unit, rk.Npc row)
    {
        if (MainDataManager.getGuildDataManager() is not { } guild
            || guild.getGuildTreeInfo() is not { GUILD_SEQ: > 0, GUILD_TREE.PREFAB: { Length: > 0 } template } state
            || VLAssetManager.Instantiate(VLAssetManager.PREF_UNIT, template, true) is not { } tree)
            return;
        unitPrefab = tree;
        unit.mgo.ReplaceNpcUnit(tree);
        tree.Transform.LocalPosition = default;
        tree.GetOrAddComponent<ObjectIdController>().npcIdx = row.NPC_IDX;
        if (tree.GetComponent<CapsuleCollider>() is { height: var height }
            && unit.mgo.FindPivot("Pivot_Top") is { } top && top != unit.mgo.rt)
            top.LocalPosition = top.LocalPosition with { Y = height };

        var effect = $"fx_bg_guild_tree_0{(state.TREE_LEVEL + 1) / 2}";
        if (state.LEVEL_UP_STATUS == "Y")
        {
            AddEffect(tree, effect + "_A");
        }
        else if (guild.IS_GET_TREE_LEVEL_UP_MSG)
        {
            guild.IS_GET_TREE_LEVEL_UP_MSG = false;
            if (AddEffect(tree, effect + "_B") is not { } burst)
                return;
            var seconds = burst.GetComponentBelow<ParticleSystem>().OrNull()?.duration ?? 1;
            Log.Info("Effect End Time : " + seconds);
            burst.DestroyAfter(seconds);
        }
    }

    static SceneObject? AddEffect(SceneObject tree, string name)
        => VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.PREF_EFFECT, name, tree.Transform, true);
}

/// <summary>Stores an NPC's `NPC_IDX` on the object of its unit, so that it can be found from there.</summary>
public sealed class NPCCloser : Component
{
    NPCManager? mgr;
    int job_idx, npc_idx;

    public void setNPCManager(NPCManager manager, int jobIdx, int npcIdx) => (mgr, job_idx, npc_idx) = (manager, jobIdx, npcIdx);
    public int getNPCIdx() => npc_idx;

    protected override void OnDisabled() => mgr?.removeNPC(job_idx);
}

/// <summary>The destination of an NPC that serves as a portal.</summary>
public sealed class PortalNpcConfig : Component
{
    public string LEVEL_NAME = "", SPOT_NAME = "";
}
