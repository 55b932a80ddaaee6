namespace Larkfield;

/// The kinds of monsters.
public partial class MonsterProvider() : DataProviderDicIntPK<rk.Monster>("MOB_IDX")
{
    public override string RESOURCE_NAME => "MONSTER";
}

/// The buttons of the world map.
public partial class AreaProvider : DataProvider<rk.Area>
{
    public override string RESOURCE_NAME => "AREA";
}
