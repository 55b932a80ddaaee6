using rk;

namespace Larkfield.LocalWorld;

/// <summary>The affinity between NPCs and the player's heroes.</summary>
[Saved("acquaintances")]
public sealed class Acquaintances : PlayerState
{
    // Marks the rows about affinity with NPCs in the tables LEVEL_EXP, LEVEL_ST and REWARD.
    const string Track = "NPC";

    public List<Acquaintance> All { get; } = [];

    /// <summary>Returns a hero's affinity with an NPC. Creates it if they haven't met before.</summary>
    public Acquaintance Meet(Hero hero, int npcIdx)
    {
        var known = All.Find(other => other.NpcIdx == npcIdx && other.HeroIdx == hero.HeroIdx);
        if (known == null)
            All.Add(known = new() { NpcIdx = npcIdx, HeroIdx = hero.HeroIdx });
        return known;
    }

    /// <summary>Returns the affinity points needed to get from a rank to the next, or null for the last rank.</summary>
    public static int? Needed(Tables tables, int rank)
        => tables.Where((LevelExp row) => row.LVEXP_KEY, Track).FirstOrDefault(row => row.LEVEL == rank)?.EXP;

    public static Community? CommunityOf(Tables tables, int npcIdx)
        => tables.Where((Community row) => row.NPC_IDX, npcIdx).LastOrDefault();

    /// <summary>Adds affinity points. For each new rank, grants the NPC's presents. Returns all presents.</summary>
    public List<Goods> Raise(Hero hero, int npcIdx, long points)
    {
        var known = Meet(hero, npcIdx);
        var (before, exp) = (known.Rank, known.Exp + points);
        for (; Needed(Tx.Tables, known.Rank) is { } needed && exp >= needed; known.Rank++)
            exp -= needed;
        known.Exp = Needed(Tx.Tables, known.Rank) == null ? 0 : (int)exp;
        if (known.Rank == before)
            return [];
        List<Goods> presents =
        [
            .. Tx.Tables.Where((Reward row) => row.SYSTEM_TYPE, Track)
                .Where(row => row.SUB_SYSTEM_TYPE == $"{npcIdx}" && row.SYSTEM_KEY > before && row.SYSTEM_KEY <= known.Rank)
                .Select(row => Goods.From(row, hero.Level)),
        ];
        presents.ForEach(present => Player.Grant(present, new(Track, npcIdx), WhenFull.Mail));
        Player.RefreshSheet();
        return presents;
    }

    // When none of the NPCs takes any more gifts from the hero, each day that he comes counts as one. Otherwise he could never
    // again finish the missions that ask for gifts.
    [OnDeed]
    static void CountDay(Player player, Attended deed)
    {
        var (tables, known) = (player.Tx.Tables, player.Read<Acquaintances>().All);
        if (tables.All<Community>().All(row => known.Exists(one => one.HeroIdx == player.MainHero?.HeroIdx
            && one.NpcIdx == row.NPC_IDX && Needed(tables, one.Rank) == null)))
            player.Did(new GaveGifts(0, 0));
    }

    [Grants("NPC_EXP")]
    static long Give(Player player, Goods goods, Origin origin, WhenFull whenFull)
    {
        if (player.MainHero is not { } hero)
            return 0;
        player.Get<Acquaintances>().Raise(hero, goods.Idx, goods.Amount);
        return goods.Amount;
    }

    // Returns the stat bonuses that a hero gets from NPCs. They depend on his affinity rank with each NPC.
    IEnumerable<LevelSt> BonusesOf(Hero hero)
        => from known in All
           where known.HeroIdx == hero.HeroIdx
           let key = CommunityOf(Tx.Tables, known.NpcIdx)?.COMMUNITY_KEY
           from row in Tx.Tables.Where((LevelSt row) => row.LV_TYPE, Track)
           where key != null && row.LV_KEY == key && row.LEVEL == known.Rank
           select row;

    /// <summary>Returns the battle power that a hero gains from affinity bonuses.</summary>
    public int Power(Hero hero) => BonusesOf(hero).Sum(row => row.POWER);

    [Answers]
    static void AddBonuses(Player player, SheetWanted sheet)
        => sheet.Sums.AddLevelStats(player.Read<Acquaintances>().BonusesOf(sheet.Hero));
}

public sealed class Acquaintance
{
    public int HeroIdx { get; init; }
    public int NpcIdx { get; init; }
    public int Rank { get; set; } = 1;
    public int Exp { get; set; }
}
