using Larkfield;

namespace rk;

public partial class UniquePassiveMaterial
{
    public Item? ITEM => MainDataProvider.getItemProvider()?.getInfo(MATERIAL_IDX);
    public bool IS_MAKABLE => Owned >= MATERIAL_CNT;
    public string MATERIAL_CNT_DP => $"{Owned}/{MATERIAL_CNT}";

    int Owned => MainDataManager.getItemDataManager()?.getUserItemCountByInvenType(MATERIAL_IDX, "") ?? 0;
}
