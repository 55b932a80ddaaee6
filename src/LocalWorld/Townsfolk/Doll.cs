namespace Larkfield.LocalWorld;

/// <summary>Marks a player as a doll, which is a player simulated by the server. `Seq` is the `UserSeq` of that
/// player.</summary>
[Saved("dolls")]
public sealed class Doll : Entity
{
    /// <summary>The prefix of the names of all dolls. Real players can't use it.</summary>
    public const string NamePrefix = "인형";

    /// <summary>The prefix of the account names of dolls. No other account has it.</summary>
    public const string PidPrefix = "doll:";

    const int LanternHead = 10599, LowestLevel = 5, HighestLevel = 30;

    static readonly string[] Names =
    [
        "솔", "달래", "마루", "보슬", "하늬", "가온", "초롱", "도토리", "여울", "바다", "나래", "미르", "버들", "새벽", "아람",
        "다솜", "구름", "노을", "잔디", "한별", "이슬", "모래", "들풀", "샛별", "가람", "누리", "온새", "아토", "해담", "꽃잎",
    ];

    public static int Count => Names.Length;

    /// <summary>Returns the `UserSeq` of the doll with this number. Creates it on the first call.</summary>
    internal static long Find(Transaction tx, int number)
        => Player.OfAccount(tx, $"{PidPrefix}{number}").FirstOrDefault()?.UserSeq ?? Make(tx, number);

    /// <summary>Returns the number of a doll, from 0 to `Count` - 1.</summary>
    internal static int NumberOf(Player doll) => int.Parse(doll.Pid[PidPrefix.Length..]);

    // Returns the hero that a doll plays. Dolls in the same guild play different heroes.
    static int HeroOf(int number, int heroes) => (number + number / 6) % heroes;

    // Creates a doll. Raises it to its level with the same operations as for real players.
    static long Make(Transaction tx, int number)
    {
        var player = NewPlayers.Create(tx, $"{PidPrefix}{number}", Worlds.All[0].WORLD_ID, NamePrefix + Names[number], isDoll: true);
        tx.Add(new Doll { Seq = player.UserSeq });
        // Deselect the hero with which all new players start, so that the dolls play different heroes.
        player.MainHero!.IsLeader = false;
        player.ChooseFirst(player.Heroes[HeroOf(number, player.Heroes.Count)]);
        var level = LowestLevel + (HighestLevel - LowestLevel) * number / (Count - 1);
        var exp = Enumerable.Range(1, level - 1).Sum(passed => (long)Experience.Needed(tx.Tables, passed));
        player.Grant(Goods.Exp(exp), new("START"));
        QuestStates.OpenAll(player);
        return player.UserSeq;
    }

    [Answers]
    static void PutOnHead(Player player, SheetWanted wanted)
    {
        if (player.Tx.Find<Doll>(player.UserSeq) != null)
            wanted.ExtraLooks.Add(LanternHead);
    }
}
