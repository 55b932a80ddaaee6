namespace Larkfield;

/// <summary>A unit that exists only on the client: an NPC of the stage, or a hero or monster in a quest scene. It has
/// no server id.</summary>
public sealed class NPCUnitObject : ZUnitObject
{
    // NPC types that are structures: they have no name plate and no animation.
    static readonly string[] structures = ["PORTAL", "WARP_PORTAL", "WALL"];

    public readonly ZManagedUnitGameObject mgo;

    /// <summary>The quest status that the mark over the NPC's head shows now, such as "star".</summary>
    public string? currentQMarkString { get; private set; } = "";
    IMGOInstance? currentQMark2;

    /// <summary>Creates the unit. `scene` is null if the unit is shown on a UI screen instead of in a field.</summary>
    public NPCUnitObject(int npcIdx, IKBattleScript? scene, vq.VMsgUnitInfo info, ZManagedUnitGameObject mgo,
        PlayerInfo playerInfo, bool isNPC) : base(scene!, info, mgo, playerInfo, isNPC: true, isSimulateObject: false)
    {
        this.mgo = mgo;
    }

    static KBattleScript? Scene => KBattleScript.s_instance.OrNull();

    static ZManagedUnitGameObject MakeModel(bool highQuality, string? name, int index, int modelIdx, int[]? equips,
        Transform? parent, string? animType, IVLObjectMaanger? manager)
        => ZManagedUnitGameObject.CreateUnitDisplay22(highQuality, name ?? "", modelIdx, equips, parent, animType, manager,
            new() { npcIdx = index }, realize: true);

    static NPCUnitObject Make(IKBattleScript? scene, vq.VMsgUnitInfo info, ZManagedUnitGameObject model, PlayerInfo player)
    {
        model.SetAnimState(MotiveConst.ANIM_STATE_LOCOMOTION);
        return new(0, scene, info, model, player, false);
    }

    /// <summary>Creates the unit of an NPC. With `forScreen`, the unit is shown in the UI instead of the
    /// field.</summary>
    public static NPCUnitObject CreateNPCUnit(int npcIdx, int jobIdx, Transform? parent, string? animType = null,
        rk.Npc? npc = null, bool forScreen = false)
    {
        npc ??= MainDataProvider.getNpcProvider()?.getInfo(npcIdx) ?? NpcProvider.EMPTY;
        var isStructure = structures.Contains(npc.NPC_TYPE);
        var scene = forScreen ? null : Scene;
        var model = MakeModel(forScreen, npc.NPC_NAME, npcIdx, jobIdx, null, parent, animType, scene);
        if (isStructure)
            model.SetDisableAnimation(true);
        return Make(scene, new() { Name = isStructure ? "" : npc.NPC_NAME, HERO_IDX = jobIdx, CampIndex = (uint)npc.CAMP_ID },
            model, new());
    }

    public static NPCUnitObject CreateMonsterUnit(int mobIdx, int jobIdx, Transform? parent)
        => Make(Scene, new() { Name = "", MOB_IDX = mobIdx },
            MakeModel(false, "monster", mobIdx, jobIdx, null, parent, null, Scene), new());

    /// <summary>Creates the unit of a monster. Returns null if the battle tables contain no settings for `mobIdx`.
    /// `baseMobIdx` has no effect.</summary>
    public static NPCUnitObject? CreateMonsterUnitByBaseMob(int mobIdx, int baseMobIdx, Transform? parent)
        => BattleProvider.Current?.GetJobConfig(mobIdx) is { } job ? CreateMonsterUnit(mobIdx, job.ModelIndex(), parent) : null;

    /// <summary>Creates a hero for a quest scene, with the items that the player's own hero wears. A hero that the
    /// player doesn't have gets default equipment. Returns null for an unknown index.</summary>
    public static NPCUnitObject? CreateHeroUnit(int heroIdx, Transform? parent, bool noWeapon, bool highQuality)
        => MakeHero(Scene, heroIdx, SceneLook(heroIdx, noWeapon), parent, highQuality, default, new());

