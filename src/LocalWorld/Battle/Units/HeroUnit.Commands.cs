using vq;

namespace Larkfield.LocalWorld.Battle;

// Handles the commands that a client, or a companion's AI, sends for its hero. Every command is checked, because a
// client can send anything.
public sealed partial class HeroUnit
{
    // Milliseconds after an attack during which a hero can't be protected from enemies. Only the client knows of safe
    // zones and cut scenes, so a cheating one could claim to be in one between two attacks.
    const int PeaceBarredAfterAttack = 5000;

    bool isInSafeZone, isInCutScene, wantsPeace, hasClaimedPeace;
    long peaceBarredUntil;

    /// <summary>Whether the player is watching a cut scene, or has only just arrived. Companions and escorted allies
    /// then wait for him.</summary>
    internal bool IsWatching => IsLoading || isInCutScene || Now < safeUntil;

    /// <summary>Whether a cut scene or tutorial covers the player's view of the field. The hero then takes no part in
    /// fights.</summary>
    internal bool IsInScene => isInCutScene && Field.Rules.LeavesAlone(this);

    bool IsLeftAlone => wantsPeace && (Now >= peaceBarredUntil || Field.IsResting) && Field.Rules.LeavesAlone(this);

    public void Obey(IClientMessage command)
    {
        if (!IsInField || IsWaiting || IsDeserted)
            return;
        switch (command)
        {
            case CLoadedLevel when IsLoading: FinishLoading(); break;
            case CMsgWalkTo step: TakeStep(step); break;
            case CMsgStop: ReleaseStick(); break;
            case CMsgRotateTo turn: TurnInPlace(turn.DAngle); break;
            case CUnitMsgAttack press when IsOwn(press.ObjId): Press(press); break;
            case CMsgImmovableClient: TellOwner(Wire.HoldReleased()); break;
            case CMsgSetTarget choice when IsOwn(choice.ObjId): Choose(choice.TargetId); break;
            case CMsgSetAutoMode mode: autoMode = mode.Auto; break;
            case CMsgSetTrackTarget chase when IsOwn(chase.ObjId):
                Track(chase.TargetId, chase.WALK_NOTIFY_ID, isHunt: chase.MobIdx is { Length: > 0 }); break;
            case CMsgTrackTo trip:
                Travel(new(trip.X, trip.Y, trip.Z), [], trip.MIN_DIS, trip.NPC_IDX, trip.WALK_NOTIFY_ID); break;
            case CMsgTrackToSmooth trip:
                Travel(new(trip.X, trip.Y, trip.Z), trip.WAY_POINT ?? [], trip.MIN_DIS, trip.NPC_IDX, trip.WALK_NOTIFY_ID);
                break;
            case CMsgStopTrackTo: GiveUpOrders(); break;
            case CMsgAnimState emote when IsOwn(emote.ObjId): Emote(emote.State); break;
            case CMsgRideSet when CanAct && !IsRooted && Field.Rules.AllowsPeace: SetRiding(Riding == 0 ? Sheet.Ride : 0); break;
            case CMsgMoveZone zone: AskForZone(zone); break;
            case CMsgFlyStart flight: TakeOff(flight.PREFAB_NAME); break;
            case CMsgFlyDone: EndFlight(); break;
            case CMsgCreateWall wall: AddWall(wall); break;
            case CMsgRemoveWall wall: walls.Remove(wall.Name ?? ""); break;
            case CMsgPeace zone: SetPeace(ref isInSafeZone, zone.IsPeace); break;
            case CMsgCutScene scene: SetInScene(scene.IsScene); break;
            case CMsgTauntAll taunt when IsOwn(taunt.ObjId) && !Field.Stage.HasChannels && Field.Rules.AllowsPeace:
                TauntAll(); break;
            case CNewNpcMonster npc: AddSceneNpc(npc); break;
            case CNpcMonsterMove npc: MoveSceneNpc(npc); break;
            case CNpcMonsterClear npc: DismissSceneNpc(npc.NpcKey ?? ""); break;
        }
    }

    bool IsOwn(uint id) => id == 0 || id == Id;

    void FinishLoading()
    {
        IsLoading = false;
        if (!IsBack || Field.Rules is { AllowsPeace: true, DetainsLeavers: false })
            safeUntil = Now + Grace;
        TellPenalty();
        if (Hp == 0)
            AwaitRevival(killer: null);
        if (Gates.HasOwnDoor(Field.Stage.Row))
            Field.Facts.Add(FactOf(FactKind.Loaded));
        Field.Rules.Welcome(this);
    }

    // Stores that a safe zone or cut scene has begun or ended. `reason` is `isInSafeZone` or `isInCutScene`. While
    // either is true, enemies ignore the hero until he attacks.
    void SetPeace(ref bool reason, bool isOn)
    {
        reason = isOn;
        wantsPeace = isOn || wantsPeace && (isInSafeZone || isInCutScene);
        hasClaimedPeace |= isOn;
    }

    // Begins or ends a cut scene. The hero stands still during the scene, and then continues his walk or hunt.
    void SetInScene(bool isOn)
    {
        SetPeace(ref isInCutScene, isOn);
        if (!isOn)
        {
            Field.HoldFights();   // at once, because the player's next command may be an attack
            Slots.FindAll(slot => slot.ReadyAt > FightTime).ForEach(TellReady);
            ApplyPenalty();   // its time has gone on during the scene
            TellBuffTimes();
        }
        if (!isOn || !IsInScene || !IsAlive)
            return;
        pressed = held = null;
        trip?.SetOffAt = null;
        trip?.IsInterrupted = true;
        Interrupt();
        Halt();
    }

    void BreakPeace()
    {
        if (hasClaimedPeace)
            peaceBarredUntil = Now + PeaceBarredAfterAttack;
        wantsPeace = hasClaimedPeace = false;
        safeUntil = 0;
    }

    void Emote(byte state)
    {
        if (!CanAct || !Field.Content.Emotes.Contains(state))
            return;
        SetRiding(0);
        Pose(new(state), until: long.MaxValue);
    }

    internal void Cheer()
    {
        if (CanAct)
            Pose(Field.Content.State("Emotion_4"), until: long.MaxValue);
    }

    void TauntAll()
    {
        foreach (var unit in Field.Units)
            if (unit is MonsterUnit { IsAlive: true, IsSafe: false } monster && monster.Camp != Camp)
                monster.Taunt(this);
    }

    // Returns the living unit with this id if the player can see it, otherwise null.
    Unit? FindInView(uint id)
    {
        for (var i = 0; i < Field.Units.Count; i++)
            if (Field.Units[i] is { IsAlive: true } unit && unit.Id == id)
                return IsInView(unit) ? unit : null;
        return null;
    }

    bool IsInView(Unit unit) => Viewer?.Seen.Contains(unit) ?? true;
}
