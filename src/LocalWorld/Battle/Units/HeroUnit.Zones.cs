namespace Larkfield.LocalWorld.Battle;

// Portals, flights and teleports, and the NPCs of quest scenes.
public sealed partial class HeroUnit
{
    // How long a hero must stay in the field after a boss or another hero has hit him, and how long he may fly on a
    // pegasus, in milliseconds.
    const int HeldAfterHit = 5000, LongestFlight = 60_000;
    const int MostSceneNpcs = 16;

    // Duration of the teleport effect in milliseconds. It must not end before the client has received the reply to its
    // request.
    const int WarpTime = 700;

    // Distance within which a portal or flight can be used, in metres, and within which a hero seems to stand in a portal. The
    // first is larger, because a client may be ahead of the server.
    const float PortalReach = 8, PortalSize = 4;

    readonly Dictionary<string, MonsterUnit> sceneNpcs = [];
    rk.Npc? flight;
    Spot? warpSpot;
    long mayLeaveAt, flightEndsAt, warpsAt = long.MaxValue;

    /// <summary>Shows the teleport effect, and then moves the hero to `spot` in this field. With null, the hero isn't
    /// moved, because he is about to leave for another field.</summary>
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

    /// <summary>Refuses the hero's request to move to another field. The client then tells the player that the field is
    /// locked, or else that the hero is in a fight.</summary>
    public void RefuseZone() => TellOwner(Wire.Rare(new vq.VMsgMoveZoneCanceled()));

    void TakeOff(string? prefab)
    {
        if (flight != null)
            return;   // The player has clicked twice. A refusal would end the flight.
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

    // Ends the flight at the destination that the table of NPCs defines, whatever the client sends.
    void EndFlight()
    {
        if (flight == null)
            return;
        Depart(flight);
        flight = null;
    }

    bool MayLeave => IsAlive && !IsHeld && flight == null;

    /// <summary>Whether the hero can't leave the field, because another hero or a boss has hit him recently.</summary>
    internal bool IsHeld => IsAlive && Now < mayLeaveAt;

    // The client may ask again before the hero has left, for example if he dismounts in the portal. Only the first request moves
    // him then.
    void Depart(rk.Npc npc)
    {
        safeUntil = Now + Grace;
        Field.Facts.Add(FactOf(FactKind.WantsZone) with { ToStage = npc.STAGE_IDX, Name = npc.SPOT_NAME });
    }

    /// <summary>Whether the hero has walked away from the portal that leads to `spot`.</summary>
    internal bool HasLeftPortalTo(string spot)
    {
        bool Leads(rk.Npc npc) => npc.NPC_TYPE == "PORTAL" && npc.SPOT_NAME == spot;
        return NpcNear(Leads, float.PositiveInfinity) != null && NpcNear(Leads, PortalSize) == null;
    }

    NpcStand? NpcNear(Func<rk.Npc, bool> fits, float reach)
        => Field.Stage.Npcs.FirstOrDefault(stand => Flat.Distance(stand.Spot.Position, Position) <= reach && fits(stand.Npc));

    void AddSceneNpc(vq.CNewNpcMonster npc)
    {
        var key = npc.NpcKey ?? "";
        DismissSceneNpc(key);
        // The client must not place herbs, because the player could gather them for a reward.
        if (sceneNpcs.Count < MostSceneNpcs && Field.Content.Monsters.GetValueOrDefault(npc.NpcIdx) is { IsHerb: false } kind)
            sceneNpcs[key] = Field.Spawns.Place(kind, new(npc.Pos.toVector3, Heading), Camp, onlyFor: this);
    }

    void MoveSceneNpc(vq.CNpcMonsterMove move)
    {
        var arrival = FactOf(FactKind.SceneNpcArrived) with { Name = move.NpcKey };
        if (sceneNpcs.TryGetValue(move.NpcKey ?? "", out var npc))
            npc.March((move.PosList ?? []).Take(MostHints).Select(point => point.toVector3), () => Field.Facts.Add(arrival));
        else
            // The NPC doesn't exist. Report its arrival anyway, or the scene would wait forever.
            Field.Facts.Add(arrival);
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
