using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

/// <summary>Measures how long the bag takes to open and to load many items, and how much memory scrolling
/// allocates.</summary>
public static class ItemBenchmarks
{
    const int BagSize = 300, Sword = 12101;

    [Measure("items")]
    public static void MeasureBag()
    {
        using var field = new PlayedField("meadow");
        var items = MainDataManager.itemMgr!;
        field.LocalWorld.Store.Use(tx =>
        {
            var player = tx.GetPlayer(field.UserSeq);
            for (var i = 0; i < BagSize; i++)
                player.Grant(Goods.Item(Sword + 1000 * (i % 5)), new("BENCH"), WhenFull.Exceed);
        });
        while (items.getInvenSlotSize() < BagSize || items.getItemOptionList(items.getInvenSlot()[^1].ITEM_SEQ) == null)
            PlayedField.StepClient();

        const string slots = "Bag/Weapons/View/Grid";
        var opening = PlayedField.OpenScreen(() => MainSceneItem.LoadScenes("UI_Hero_Equip", true, null, true),
            () => World.Find(slots).OrNull() is { Children.Count: > 0 });
        Bench.Within("items: a bag of 300 opens", opening, 100);
        var view = World.Find(slots)!.GetComponentAbove<ScrollView>()!;
        Scroll(view);
        Bench.Within("items: scrolling it from end to end allocates", Scroll(view), 0.5, "bytes");

        var piece = Yardstick.Layouts.WarmedUp();
        var times = Bench.InTurns(12, () => Sync(items, 1000), () => Sync(items, 10_000), piece.Run);
        Bench.Beside("items: full sync of 1,000", times[0], 5, piece, times[2]);
        Bench.Against("items: full sync of 10,000, beside 1,000", times[1], times[0], 15);
    }

    static long Scroll(ScrollView view)
    {
        const int Steps = 200, Pixels = 20;
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 2 * Steps; i++)
            view.MoveRelative(new(0, i < Steps ? Pixels : -Pixels, 0));
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }

    // Returns how many milliseconds `ReplaceItems` takes for `count` items.
    static double Sync(ItemDataManager items, int count)
    {
        var rows = MainDataProvider.getItemProvider()!.getItemListByIdx(Enumerable.Range(10_000, 7000));
        rk.UserItem[] records = [.. Enumerable.Range(1, count).Select(seq => Record(seq, rows[seq % rows.Count]))];
        return Bench.Work(() => items.ReplaceItems(records));

        static rk.UserItem Record(int seq, rk.Item row) => new()
        {
            ITEM_SEQ = seq, ITEM_IDX = row.ITEM_IDX, ITEM_TYPE_IDX = row.ITEM_TYPE_IDX, ITEM_GRADE = row.GRADE,
            ITEM_CNT = 1 + seq % 7,
            INVEN_TYPE = $"{row.INVEN_TYPE}_101", STACK_TYPE = row.STACK_TYPE, LAST_AT = seq,
        };
    }
}
