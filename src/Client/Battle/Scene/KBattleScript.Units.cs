using System.Numerics;
using vq;

namespace Larkfield;

// Handlers that build and remove units and placed objects, and keep their records up to date.
// A message that names an unknown object, or one of the wrong kind, is dropped.
public partial class KBattleScript
{
    /// <summary>The position at which the player's hero died.</summary>
    [State] public Vector3 deadPos;

    internal static string? CurrentStageType => CurrentStage?.STAGE_TYPE;

    IDisplayObject? FindObject(uint id) => data?.GetDisplayObject(id);
    ZUnitObject? FindUnit(uint id) => FindObject(id) as ZUnitObject;

    /// <summary>Returns the object template that the server's messages refer to by this asset id, or null.</summary>
    internal static SceneObject? GetTemplate(ushort id) => worldParam.GetPrefab<SceneObject>(id, false, false);

    /// <summary>Returns the field's effect preset with this asset id, or null.</summary>
    internal static CSkillPreset? GetSkillPreset(ushort id) => worldParam.GetPrefab<CSkillPreset>(id, false, false);

    // Registers an object under its id. If an older object has the same id, it isn't removed from the scene.
    void AddObject(uint id, IDisplayObject o)
    {
        data.fieldContext.AsDerive(o);
        data.vobjects[id] = o;
    }

    // --- Creating and removing units

    void CMD_UnitInfo(VMsgUnitInfo m)
    {
        if (data.vobjects.ContainsKey(m.ObjId))
            return;
        worldParam.SetUnitEffectCache(m.EffectCacheId, CheckPreLoad(m.PlayerId));
        var player = FindOrAddPlayer(m);
        var isOwn = m.PlayerId == playerId;
        var isAlwaysShown = isOwn || m.SHOW_ALWAYS;
        var isTown = getUnitAnimType == ZUnitObject.C_TOWN;
        if (ZUnitObject.CreateUnitEx2(isOwn, this, m, player, isAlwaysShown, isTown, isOwn) is not { } unit)
            return;

        data.fieldContext.AsDerive(unit);
        if (isAlwaysShown)
        {
            unit.SetBaseShowPriority(int.MaxValue);
            saved.Destroy();
        }
        player.SetSelected(unit);
        if (m.PlayerId == 0 && unit.MOB_INFO.IS_BOSS)
            data.campBoss[m.CampIndex] = unit;
        ResolveFirstTarget(unit);
        if (isOwn)
            TakeControlOf(unit);
        AddPet(unit);

        player.Add(unit);
        data.vobjects[m.ObjId] = unit;
        CalcShowPrioirty(unit);
        bookRealize = true;
        if (isOwn)
        {
            foreach (var list in uiCache.unitList)
                list.SetPlayerInfo(data.myPlayerInfo);
            bookRecalShowPriority = true;
        }
        AnnounceUnit(unit);
    }

    // Finds or creates the unit's player. A player keeps the camp of its first unit for the whole battle.
    PlayerInfo FindOrAddPlayer(VMsgUnitInfo m)
    {
        if (data.playerId2Units.TryGetValue(m.PlayerId, out var player))
            return player;
        data.playerId2Units[m.PlayerId] = player = new() { playerId = m.PlayerId };
        if (!data.camp2Players.TryGetValue(m.CampIndex, out var camp))
            data.camp2Players[m.CampIndex] = camp = [];
        camp.Add(player);
        if (m.PlayerId == playerId)
            data.myPlayerInfo = player;
        else if (m.PlayerId == 0)
            data.mobPlayerInfo = player;
        return player;
    }

    void ResolveFirstTarget(ZUnitObject unit)
    {
        if (FindUnit(unit.x.Target) is not { } target)
            return;
        unit.SetTarget(target);
        if (target.target == null && target.x.Target != 0)
            target.SetTarget(FindUnit(target.x.Target));
    }

    void TakeControlOf(ZUnitObject hero)
    {
        data.selectedUnitObject = hero;
        SetAutoAttack(autoMode, stopTracking: false);
        // Tell the server again whether a cut scene covers the field, because the server stores this for each hero
        // separately.
        isToldScene = false;
        worldParam.FreePrefabs();
        lastUnitActiveTime = Clock.GameTime;
        SetCurrentParty(hero.x.PARTY_ID);
        data.currentCampId = hero.x.CampIndex;
    }

