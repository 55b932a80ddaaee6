namespace Larkfield;

/// The NPCs.
public partial class NpcProvider() : DataProviderDicIntPK<rk.Npc>("NPC_IDX")
{
    public override string RESOURCE_NAME => "NPC";
}

/// Lines of dialogues.
public partial class DialogueProvider : DataProviderBase<rk.Dialogue>
{
    public override string RESOURCE_NAME => "DIALOGUE";
}

/// What NPCs like and say.
public partial class CommunityProvider() : DataProviderDicInt<rk.Community>(row => row.NPC_IDX)
{
    public override string RESOURCE_NAME => "COMMUNITY";
}

/// Scenes of quests.
public partial class SceneProvider() : DataProviderDicIntPK<rk.Scene>("SCENE_IDX")
{
    public override string RESOURCE_NAME => "SCENE";
}
