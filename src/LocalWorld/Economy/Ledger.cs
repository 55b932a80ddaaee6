namespace Larkfield.LocalWorld;

/// <summary>Marks a method with the signature of `Giver`, which grants goods of a feature's own type, such as
/// "TITLE".</summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class GrantsAttribute(string type) : Attribute
{
    public string Type => type;
}

/// <summary>Gives a player goods of one type and notifies the client. Returns the amount that fitted.</summary>
public delegate long Giver(Player player, Goods goods, Origin origin, WhenFull whenFull);

/// <summary>All payments and grants must go through this class. It notifies the client and reports each of them as a
/// `Deed`, which quests and achievements count.</summary>
public static class Ledger
{
    public static long Balance(this Player player, string resource) => player.Get<Wallet>()[resource];

    public static bool CanPay(this Player player, Goods price) => price.Amount >= 0
        && price.Amount <= (price.Type == Goods.ItemType ? player.Get<Bag>().CountOf(price.Idx) : player.Balance(price.Type));

    public static void Pay(this Player player, string resource, long amount) => player.Pay(new(resource, amount));

    /// <summary>Takes a resource, or items from the bag. Refuses the call if the player doesn't have enough.</summary>
    public static void Pay(this Player player, Goods price)
    {
        if (price.Amount < 0)
            // The calculation of the price has overflowed. A negative price would give money to the player.
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (price.Amount == 0)
            return;
        var isItem = price.Type == Goods.ItemType;
        if (!player.CanPay(price))
            throw new CallError(isItem ? ERR_CODE_ITEM_NOT_ENOUGH : ERR_CODE_COMMON_NOT_ENOUGH_COST);
        if (isItem)
            player.Get<Bag>().Take(price.Idx, price.Amount);
        else
            player.Get<Wallet>().Take(price.Type, price.Amount);
        player.Did(new Paid(price));
    }

    /// <summary>Gives goods to the player. Returns those that fitted; `whenFull` determines what happens to the
    /// rest.</summary>
    public static Goods Grant(this Player player, Goods goods, Origin origin, WhenFull whenFull = WhenFull.Refuse)
    {
        if (goods.Amount < 0)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (goods.Amount == 0)
            return goods;
        var give = player.Tx.World.Features.Givers.GetValueOrDefault(goods.Type) ?? Wallet.Give;
        var given = goods with { Amount = give(player, goods, origin, whenFull) };
        if (given.Amount < goods.Amount)
            DealWithRest(player, goods with { Amount = goods.Amount - given.Amount }, origin, whenFull);
        if (given.Amount > 0)
            player.Did(new Gained(given, origin));
        return given;
    }

    static void DealWithRest(Player player, Goods rest, Origin origin, WhenFull whenFull)
    {
        var isItem = rest.Type == Goods.ItemType;
        if (whenFull == WhenFull.Refuse)
            throw isItem ? player.Get<Bag>().NoRoomFor(rest.Idx) : new CallError(ERR_CODE_COMMON_OVER_RESOURCE_MAX);
        if (whenFull == WhenFull.Mail)
            // Equipment is mailed to the hero who can wear it, because items can't be moved between heroes.
            player.Mailbox().Keep(rest, isItem ? player.Tx.Tables.Find<rk.Item>(rest.Idx)?.OWN_HERO_IDX ?? 0 : 0,
                isLoot: origin.Kind == "FIELD");
        else if (isItem)
            player.Push(new("INVEN_FULL"), topic: "INVEN_FULL");
    }
}
