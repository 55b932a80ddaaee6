using Larkfield;

namespace rk;

public partial class Quest
{
    public bool IS_NPC_NULL => npc == null;
    public Npc? NPC { get => npc ??= MainDataProvider.getNpcProvider()?.getInfo(NPC_IDX); set => npc = value; }
}