    void SetCurrentParty(int party)
    {
        data.currentPartyId = party;
        data.currentPartyId_NoZero = party != 0 ? party : int.MaxValue;
    }

    // Updates the HUD and the party list when another unit enters the field.
    void AnnounceUnit(ZUnitObject unit)
    {
        if (unit.playerId != 0 || CurrentStageType is "ESCORT" or "ESCORT2")
            onCampUpdate();
        else if (CurrentStageType == "PVP2")
            MainDataManager.getPvpDataManager()?.PVP2TowerSetting(unit);
        // Don't test PARTY_ID here: party members from matchmaking have none.
        if (MainDataManager.getPartyDataManager() is { } party && party.IsPartyMember(unit.x.USER_SEQ, includeMode: true))
            party.Fire("onPartyMemberOnField");
    }

    void CMD_ObjectInfo(VMsgObjectInfo m)
    {
        if (GetTemplate(m.Prefab) is not { } template)
            return;
        var mgo = new ZManagedGameObject("Trap", RootOf(m.ObjId), new NormalBattlePrefabMgr(template, false), this,
            realized: false, simul: isSimulObject(m.ObjId));
        // The angle is in tenths of a degree.
        mgo.SetRotation3(Angles.ToRotation(new(0, m.PosL.DAngle / 10f, 0)));
        AddObject(m.ObjId, new ZNormalObject(this, mgo, m.PosL, m.PosL.Point.ToWorldPosition()));
        mgo.SetHide(false);
    }

    void CMD_ObjectDestroyed(VMsgObjectDestroyed m)
    {
        if (getCurrentUnitObject() is { } hero && hero.target?.getId == m.ObjectId)
            ApplyTarget(hero, null);
        history2.Remove(m.ObjectId);
        if (FindObject(m.ObjectId) is not { } o)
            return;
        if (o is ZUnitObject unit)
            realizedObjects.Remove(unit);
        o.setEnd();
        data.vobjects.Remove(m.ObjectId);
    }

    /// <summary>Binds the HUD to the unit that the player controls.</summary>
    public void OnSelectedUnit(ZUnitObject? cUnit)
    {
        if (data is not { setupUI: true })
            return;
        ZValueOfCurrentUnit.SetChangedSelectedUnit();
        UpdateCurrentTarget();
        foreach (var widget in uiCache.currentHero)
            widget.SetHero(cUnit);
        foreach (var widget in uiCache.subSKillRoot)
            widget.SetHero(cUnit);
        foreach (var widget in uiCache.currentTarget)
            widget.SetHero(cUnit?.target);
        foreach (var bar in uiCache.skills)
            bar.SetActiveUnit(cUnit?.getId ?? 0);
        foreach (var list in uiCache.unitList)
            list.SelectUnit(cUnit);
    }

    void CMD_SelectUnit(VMsgSelectUnit m) { }

    // --- Gear, ride and pet

    void CMD_PartChanged(VMsgPartChanged m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        unit.mgoUnit.SetEquip(ZUnitObject.ShownEquipment(unit.x, m.ITEM_IDX));
        foreach (var list in uiCache.unitList)
            list.UpdateDataMapper();
    }

    void CMD_Ride(VMsgRide m)
    {
        if (FindUnit(m.ObjId) is not { } unit || unit.x.RIDING == m.RideId)
            return;
        if (unit.x.RIDING != 0)
            unit.mgoUnit.SetRideAsync(0, null);
        unit.x.RIDING = ZUnitObject.ShownRide(unit.x, m.RideId);
        unit.mgoUnit.SetRideAsync(unit.x.RIDING, null);
        if (getCurrentUnitObject() is { } hero)
            // Select the same target again, because this also switches between the cameras for riding and walking.
            hero.SetTarget(hero.target);
    }

    void CMD_UpdatePet(VMsgPetUpdate m)
    {
        if (FindUnit(m.ObjId) is not { } unit || unit.x.PET_IDX == m.PetIdx)
            return;
        unit.pet?.setEnd();
        unit.pet = null;
        unit.x.PET_IDX = m.PetIdx;
        AddPet(unit);
    }

    void AddPet(ZUnitObject owner)
    {
        var model = owner.x.PET_IDX;
        if (model == 0 || UnitMaker.GetPetConfig(model) is not { } config)
            return;
        var pet = PetObject.CreatePet(owner, config, model, broot);
        owner.AsDerive(pet);
        pet.JoinOwner();
        owner.pet = pet;
    }

