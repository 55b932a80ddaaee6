using vq;

namespace Larkfield.LocalWorld.Battle;

// What a client, or a companion's brain, may ask of its hero. Nothing in a command is believed.
public sealed partial class HeroUnit
{
    // Milliseconds. Only the client knows of safe zones and cut scenes, and could claim one between two blows.
    const int PeaceBarredAfterAttack = 5000;

    bool isInSafeZone, isInCutScene, wantsPeace, hasClaimedPeace;
    long peaceBarredUntil;

    /// <summary>Its player is shown a scene, or has only just come.</summary>
    internal bool IsWatching => IsLoading || isInCutScene || Now < safeUntil;

    /// <summary>A scene or lesson covers the field for its player: it takes no part in fights.</summary>
    internal bool IsInScene => isInCutScene && Field.Rules.LeavesAlone(this);

    bool IsLeftAlone => wantsPeace && (Now >= peaceBarredUntil || Field.IsResting) && Field.Rules.LeavesAlone(this);

    public void Obey(IClientMessage command)
    {
        if (!IsInField || IsWaiting)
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
        if (!IsBack || Field.Rules.AllowsPeace)
            safeUntil = Now + Grace;
        TellPenalty();
        if (Hp == 0)
            AwaitRevival(killer: null);
        Field.Rules.Welcome(this);
    }

    // Monsters leave the hero alone until it attacks.
    void SetPeace(ref bool reason, bool isOn)
    {
        reason = isOn;
        wantsPeace = isOn || wantsPeace && (isInSafeZone || isInCutScene);
        hasClaimedPeace |= isOn;
    }

    // The hero stands still: a walk or hunt that it was on goes on after the scene.
    void SetInScene(bool isOn)
    {
        SetPeace(ref isInCutScene, isOn);
        if (!isOn)
            Slots.FindAll(slot => slot.ReadyAt > Now).ForEach(TellReady);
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
        if (CanAct && Field.Content.Emotes.Contains(state))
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

    // A unit that this hero's player may name: a living one that it sees.
    Unit? FindInView(uint id)
    {
        for (var i = 0; i < Field.Units.Count; i++)
            if (Field.Units[i] is { IsAlive: true } unit && unit.Id == id)
                return IsInView(unit) ? unit : null;
        return null;
    }

    bool IsInView(Unit unit) => Viewer?.Seen.Contains(unit) ?? true;
}