    /// <summary>Creates a hero at a spot of the field, with its equipped items but without skins. Returns null for an
    /// unknown index.</summary>
    public static NPCUnitObject? CreateNPCUnit2(IKBattleScript scene, int heroIdx, vq.SpotPos spot, PlayerInfo playerInfo)
    {
        var equips = OwnHero(heroIdx) is { } own && Items is { } items
            ? items.getItemArrayOnUnit(own, items.getItemListOnUnit(own, 0), 0)
            : Items?.getDefaultEquipIdxes(heroIdx);
        var place = new vq.PosInfo { Point = new(spot.X, spot.Y, spot.Z), DAngle = (short)spot.DAngle };
        return MakeHero(scene, heroIdx, equips, scene.broot, false, place, playerInfo);
    }

    static NPCUnitObject? MakeHero(IKBattleScript? scene, int heroIdx, int[]? equips, Transform? parent, bool highQuality,
        vq.PosInfo place, PlayerInfo player)
    {
        if (MainDataProvider.getHeroProvider()?.getInfo(heroIdx) is not { } hero)
            return null;
        var model = MakeModel(highQuality, hero.HERO_NAME_L, heroIdx, hero.HERO_IDX, equips, parent, null, scene);
        return Make(scene, new() { Name = hero.HERO_NAME_L, PosL = place }, model, player);
    }

    static ItemDataManager? Items => MainDataManager.getItemDataManager();

    static rk.UnitInfo? OwnHero(int heroIdx)
        => MainDataManager.getUnitDataManager()?.getRealUnitList().Find(hero => hero.HERO_IDX == heroIdx);

    // Returns the ids of the items that a hero wears in a quest scene. In the tutorial, they are always the same.
    static int[]? SceneLook(int heroIdx, bool noWeapon)
    {
        if (OwnHero(heroIdx) is not { } own || Items is not { } items)
            return Items?.getDefaultEquipIdxes(heroIdx);
        if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { STAGE_TYPE: "TUTO" or "TUTO_BOSS" })
            return [.. MainDataProvider.getPvpEquipProvider()!.GetList("TUTO", heroIdx, 0).Select(row => row.ITEM_IDX)
                .Where(item => item > 0)];
        var worn = items.getItemListOnUnit(own, 0);
        var drawn = items.getDrawEquipList(worn, items.getCollectionListOnUnit(own, "SKIN"), own);
        if (noWeapon)
            drawn = drawn.FindAll(item => item.ITEM is not ({ IS_WEAPON: true } or { ITEM_TYPE: "SKIN_WEAPON" }));
        return items.getItemArrayOnUnit(own, drawn, items.GetWeaponEff(heroIdx, worn));
    }

    /// <summary>Shows the icon for a quest status above the NPC's head, or none if `status` is empty.</summary>
    public void UpdateQMark(string? status)
    {
        if (status == currentQMarkString)
            return;
        currentQMarkString = status;
        currentQMark2?.setEnd();
        currentQMark2 = null;
        if (string.IsNullOrEmpty(status) || Scene is not { } scene)
            return;
        var marks = scene.fieldSetting?.def.QMark ?? [];
        if (!marks.TryGetValue(status, out var id))
            Log.Error($"NO PREFAB -{status}- {marks.Count}");
        else if (KBattleScript.GetTemplate(id) is { } mark)
            currentQMark2 = Insert3At(scene.broot, "Pivot/Top", new NormalBattlePrefabMgr(mark, false), asChild: true);
    }

    NPCCameraPreset? CameraPreset => mgo.gameObject.OrNull()?.GetComponentBelow<NPCCameraPreset>();

    public bool IsNeedFaceToTargetOnNPC() => CameraPreset is not { FACE_TO_TARGET: false };

    /// <summary>Returns the NPC model's own camera settings for a conversation with a hero of this size class, or null
    /// if the model has none.</summary>
    public ICameraOption? GetGameraParam(byte heightType) => CameraPreset.OrNull()?.For(heightType).OrNull()?.getCameraOption;
}
