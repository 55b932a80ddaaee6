using System.Numerics;

namespace Larkfield;

// Stand-ins for what the battle scene calls. Whoever lands the real member deletes its stand-in.

public partial class DelayedBullet : Component { public float delay; }

// --- models
public partial class NPCUnitObject
{
    public static NPCUnitObject? CreateNPCUnit2(KBattleScript scene, int npc_idx, vq.SpotPos spot, PlayerInfo player) => null;
}
public static partial class NPCFactory
{
    public static void DeployNPC() { }
    public static void RefreshGuildTree() { }
}
public partial class RewardPopParam : Component
{
    [State] public Transform? pos;
    [State] public ZUnitObject? unit;
    public int value;
}

// --- server: when fields run, BeginBattle calls OpenField().Connect(MainDataManager.BattleServerId) in place of this
public partial class KBattleScript
{
    static void Rehearse(KBattleNetConnect net)
    {
        if (CurrentStage?.FIELD_NAME is not { } field || MainDataManager.unitMgr?.MAIN_UNIT is not { } hero
            || Tables?.GetSpot(field, "Start") is not { } spot)
            return;
        net.Receive(new vq.VMsgPlayerId { PlayerId = 1, CampIndex = 1 });
        net.Receive(new vq.VMsgLoadLevel { FieldName = field });
        net.Receive(new vq.VMsgUnitInfo
        {
            ObjId = 1000, PlayerId = 1, CampIndex = 1, HERO_IDX = hero.HERO_IDX, USER_SEQ = hero.USER_SEQ, Name = "",
            PosL = new(new(spot.X, spot.Y, spot.Z), spot.DAngle),
            Stats = new() { [Tables.STAT_NO_F_MOVE_SPEED] = 4200, [Tables.STAT_NO_HP] = 100_000, [Tables.statNameToStatNo["HP_MAX"]] = 100_000 },
        });
        net.Receive(new vq.VMsgSetupUI());
    }
}
