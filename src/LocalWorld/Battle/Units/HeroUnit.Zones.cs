namespace Larkfield.LocalWorld.Battle;

// Portals, flights and warps, and the NPCs of quest scenes.
public sealed partial class HeroUnit
{
    // Milliseconds: how long a blow of a hero or boss bars the way out, and how long a flight may last.
    const int HeldAfterHit = 5000, LongestFlight = 60_000;
    const int MostSceneNpcs = 16;

    // Milliseconds of the warp's effect. The client must have the call's reply before it hears that this is over.
    const int WarpTime = 700;

    // Metres from which a portal or a flight can be used.
    const float PortalReach = 8;

    readonly Dictionary<string, MonsterUnit> sceneNpcs = [];
    rk.Npc? flight;
    Spot? warpSpot;
    long mayLeaveAt, flightEndsAt, warpsAt = long.MaxValue;

    /// <summary>Shows the hero's warp and moves it to `spot` in this field. With null it doesn't move: it is about to
    /// leave for another field.</summary>
    public void Warp(Spot? spot)
    {
        GiveUpOrders();
        Root(WarpTime);
        safeUntil = Now + WarpTime + Grace;
        Field.Effects.Show("Warp", this);
        warpSpot = spot;
        warpsAt = Now + WarpTime;
    }

    void EndWarp()
    {
        warpsAt = long.MaxValue;
        if (warpSpot is { } spot)
        {
            Place(Field.Ground.Nearest(spot.Position), spot.Heading);
            TellOwner(Wire.Rare(new vq.VMsgCameraFix()));
        }
        TellOwner(Wire.Rare(new vq.VMsgTeleportEffDone()));
    }

    void AskForZone(vq.CMsgMoveZone zone)
    {
        var portal = MayLeave ? NpcNear(npc => npc.NPC_TYPE == "PORTAL" && npc.SPOT_NAME == zone.SPOT_NAME
            && Field.Content.Stages.GetValueOrDefault(npc.STAGE_IDX)?.Row.FIELD_NAME == zone.LEVEL_NAME, PortalReach) : null;
        if (portal == null)
            RefuseZone();
        else
            Depart(portal.Npc);
    }

    /// <summary>Refuses to let the hero leave. Its client says that it is in a fight, and can ask again.</summary>
    public void RefuseZone() => TellOwner(Wire.Rare(new vq.VMsgMoveZoneCanceled()));

    void TakeOff(string? prefab)
    {
        var stand = MayLeave ? NpcNear(npc => npc.NPC_TYPE == "NPC_PEGASUS" && npc.PREFAB_NAME == prefab, PortalReach) : null;
        if (stand == null)
        {
            RefuseZone();
            return;
        }
        GiveUpOrders();
        SetRiding(0);
        flight = stand.Npc;
        flightEndsAt = Now + LongestFlight;
        Tell(Wire.Rare(new vq.VMsgFly { ObjId = Id, PegasusId = stand.JobIdx, PrefabName = prefab }));
    }

    void StepTravel()
    {
        if (Now >= warpsAt)
            EndWarp();
        if (Now >= flightEndsAt)
            EndFlight();
    }

    // A flight goes where its NPC's row says, whatever the client names.
    void EndFlight()
    {
        if (flight == null)
            return;
        Depart(flight);
        flight = null;
    }

    bool MayLeave => IsAlive && !IsHeld && flight == null;

    /// <summary>Whether another hero or a boss has hit this hero a moment ago. It can't leave the field then.</summary>
    internal bool IsHeld => IsAlive && Now < mayLeaveAt;

    void Depart(rk.Npc npc)
    {
        safeUntil = mayLeaveAt = Now + Grace;
        Field.Facts.Add(FactOf(FactKind.WantsZone) with { ToStage = npc.STAGE_IDX, Name = npc.SPOT_NAME });
    }

    NpcStand? NpcNear(Func<rk.Npc, bool> fits, float reach)
        => Field.Stage.Npcs.FirstOrDefault(stand => Flat.Distance(stand.Spot.Position, Position) <= reach && fits(stand.Npc));

    void AddSceneNpc(vq.CNewNpcMonster npc)
    {
        var key = npc.NpcKey ?? "";
        DismissSceneNpc(key);
        // No herbs: they could be gathered for their reward.
        if (sceneNpcs.Count < MostSceneNpcs && Field.Content.Monsters.GetValueOrDefault(npc.NpcIdx) is { IsHerb: false } kind)
            sceneNpcs[key] = Field.Spawns.Place(kind, new(npc.Pos.toVector3, Heading), Camp, onlyFor: this);
    }

    void MoveSceneNpc(vq.CNpcMonsterMove move)
    {
        var arrival = FactOf(FactKind.SceneNpcArrived) with { Name = move.NpcKey };
        if (sceneNpcs.TryGetValue(move.NpcKey ?? "", out var npc))
            npc.March((move.PosList ?? []).Take(MostHints).Select(point => point.toVector3), () => Field.Facts.Add(arrival));
        else
            Field.Facts.Add(arrival);   // there is no such NPC, but the scene waits for its arrival
    }

    void DismissSceneNpc(string key)
    {
        if (sceneNpcs.Remove(key, out var npc))
            Field.Remove(npc);
    }

    internal void DismissSceneNpcs()
    {
        foreach (var key in sceneNpcs.Keys)
            DismissSceneNpc(key);
    }
}
