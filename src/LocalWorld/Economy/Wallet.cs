using System.Text.Json;
using System.Text.Json.Serialization;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>A player's resources: currencies and everything else in the table USER_RESOURCE_TYPE. Only the `Ledger` may
/// change them.</summary>
[Saved("wallets")]
sealed class Wallet : PlayerState
{
    // The resources that have ever changed, by type. All others have their DEFAULT_VALUE, even those added to the game
    // after the player's account was created.
    [JsonInclude] SortedDictionary<string, long> Amounts { get; set; } = new(StringComparer.Ordinal);

    public long this[string code] => Amounts.TryGetValue(code, out var amount) ? amount : TypeOf(code)?.DEFAULT_VALUE ?? 0;

    public UserResource[] Records()
        => [.. Amounts.Keys.Union(Tx.Tables.All<UserResourceType>().Select(type => type.RESOURCE_TYPE!)).Select(Record)];

    public void SetStartingMoney() => (Amounts["GLD"], Amounts["GEM"]) = (10_000, 100);

    public void Take(string code, long amount) => Set(code, this[code] - amount);

    public static long Give(Player player, Goods goods, Origin origin, WhenFull whenFull)
    {
        var (wallet, code) = (player.Get<Wallet>(), goods.Type);
        var type = wallet.TypeOf(code);
        if (type == null && !wallet.Amounts.ContainsKey(code))
            throw new InvalidOperationException($"\"{code}\" is no resource, and no method [Grants] it.");
        var cap = type is { MAX_VALUE: > 0 } && whenFull != WhenFull.Exceed ? type.MAX_VALUE : long.MaxValue;
        var given = Math.Clamp(cap - wallet[code], 0, goods.Amount);
        if (given == 0)
            return 0;
        // If the resource is now full, let the client reload all resources, because only then does it warn the player
        // that the maximum is reached.
        wallet.Set(code, wallet[code] + given, isReloaded: wallet[code] + given == cap);
        return given;
    }

    void Set(string code, long amount, bool isReloaded = false)
    {
        Amounts[code] = amount;
        Player.Push(isReloaded
            ? new("USER_RESOURCE_UPDATE")
            : new("USER_RESOURCE_CHANGE", JsonSerializer.Serialize(Record(code), Json.Wire)), topic: code);
    }

    UserResourceType? TypeOf(string code) => Tx.Tables.Find<UserResourceType>(code);

    UserResource Record(string code)
        => new() { USER_SEQ = Key, RESOURCE_TYPE = code, FREE_AMT = this[code], ALL_AMT = this[code] };
}
