namespace Larkfield;

// NPCs exist only on the client. The server doesn't know them.
public partial class KBattleData
{
    public void DeployNPC() => NPCFactory.DeployNPC();

    public NPCUnitObject? DeployNPC2(int npc_idx, string spot_name)
    {
        if (KBattleScript.GetSpotPos(spot_name) is { } spot)
            return NPCUnitObject.CreateNPCUnit2(script, npc_idx, spot, new PlayerInfo());
        Log.Error("NO SPOT ! :" + spot_name);
        return null;
    }
}
