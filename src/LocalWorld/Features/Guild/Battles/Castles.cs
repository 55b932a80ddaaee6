using rk;

namespace Larkfield.LocalWorld;

/// <summary>A guild's bid for a castle. The gold has already been taken from the guild's funds.</summary>
public sealed class Bid
{
    public long Seq { get; init; }
    public long GuildSeq { get; init; }
    public long Gold { get; init; }
    public long At { get; init; }
}

/// <summary>One of the two guilds in the siege of a castle.</summary>
public sealed class Besieger
{
    public const int Defends = 1, Attacks = 2;

    public long Seq { get; init; }
    public long GuildSeq { get; init; }
    public int Camp { get; init; }
    public string Result { get; set; } = "";
    public long ChangedAt { get; set; }
}

/// <summary>A castle. Each hour has a round: guilds bid, then the highest bidder besieges the guild that
/// owns the castle. `All` first processes everything that has become due since the last call.</summary>
[Saved("castles")]
[Index(nameof(WorldId), nameof(CastleIdx))]
public sealed class Castle : Entity
{
    const int NoticeSeconds = 8;

    // For how many seconds after the hours for sieges one can still be fought. Players may enter until the last moment, and
    // then have 12 seconds to gather and 210 to fight.
    const int LongestSiege = 240;

    public int WorldId { get; init; }
    public int CastleIdx { get; init; }

    /// <summary>The `Seq` of the guild that owns the castle. 0 if there is none.</summary>
    public long Lords { get; private set; }
    public long HeldSince { get; private set; }

    /// <summary>When the king in the dungeon below the castle was last killed, in Unix seconds.</summary>
    public long KingFelledAt { get; set; }

    /// <summary>The start of this round's bidding, in Unix seconds. It identifies the round.</summary>
    public long Round { get; private set; }
    public List<Bid> Bids { get; private set; } = [];
    public List<Besieger> Besiegers { get; private set; } = [];

    /// <summary>Whether this round's bidding has been evaluated: the attacker is chosen, and the other guilds got their
    /// gold back.</summary>
    public bool IsAdmitted { get; private set; }

    /// <summary>Whether the siege of the castle has ended in the current `Round`.</summary>
    public bool IsDecided { get; private set; }

    /// <summary>The id of the battle server instance for the siege; 0 until the first player enters.</summary>
    public uint Server { get; set; }

    /// <summary>The number of castle gates that have fallen in the siege. It is stored, so that the siege continues
    /// after a server restart.</summary>
    public int Step { get; private set; }
    public int SecondsFought { get; private set; }

    public static List<Castle> All(Transaction tx)
    {
        var castles = tx.All<Castle>().Where(castle => castle.WorldId == Worlds.OfGuilds).ToList();
        foreach (var row in tx.Tables.All<GuildCastle>())
            if (!castles.Exists(castle => castle.CastleIdx == row.CASTLE_IDX))
                castles.Add(tx.Add(new Castle { WorldId = Worlds.OfGuilds, CastleIdx = row.CASTLE_IDX }));
        castles.ForEach(castle => castle.Update());
        return castles;
    }

    /// <summary>Returns the castle that a guild holds, or null.</summary>
    public static Castle? Of(Guild? guild)
        => guild == null ? null : All(guild.Tx).Find(castle => castle.Lords == guild.Seq);

    public void GiveTo(Guild? lords) => GiveTo(lords, Tx.Now);

    void GiveTo(Guild? lords, long since) => (Lords, HeldSince) = (lords?.Seq ?? 0, since);

    public void Offer(Guild guild, long gold)
    {
        guild.Pay(gold);
        Bids.Add(new() { Seq = Tx.NextSeq(), GuildSeq = guild.Seq, Gold = gold, At = Tx.Now });
    }

    public void NoteFallenGates(int next, int seconds)
    {
        if (next > Step)
            (Step, SecondsFought) = (next, seconds);
    }

    /// <summary>Ends the siege and gives the castle to the attackers if they have taken it. Further calls do
    /// nothing.</summary>
    public void Decide(bool isTaken)
    {
        if (IsDecided)
            return;
        IsDecided = true;
        foreach (var besieger in Besiegers)
        {
            besieger.Result = isTaken == (besieger.Camp == Besieger.Attacks) ? "WIN" : "LOSE";
            besieger.ChangedAt = Tx.Now;
        }
        if (isTaken && Besiegers.Find(besieger => besieger.Camp == Besieger.Attacks) is { } attacker
            && Tx.Find<Guild>(attacker.GuildSeq) is { } conquerors)
        {
            GiveTo(conquerors);
            Tx.PushToAll(new("LUA", "NoticeMsgDisplayer")
            {
                StringValue = "NoticeBanner", IntValue = NoticeSeconds,
                StringValue2 = $"{Tx.Tables.Get<GuildCastle>(CastleIdx).REGION_NAME}의 성에 {conquerors.Name}의 등불이 켜졌습니다.",
            });
        }
    }

    void Update()
    {
        if (Lords != 0 && Tx.Find<Guild>(Lords) == null)
            GiveTo(null);
        if (Tx.LastWindow("GUILD_BID") is not { } bidding)
            return;
        if (Bids.Count > 0 && !IsAdmitted && (Round != bidding.Start || !bidding.Holds(Tx.Now)))
            Admit(at: Math.Min(Tx.Now, Round + bidding.End - bidding.Start));
        // The siege is over and nobody has reported a result, so the castle stays with its owner.
        var longest = Server != 0 ? LongestSiege : 0;
        if (IsAdmitted && !IsDecided && (Round != bidding.Start || Tx.LastWindow("GUILD_SIEGE") is { } siege
            && siege.Start > Round && siege.End + longest <= Tx.Now))
            Decide(isTaken: false);
        if (Round == bidding.Start)
            return;
        (Round, IsAdmitted, IsDecided, Server) = (bidding.Start, false, false, 0);
        (Step, SecondsFought) = (0, 0);
        Bids.Clear();
        Besiegers.Clear();
    }

    // Ends the bidding: decides which guilds attack and defend the castle, and returns the gold of all others. `at` is
    // the official end, even if this runs later.
    void Admit(long at)
    {
        IsAdmitted = true;
        var ranked = Bids.OrderByDescending(bid => bid.Gold).ThenBy(bid => bid.At).ThenBy(bid => bid.Seq)
            .Select(bid => (Bid: bid, Guild: Tx.Find<Guild>(bid.GuildSeq))).Where(one => one.Guild != null).ToList();
        if (Lords == 0 && ranked.Count > 0)
        {
            GiveTo(ranked[0].Guild, at);
            ranked.RemoveAt(0);
        }
        if (ranked.Count == 0)
            return;
        Enlist(Tx.Find<Guild>(Lords)!, Besieger.Defends);
        Enlist(ranked[0].Guild!, Besieger.Attacks);
        foreach (var (bid, guild) in ranked.Skip(1))
            guild!.Earn(bid.Gold);
    }

    void Enlist(Guild guild, int camp)
        => Besiegers.Add(new() { Seq = Tx.NextSeq(), GuildSeq = guild.Seq, Camp = camp, ChangedAt = Tx.Now });
}
