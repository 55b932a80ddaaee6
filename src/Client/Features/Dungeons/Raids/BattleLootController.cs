namespace Larkfield;

/// <summary>Shows received loot on the HUD, one line per item, with the newest at the top.</summary>
public class BattleLootController : Component
{
    const int PoolSize = 5;

    public Table? table;
    public string LootSlotKey = "";

    /// <summary>How long each line of loot stays visible, and the minimum time between two lines, in seconds.</summary>
    public float Life = 1, delay = 0.3f;

    readonly SceneObject?[] loot_pool = new SceneObject?[PoolSize];
    readonly Queue<rk.LootItem> d_list = [];

    // How often each line of the list has been reused for new loot. `Hide` compares this number, so that it doesn't
    // hide newer loot in the same line.
    readonly int[] shown = new int[PoolSize];
    int idx;

    // Whether the next line of loot can be shown. False for a moment after each line.
    bool d = true;

    protected override void OnStarted()
    {
        if (!table.Alive())
            return;
        VLUtil.DestroyAllChildren(table);
        for (var i = 0; i < PoolSize; i++)
            loot_pool[i] = PrefabMananger.SlotInstantiateToParent(LootSlotKey, table.Transform, false);
        idx = 0;
    }

    protected override void OnDestroyed()
    {
        foreach (var line in loot_pool)
            if (line.Alive())
                line.Destroy();
    }

    public void LoadLootList() => MainDataManager.itemMgr?.GetLootList().ForEach(d_list.Enqueue);

    protected override void OnUpdate()
    {
        if (d && d_list.TryDequeue(out var loot))
            drawLoot(loot);
    }

    void drawLoot(rk.LootItem loot)
    {
        if (loot.TYPE == "ITEM")
            MainDataManager.itemMgr?.setInvenUpdateStatus(true);
        var at = idx % PoolSize;
        if (loot.TYPE == "GLD" || loot_pool[at].OrNull() is not { } line)
            return;
        d = false;
        idx++;
        var time = ++shown[at];
        line.Transform.LocalPosition = default;
        line.SetActive(true);
        line.Name = $"LOOT_{1000000 - idx:0000000}";
        line.Bind(loot);
        table.OrNull()?.Reposition();
        VLUtil.Invoke2(this, () => Hide(line, at, time), Life, "");
        VLUtil.Invoke2(this, drawable, delay, "");
    }

    void Hide(SceneObject line, int at, int time)
    {
        if (!line.Alive() || shown[at] != time)
            return;
        line.SetActive(false);
        table.OrNull()?.Reposition();
    }

    /// <summary>Ends the pause after a line of loot, so that the next one appears.</summary>
    public void drawable() => d = true;
}
