using rk;

namespace Larkfield.LocalWorld;

/// <summary>A player's value in one ranking. `Board` is the ranking's id in the table TOTAL_RANK.</summary>
[Saved("board_lines")]
[Index(nameof(Board), nameof(Value))]
public sealed class BoardLine : Entity
{
    public int Board { get; init; }
    public long UserSeq { get; init; }
    public long Value { get; set; }

    /// <summary>When the player reached `Value`, in Unix seconds.</summary>
    public long At { get; set; }
}

/// <summary>The rankings in the table TOTAL_RANK. If a ranking has a HERO_IDX, only what that hero achieves counts. The
/// column SUMMARY_KEY defines what is ranked:
/// - POWER: the battle power;
/// - TOWER: the highest floor won;
/// - WIN_ARENA, WIN_FIELD: the matches won against players;
/// - BEST_ARENA, BEST_FIELD: the best score in these matches;
/// - any other value: what `Tally` counts under this name, such as "QUEST" for finished quests.</summary>
static class Boards
{
    // The `Seq` of an entry is the ranking's number times this, plus the player's id. The factor is larger than any
    // player's id, so that entries of two rankings never share a `Seq`.
    const long SeqsPerBoard = 1L << 40;

    public static BoardLine? Find(Transaction tx, int board, long userSeq) => tx.Find<BoardLine>(KeyOf(board, userSeq));

    /// <summary>Returns the rank of an entry, starting at 1. Equal values share a rank.</summary>
    public static int PlaceOf(BoardLine line)
    {
        var (board, value) = (line.Board, line.Value);
        return line.Tx.All<BoardLine>().Where(other => other.Board == board && other.Value > value).Count() + 1;
    }

    public static List<BoardLine> Best(Transaction tx, int board, int count)
        => tx.All<BoardLine>().Where(line => line.Board == board).OrderByDescending(line => line.Value).Page(0, count);

    [OnDeed]
    static void Count(Player player, Deed deed)
    {
        foreach (var tally in Tally.Of(player.Tx.Tables, deed))
            Add(player, tally);
    }

    [OnDeed]
    static void Count(Player player, PvpScored match)
    {
        if (match.Won)
            Add(player, new("WIN_" + match.Kind, 1));
        Add(player, new("BEST_" + match.Kind, match.Score, IsBest: true));
    }

    // The sheet is made anew whenever the power may have changed.
    [Answers]
    static void NotePower(Player player, SheetWanted sheet) => NotePower(player);

    // Records the battle power at sign-in too, because it is otherwise only recorded in a field.
    [OnDeed]
    static void NotePower(Player player, SignedIn deed) => NotePower(player);

    static void NotePower(Player player)
    {
        if (player.MainHero is { } hero)
            Add(player, new("POWER", HeroCalls.Power(player, hero), IsBest: true));
    }

    /// <summary>Updates the player's value in all rankings of what `tally.Key` names, such as "POWER".</summary>
    public static void Add(Player player, Tally tally)
    {
        var tx = player.Tx;
        foreach (var row in tx.Tables.Where((TotalRank row) => row.SUMMARY_KEY, tally.Key))
        {
            if (row.HERO_IDX != 0 && row.HERO_IDX != player.MainHero?.HeroIdx)
                continue;
            var line = Find(tx, row.TOTAL_RANK_IDX, player.UserSeq) ?? tx.Add(new BoardLine
            {
                Seq = KeyOf(row.TOTAL_RANK_IDX, player.UserSeq), Board = row.TOTAL_RANK_IDX, UserSeq = player.UserSeq,
            });
            var value = tally.IsBest ? Math.Max(line.Value, tally.Amount) : line.Value + tally.Amount;
            if (value != line.Value)
                (line.Value, line.At) = (value, tx.Now);
        }
    }

    static long KeyOf(int board, long userSeq) => board * SeqsPerBoard + userSeq;
}
