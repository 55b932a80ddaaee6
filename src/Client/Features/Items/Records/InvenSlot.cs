using Larkfield;

namespace rk;

public partial class InvenSlot
{
    public Item? ITEM => MainDataProvider.getItemProvider()?.getInfo(ITEM_IDX);
    public UserItem? USER_ITEM => MainDataManager.getItemDataManager()?.getUserItemInfo(ITEM_SEQ);

    /// The affinity that the picked units bring.
    public int DONATE_VALUE => DONATE_CNT * (ITEM?.NPC_PT_WITHFAVER ?? 0);

    /// No widget follows the copy yet.
    public InvenSlot clone()
    {
        var copy = (InvenSlot)MemberwiseClone();
        copy.MapperUpdate = null;
        return copy;
    }
}
