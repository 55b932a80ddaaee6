using Larkfield.LocalWorld;
using rk;

namespace Larkfield.Tests.Items;

/// <summary>Compares the places that an item's details name as its sources with those that really give it.</summary>
public class ItemSourceTests : WorldTest
{
    Tables Tables => Server.Tables;

    // Equal for the pieces of gear that a player gets in place of each other, because each hero has his own.
    static (int, string?) KindOf(rk.Item item)
        => item.ITEM_GROUP_IDX > 0 ? (item.ITEM_GROUP_IDX, item.ITEM_TYPE) : (item.ITEM_IDX, null);

    // Returns what the monsters of a stage drop, or only those of one kind, and what the player wins there.
    HashSet<(int, string?)> Finds(int stage, int mob = 0)
    {
        var drops = Tables.All<StageMonster>().Where(spawn => mob > 0 ? spawn.MOB_IDX == mob : spawn.STAGE_IDX == stage)
            .Select(spawn => spawn.DROP_REWARD_IDX).ToHashSet();
        return
        [
            .. from row in Tables.All<DropReward>()
               where row.REWARD_TYPE == "ITEM" && drops.Contains(row.DROP_REWARD_IDX)
               select KindOf(Tables.Get<rk.Item>(row.REWARD_VALUE)),
            .. from row in Tables.All<Reward>()
               where row.REWARD_TYPE == "ITEM" && row.SYSTEM_TYPE is "STAGE" or "DICE" && row.SUB_SYSTEM_TYPE == $"{stage}"
               select KindOf(Tables.Get<rk.Item>(row.REWARD_VALUE)),
        ];
    }

    [Fact]
    public void Each_source_gives_its_item_and_no_raid_is_missing()
    {
        var places = Tables.All<ListSource>().Where(source => source.SYSTEM_KEY > 0).ToDictionary(source => source.SEQ,
            source => source.SYSTEM_TYPE == "FIELD_BOSS" ? Finds(0, source.SYSTEM_KEY) : Finds(source.SYSTEM_KEY));
        var raids = Tables.All<Raid>().SelectMany(raid => Finds(raid.STAGE_IDX)).ToHashSet();
        var listed = Tables.All<rk.Item>().Where(item => item.ITEM_LISTSOURCE_LIST is { Length: > 0 }).ToList();

        Assert.Empty(from item in listed
                     from seq in item.ITEM_LISTSOURCE_LIST!
                     where places.TryGetValue(seq, out var finds) && !finds.Contains(KindOf(item))
                     select $"{item.ITEM_NAME} isn't found at source {seq}.");
        Assert.Empty(from item in listed
                     where raids.Contains(KindOf(item))
                         && !item.ITEM_LISTSOURCE_LIST!.Any(seq => Tables.Get<ListSource>(seq).SYSTEM_TYPE == "UI_RAID")
                     select $"{item.ITEM_NAME} names no raid as its source.");
    }

    [Fact]
    public void Each_costume_pet_and_mount_that_the_codex_asks_for_names_a_source()
        => Assert.Empty(from collection in Tables.All<Collection>()
                        from idx in collection.COL_ITEM_IDX_LIST!
                        let item = Tables.Get<rk.Item>(idx)
                        where item.ITEM_CATEGORY2 == "COLLECTION" && item.ITEM_LISTSOURCE_LIST is not { Length: > 0 }
                        select item.ITEM_NAME);
}