    // --- Guild, title and party

    void CMD_GuildChanged(VMsgGuildChanged m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        if (unit.playerId == playerId)
            guildSeq = m.GuildSeq;
        unit.x.GuildSeq = m.GuildSeq;
        unit.x.GuildEmblem = m.GuildEmblem;
        var isOnlyNewEmblem = m.GuildEmblem > 0 && string.IsNullOrEmpty(m.GuildName);
        if (!isOnlyNewEmblem)
            unit.x.GuildName = ZUnitObject.BracketGuildName(m.GuildName);
        UpdateUserMarkers();
        unit.NotifyGuildChanged();
    }

    void CMD_TitleChanged(VMsgTitleChanged m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        unit.x.TITLE_IDX = m.TITLE_IDX;
        unit.UpdateTitleText();
        unit.NotifyTitleChanged();
    }

    void CMD_PartyIdChanged(VMsgPartyIdChanged m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        unit.x.PARTY_ID = m.PartyId;
        bookRecalShowPriority = bookRealize = true;
        if (unit.playerId != playerId)
        {
            unit.SetMiniMapMarker();
            return;
        }
        partyId = m.PartyId;
        SetCurrentParty(m.PartyId);
        UpdateUserMarkers();
    }

    /// <summary>Updates the minimap markers of all players.</summary>
    public void UpdateUserMarkers()
    {
        foreach (var o in data.vobjects.Values)
            if (o is ZUnitObject { x.USER_SEQ: not 0 } unit)
                unit.SetMiniMapMarker();
    }

    // --- The death and revival of the player's hero

    void CMD_Dead(VMsgDead m)
    {
        if (getCurrentUnitObject() is { } hero)
            deadPos = hero.displayPosition;
        MainDataManager.getUnitDataManager()?.ShowRebirth(m.KillerName, 0);
    }

    void CMD_Rebirth(VMsgRebirth m)
    {
        s_immovableCount = 0;
        (currentTracking as TrackToMob)?.ForgetWalk();
        PopupManager.CloseRebirthPopups();
        if (camCon == null)
            return;
        camCon.SetDefaultAngleY();
        camCon.instantSet = true;
    }

    void CMD_RebirthDebuff(VMsgRebirthDebuff m)
    {
        if (m.Until < 0 || MainDataManager.getUnitDataManager() is not { } heroes)
            return;
        heroes.REBIRTH_DEBUFF_UNTIL = m.Until;
        heroes.IS_REBIRTH_DEBUFF = m.DebuffOn;
        NPCFactory.SetRebirthNpc(m.DebuffOn);
    }

    // --- Animation. Messages refer to animator states and parameters by number; the static data maps these to names.

    void CMD_AnimState(VMsgAnimState m)
    {
        if (FindObject(m.ObjId) is not { } o)
            return;
        if (!Tables!.animStates.TryGetValue(m.State, out var state))
        {
            Log.Error($"Unknown animator state {m.State}");
            return;
        }
        o.SetAnimState(state);
        if (o == getCurrentUnitObject())
            // The server also makes him sit, for example to rest. He must get up when the player steers him.
            idleSitting = state == MotiveConst.ANIM_STATE_SIT_START || state == MotiveConst.ANIM_STATE_SIT_LOOP;
    }

    void CMD_AnimFloat(VMsgAnimFloat m)
    {
        if (FindObject(m.ObjId) is not { } o)
            return;
        if (Tables!.floats.TryGetValue(m.Id, out var parameter))
            o.SetAnimFloat(parameter.key, m.Value, parameter.damp);
        else
            Log.Error($"Unknown animator float {m.Id}");
    }

    void CMD_AnimBooleanTrue(VMsgAnimBooleanTrue m) => SetAnimBool(m.ObjId, m.Id, true);
    void CMD_AnimBooleanFalse(VMsgAnimBooleanFalse m) => SetAnimBool(m.ObjId, m.Id, false);

    void SetAnimBool(uint objId, byte id, bool value)
    {
        if (Tables!.bools.TryGetValue(id, out var key))
            FindObject(objId)?.SetAnimBool(key, value);
    }

    void CMD_AnimTrigger(VMsgAnimTrigger m)
    {
        if (Tables!.triggers.TryGetValue(m.Id, out var key))
            FindObject(m.ObjId)?.SetAnimTrigger(key);
    }
}
