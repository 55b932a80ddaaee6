namespace Larkfield.LocalWorld;

/// <summary>What the player has gained in his current dungeon. The client adds this up by itself, for the result. If it is
/// started again in the middle of the dungeon, it has to hear everything once more.</summary>
[Saved("stage_gains", UntilRestart = true)]
sealed class StageGains : PlayerState
{
    // The kinds of `Origin` that a stage and its end have.
    static readonly HashSet<string> kinds = ["FIELD", "DICE", "CHALLENGE", "PVP", "GUILD_BATTLE"];

    /// <summary>The id of the field in which the player has gained these goods.</summary>
    public uint Server { get; set; }
    public List<Goods> Goods { get; } = [];

    /// <summary>Returns what the player has gained in the field in which he is.</summary>
    internal static List<Goods> Of(Player player)
    {
        var gains = player.Get<StageGains>();
        return gains.Server == player.Tx.World.Battles.ServerOf(player.UserSeq) ? [.. gains.Goods] : [];
    }

    [OnDeed]
    static void Note(Player player, Gained deed)
    {
        if (!kinds.Contains(deed.Origin.Kind) || player.Tx.World.Places.Find(player.Stage) is not { } stage
            || !Gates.HasOwnDoor(stage))
            return;
        var (gains, server) = (player.Get<StageGains>(), player.Tx.World.Battles.ServerOf(player.UserSeq));
        if (gains.Server != server)
        {
            gains.Server = server;
            gains.Goods.Clear();
        }
        var (goods, isGear) = (deed.Goods, player.Tx.Tables.Find<rk.Item>(deed.Goods.Idx)?.IS_EQUIP_ITEM == true);
        var known = isGear ? -1 : gains.Goods.FindIndex(one => (one.Type, one.Idx) == (goods.Type, goods.Idx));
        if (known < 0)
            gains.Goods.Add(goods);
        else
            gains.Goods[known] = goods with { Amount = gains.Goods[known].Amount + goods.Amount };
    }

    /// <summary>Tells a client that returns to a running dungeon what the player has already gained there. It begins to
    /// count when it gets the reply to this call, so it is told afterwards.</summary>
    internal static void TellAgain(Call call)
    {
        var (world, userSeq, gains) = (call.World, call.UserSeq, call.Player.Get<StageGains>());
        if (gains.Server == 0 || gains.Server != world.Battles.ServerOf(userSeq))
            return;
        var news = gains.Goods.ConvertAll(goods => BattleFacts.LootNews(goods));
        call.AfterReply(() => news.ForEach(one => world.Push(one, userSeq)));
    }
}
