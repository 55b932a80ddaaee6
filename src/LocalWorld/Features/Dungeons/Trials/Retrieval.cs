using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The player has paid for the rewards of challenges that he could have played yesterday but didn't.</summary>
public sealed record Retrieved(int ChallengeIdx) : Deed;

/// <summary>Server calls with which the player can buy the rewards of challenges that he didn't play
/// yesterday.</summary>
static class Retrieval
{
    // How the player pays for the rewards of unused entries, as the client sends it in `retrieveNum`.
    const int WithCash = 1, WithGold = 2;

    static int ProductOf(Challenge row, int kind) => kind == WithCash ? row.RETRIEVE_CASH_IDX : row.RETRIEVE_GOLD_IDX;

    // Returns the id of the counter that limits how often a player can play this challenge in a day. For the tower
    // ("INFINITE"), it limits how often he can collect its rewards without a fight.
    static int CounterOf(Tables tables, Challenge row) => row.CHALLENGE_TYPE != "INFINITE" ? row.TRY_CNT_IDX
        : tables.Where((TryCnt counter) => counter.KEY_TYPE, "INFINITE_TOWER_SWEEP").First().TRY_CNT_IDX;

    static bool IsOffered(Player player, Challenge row) => row.RETRIEVE_CASH_IDX + row.RETRIEVE_GOLD_IDX > 0
        && Challenges.IsOpenTo(player, row) && row.CHALLENGE_TYPE switch
        {
            "WEEK_DUNGEON" => WeekHours.IsOpen(player.Tx, row, -1),
            "INFINITE" => row.DP_ORDER < player.TowerFloor(),
            _ => true,
        };

    // Returns the hardest challenge of each type that was open to the player yesterday. He can buy the rewards of
    // entries that he didn't use.
    static IEnumerable<Challenge> Offers(Player player) => player.Tx.Tables.All<Challenge>().Where(row => IsOffered(player, row))
        .GroupBy(row => row.CHALLENGE_TYPE).Select(type => type.MaxBy(row => (row.DP_ORDER, row.DIFFICULTY))!);

    [Handler]
    static tryCount.retrieve_res One(Call call, string retrieveType, [Between(WithCash, WithGold)] int retrieveNum,
        int retrieveIdx)
    {
        call.Player.MustHaveOpened("MAIN_RETRIEVE");
        var row = call.Tables.All<Challenge>().FirstOrDefault(row => row.CHALLENGE_SEQ == retrieveIdx);
        if (retrieveType != "CHALLENGE" || row == null || ProductOf(row, retrieveNum) == 0 || !IsOffered(call.Player, row))
            throw new CallError(ERR_CODE_RESET_TIME_OVER_REWARD);
        var counter = CounterOf(call.Tables, row);
        var isNew = !call.Player.Get<EntryCounts>().Counts.Exists(count => count.TryCntIdx == counter);
        Buy(call.Player, row, retrieveNum, 1);
        return new() { _0 = EntryCalls.Load(call.Player, counter), _1 = isNew };
    }

    [Handler]
    static tryCount.retrieve_all_res All(Call call, [Between(WithCash, WithGold)] int retrieveNum)
    {
        call.Player.MustHaveOpened("MAIN_RETRIEVE");
        var offers = Offers(call.Player).Where(row => ProductOf(row, retrieveNum) != 0)
            .Select(row => (Row: row, Left: call.Player.Entries(CounterOf(call.Tables, row)).LeftBefore))
            .Where(offer => offer.Left > 0).ToList();
        if (offers.Count == 0)
            throw new CallError(ERR_CODE_NO_REWARDS);
        foreach (var (row, left) in offers)
            Buy(call.Player, row, retrieveNum, left);
        return new() { _0 = true };
    }

    static void Buy(Player player, Challenge row, int kind, int entries)
    {
        var product = player.Tx.Tables.Get<Product>(ProductOf(row, kind));
        player.Entries(CounterOf(player.Tx.Tables, row)).SpendLeftBefore(entries);
        player.Pay(product.PAYMENT_TYPE!, (long)product.PAYMENT_VALUE * entries);
        var rewards = player.Tx.Tables.Where((Reward reward) => (reward.SYSTEM_TYPE, reward.SYSTEM_KEY),
            ("PRODUCT", product.PRODUCT_IDX)).ToList();
        for (var i = 0; i < entries; i++)
            foreach (var reward in rewards)
                Challenges.Give(player, reward, new("RETRIEVE", row.CHALLENGE_SEQ), exceeds: false);
        player.Did(new Retrieved(row.CHALLENGE_SEQ));
    }
}
