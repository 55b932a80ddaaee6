namespace Larkfield.LocalWorld;

/// <summary>Actions reserved for the guild's master, some also allowed to the sub-master. `guild.Demand(player, right)`
/// refuses the call of anyone else.</summary>
public enum GuildRight
{
    // rights of the master and the sub-master
    Admit, Invite, EditNotice, EditJoinType, LevelUp, Spend, Bid, ApplyForBattle,

    // rights that only the master has
    Kick, EditEmblem, Appoint, Close,
}

public sealed class GuildMember
{
    public const int SubMaster = 1, Master = 2;

    public long UserSeq { get; init; }
    public long JoinedAt { get; init; }

    /// <summary>`Master`, `SubMaster`, or 0 for an ordinary member.</summary>
    public int Rank { get; set; }

    /// <summary>The gold that the member has donated: in total, and on the day `DonatedOn`. Days are numbered as in
    /// `Morning.DayOf`.</summary>
    public long Donated { get; set; }
    public long DonatedThatDay { get; set; }
    public long DonatedOn { get; set; }

    /// <summary>The member's results in guild wars.</summary>
    public WarTally War { get; } = new();
}

public sealed class WarTally
{
    public int Wins { get; set; }
    public int Draws { get; set; }
    public int Losses { get; set; }
    public int Streak { get; set; }
    public int Score { get; set; }

    /// <summary>The guild's score in the league after the member's last guild war.</summary>
    public int GuildScore { get; set; }
    public int LastChange { get; set; }
}

/// <summary>A guild. It always has a master, so the last member can't leave but only dissolve it.</summary>
[Saved("guilds")]
[Index(nameof(WorldId), nameof(NameKey))]
[Index(nameof(WorldId), nameof(TakesMembers), nameof(FoundedAt))]
[Index(nameof(Level), nameof(Exp))]
public sealed partial class Guild : Entity
{
    public const string OpenToAll = "IMMEDIATE", Asks = "APPROVE", InvitesOnly = "INVITE";
    public const int LastLevel = 50;

    public int WorldId { get; init; }

    public string Name
    {
        get;
        set => (field, NameKey) = (value, value.ToUpperInvariant());
    } = "";

    /// <summary>The name in capitals, for searches that ignore case.</summary>
    public string NameKey { get; private set; } = "";

    public long FoundedAt { get; init; }

    /// <summary>The `UserSeq` of the previous master, and when he appointed the present one, in Unix seconds. 0 if the founder
    /// is still the master.</summary>
    public long GivenBy { get; private set; }
    public long GivenAt { get; private set; }

    public string JoinType { get; private set; } = OpenToAll;
    public string Notice { get; set; } = "";
    public int Emblem { get; set; }
    public int Level { get; set; } = 1;

    /// <summary>The guild's gold. Change it with `Pay` and `Earn`.</summary>
    public long Gold { get; private set; }
    public long Exp { get; private set; }

    /// <summary>All members in the order in which they joined.</summary>
    public List<GuildMember> Members { get; } = [];

    /// <summary>The players who have asked to join the guild, each with the time of the request in Unix
    /// seconds.</summary>
    public Dictionary<long, long> Asking { get; } = [];

    /// <summary>The players whom the guild has invited, each with the time of the invitation in Unix seconds.</summary>
    public Dictionary<long, long> Invited { get; } = [];

    /// <summary>Whether the guild has room for new members and accepts requests to join.</summary>
    public bool TakesMembers { get; private set; } = true;

    public GuildMember Master => Members.First(member => member.Rank == GuildMember.Master);
    public GuildMember? SubMaster => Members.Find(member => member.Rank == GuildMember.SubMaster);
    public int FreeSeats => Tx.Tables.Number("GUILD_MAX_MEMBER", 50) - Members.Count;
    public bool IsFull => FreeSeats <= 0;

    public GuildMember? Find(long userSeq) => Members.Find(member => member.UserSeq == userSeq);

    /// <summary>Returns the guild's member with this `UserSeq`. Throws a `CallError` if there is none.</summary>
    public GuildMember Get(long userSeq) => Find(userSeq) ?? throw new CallError(ERR_CODE_GUILD_NO_SUCH_MEMBER);

    public bool Allows(long userSeq, GuildRight right)
        => Find(userSeq)?.Rank >= (right < GuildRight.Kick ? GuildMember.SubMaster : GuildMember.Master);

    /// <summary>Refuses the call if the player lacks this right or isn't a member.</summary>
    public void Demand(Player player, GuildRight right)
    {
        if (!Allows(player.UserSeq, right))
            throw new CallError(ERR_CODE_GUILD_NOT_STAFF);
    }

    /// <summary>Takes gold from the guild. Refuses the call if the guild has too little.</summary>
    public void Pay(long gold)
    {
        if (gold < 0 || gold > Gold)
            throw new CallError(ERR_CODE_GUILD_LACK_OF_GUILD_RESOURCE);
        Gold -= gold;
        TellChest("GUILD_GLD", Gold);
    }

    public void Earn(long gold = 0, long exp = 0)
    {
        (Gold, Exp) = (Gold + gold, Exp + exp);
        if (gold != 0)
            TellChest("GUILD_GLD", Gold);
        if (exp != 0)
            TellChest("GUILD_EXP", Exp);
    }

    void TellChest(string resource, long amount)
        => Tell(new("GUILD_RES_INFO_UPDATE", resource) { StringValue = $"{amount}" }, topic: $"{resource} {Seq}");

    /// <summary>Raises the guild's level by one, for this amount of experience and gold. Refuses the call if the guild
    /// has too little.</summary>
    public void Rise(int exp, long gold)
    {
        if (exp > Exp)
            throw new CallError(ERR_CODE_GUILD_LACK_OF_EXP);
        Pay(gold);
        Exp -= exp;
        Level++;
    }

    public void SetJoinType(string type)
    {
        JoinType = type;
        UpdateTakesMembers();
    }

    /// <summary>Makes another member the master. The previous master becomes an ordinary member.</summary>
    public void HandOver(long userSeq)
    {
        var next = Get(userSeq);
        (GivenBy, GivenAt) = (Master.UserSeq, Tx.Now);
        Master.Rank = 0;
        next.Rank = GuildMember.Master;
    }

    /// <summary>Sends a push message to all guild members who are online, except the player with the id
    /// `except`.</summary>
    public void Tell(Push push, string? topic = null, long except = 0)
    {
        foreach (var member in Members)
            if (member.UserSeq != except && Tx.FindPlayer(member.UserSeq) is { IsOnline: true } player)
                player.Push(push, topic);
    }

    /// <summary>Sends a push to the members who may answer requests to join.</summary>
    public void TellStaff(Push push)
    {
        foreach (var member in Members.Where(member => member.Rank > 0))
            Tx.GetPlayer(member.UserSeq).Push(push);
    }

    internal void UpdateTakesMembers() => TakesMembers = JoinType != InvitesOnly && !IsFull;
}
