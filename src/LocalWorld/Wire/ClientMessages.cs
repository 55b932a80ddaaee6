using vq;

namespace Larkfield.LocalWorld;

/// <summary>Reads the messages that a client sends to a battle.</summary>
public static class ClientMessages
{
    /// <summary>Reads a message. Throws an EndOfStreamException if the message is incomplete, and an
    /// InvalidDataException if its code is unknown.</summary>
    public static IClientMessage Read(WireReader r) => r.Byte() switch
    {
        1 => new CUnitMsgAttack { ObjId = r.UInt(), SkillId = r.Byte(), Angle = r.Short(), Pressing = r.Bool() },
        2 => new CMsgSetTarget { ObjId = r.UInt(), TargetId = r.UInt() },
        3 => new CMsgStop(),
        4 => new CConnAuth { KeyA = r.ULong(), KeyB = r.ULong(), KeyC = r.ULong(), KeyD = r.ULong() },
        5 => new CMsgSetUnit { UnitId = r.UInt() },
        6 => new CCheatMsg { Msg = r.Text() },
        7 => new CLoadedLevel { UserSeq = r.Long() },
        8 => new CMsgSetAutoMode { Auto = r.Byte() },
        9 => new CMsgSetSingleMode { SingleTargetMode = r.Bool() },
        10 => new CMsgWalkTo
        {
            X = r.Int(), Y = r.Int(), Z = r.Int(), DAngle = r.Short(), WalkSpeed = r.Int(), FrameCount = r.Short(),
        },
        12 => new CMsgAnimState { ObjId = r.UInt(), State = r.Byte(), Duration = r.UInt() },
        13 => new CMsgHintSplit
        {
            Fixed = r.UInt(), ToPush = r.UInt(), FixedPos = Point(r), ToPushPos = Point(r), TargetPos = Point(r),
        },
        14 => new CMsgTauntAll { ObjId = r.UInt() },
        15 => new CMsgMobIdle { ObjId = r.UInt() },
        16 => new CMsgMoveZone { X = r.Int(), Y = r.Int(), Z = r.Int(), LEVEL_NAME = r.Text(), SPOT_NAME = r.Text() },
        17 => new CMsgRotateTo { DAngle = r.Short() },
        18 => new CMsgRotateToDone(),
        19 => new CMsgFlyDone { LEVEL_NAME = r.Text(), SPOT_NAME = r.Text() },
        20 => new CMsgFlyStart { PREFAB_NAME = r.Text() },
        21 => new CMsgCreateWall { Name = r.Text(), Pos = Point(r), SizeX = r.Int(), SizeY = r.Int(), RotY = r.Short() },
        22 => new CMsgRemoveWall { Name = r.Text() },
        23 => new CMsgRideSet(),
        24 => new CMsgUICustomSkill { Unit = r.Int(), Skill = r.Int() },
        25 => new CMsgLockOnTarget { LockOn = r.Bool() },
        27 => new CNewNpcMonster { Msg = r.Text(), Pos = Point(r), NpcIdx = r.Int(), NpcKey = r.Text() },
        28 => new CNpcMonsterMove { PosList = r.Array(Point), NpcIdx = r.Int(), NpcKey = r.Text() },
        29 => new CNpcMonsterClear { NpcKey = r.Text() },
        30 => new CMsgSetTrackTarget
        {
            ObjId = r.UInt(), TargetId = r.UInt(), MobIdx = r.Array(r => r.Int()), WALK_NOTIFY_ID = r.Byte(),
        },
        32 => new CMsgTrackTo
        {
            X = r.Int(), Y = r.Int(), Z = r.Int(), MIN_DIS = r.Int(), WALK_NOTIFY_ID = r.Byte(), NPC_IDX = r.Int(),
        },
        33 => new CMsgStopTrackTo(),
        35 => new CMsgTrackToSmooth
        {
            WAY_POINT = r.Array(Point), X = r.Int(), Y = r.Int(), Z = r.Int(), MIN_DIS = r.Int(),
            WALK_NOTIFY_ID = r.Byte(), NPC_IDX = r.Int(), TARGET_SEQ = r.Long(),
        },
        37 => new CMsgImmovableClient(),
        38 => new CMsgPeace { IsPeace = r.Bool() },
        39 => new CMsgCutScene { IsScene = r.Bool() },
        var code => throw new InvalidDataException($"{code} is no client message."),
    };

    static GPoint Point(WireReader r) => new(r.Int(), r.Int(), r.Int());
}
