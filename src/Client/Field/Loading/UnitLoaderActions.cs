using System.Numerics;

namespace Larkfield;

/// <summary>Creates a unit in a quest's cut scene, or shows it again if the scene already has a unit with this `ID`.
/// Other players can't see it.</summary>
[UnusedHere]
public abstract class UnitLoaderAction : StateAction
{
    /// <summary>Where the unit is placed, in metres, and its rotation in degrees.</summary>
    public Vector3 Position, Rotation;
    public string ID = "";

    protected static Transform? FieldRoot => KBattleScript.s_instance.OrNull()?.broot;

    protected static int IndexOf(string key) => MainDataProvider.getGuidProvider()?.getInfoByKey2(key) ?? 0;

    /// <summary>Returns the unit to show: a new one, or one that is already in the field. `IsDelete` tells whether to
    /// remove it when the quest scene ends.</summary>
    protected abstract (NPCUnitObject? Unit, bool IsDelete) Obtain();

    public override void Update()
    {
        Finish();   // Do this first, so that an exception below doesn't make the action run again in every frame.
        if (!MainDataProvider.instance.Alive() || MainDataManager.getQuestDataManager() is not { } quests)
            return;
        if (quests.getHeroUnit(ID) is { } registered)
        {
            ShowAgain(registered.mgo);
        }
        else if (Obtain() is ({ } unit, var isDelete))
        {
            VLUtil.ChangeLayers(unit.mgo.rt!.Object, "NPC");
            quests.setHeroUnit(unit, ID, isDelete);
        }
    }

    /// <summary>The error to log if the unit with this `ID` was created earlier but has been destroyed since. Null to
    /// log nothing.</summary>
    protected virtual string? ReuseError => null;

    void ShowAgain(ZManagedUnitGameObject model)
    {
        if (!model.rt.Alive())
        {
            if (ReuseError is { } error)
                Log.Error(error);
            return;
        }
        model.rt.Object.SetActive(true);
        model.SetAnimState(MotiveConst.ANIM_STATE_LOCOMOTION);
    }

    protected NPCUnitObject Placed(NPCUnitObject unit)
    {
        unit.SetPosition(new((int)(Position.X * 1000), (int)(Position.Z * 1000), (int)(Position.Y * 1000)));
        unit.mgo.SetRotation3(Angles.ToRotation(Rotation));
        return unit;
    }
}

[UnusedHere]
public sealed class HeroLoaderAction : UnitLoaderAction
{
    /// <summary>The hero's internal name, for which the table `GUID` contains the numeric id.</summary>
    public string HERO_ID = "";
    public bool NO_WEAPON;

    protected override (NPCUnitObject?, bool) Obtain()
    {
        if (IndexOf(HERO_ID) is not (not 0 and var hero))
            return default;
        if (NPCUnitObject.CreateHeroUnit(hero, FieldRoot, NO_WEAPON, false) is { } unit)
            return (Placed(unit), true);
        Log.Error("NPC ERROR :" + HERO_ID);
        return default;
    }
}

[UnusedHere]
public sealed class MonsterLoaderAction : UnitLoaderAction
{
    /// <summary>The monster's internal name, for which the table `GUID` contains the numeric id.</summary>
    public string MONSTER_ID = "";

    protected override string ReuseError => "LoadNPC Error";

    protected override (NPCUnitObject?, bool) Obtain()
        => MainDataProvider.getMonsterProvider()?.getInfo(IndexOf(MONSTER_ID)) is { } row
            ? (Placed(NPCUnitObject.CreateMonsterUnit(row.MOB_IDX, row.BASE_MOB_IDX, FieldRoot)), true)
            : default;
}

[UnusedHere]
public sealed class NPCLoaderAction : UnitLoaderAction
{
    /// <summary>The internal names of the NPC and of its model, for which the table `GUID` contains the numeric
    /// ids.</summary>
    public string NPC_ID = "", JOB_ID = "";

    /// <summary>Whether to use the NPC that already stands in the field, if there is one, instead of creating
    /// another.</summary>
    public bool use_field_npc;

    protected override string ReuseError => "LoadNPC Error : " + NPC_ID;

    protected override (NPCUnitObject?, bool) Obtain()
    {
        var npc = IndexOf(NPC_ID);
        var deployed = use_field_npc ? NPCFactory.getNpcUnitObject(npc) : null;
        return (deployed ?? Placed(NPCUnitObject.CreateNPCUnit(npc, IndexOf(JOB_ID), FieldRoot)), !use_field_npc);
    }
}
