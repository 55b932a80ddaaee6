namespace Larkfield.LocalWorld;

/// <summary>A player on one of the worlds of the world list: who they are and where. Nearly every call loads it, so
/// features add nothing here; they keep their own `PlayerState`.</summary>
[Saved("players")]
[Index(nameof(Pid))]
[Index(nameof(WorldId), nameof(NameKey))]
[Index(nameof(IsOnline), nameof(Stage), nameof(Channel))]
public sealed class Player : Entity
{
    public long UserSeq => Seq;

    /// <summary>The name of the publisher's account, which may have one player on each world.</summary>
    public string Pid { get; init; } = "";
    public int WorldId { get; init; }

    public string Name
    {
        get;
        set => (field, NameKey) = (value, value.ToUpperInvariant());
    } = "";

    /// <summary>The name without its letter case, to search by.</summary>
    public string NameKey { get; private set; } = "";

    /// <summary>When the player was created, in Unix seconds of the world's clock, as are all saved times.</summary>
    public long CreatedAt { get; init; }
    public long LastLoginAt { get; private set; }
    public long LastLogoutAt { get; private set; }
    public bool IsOnline { get; private set; }

    /// <summary>The level of the account; heroes have their own.</summary>
    public int Level { get; set; } = 1;
    public int Exp { get; set; }
    public int VipLevel { get; set; }
    public int AchievementLevel { get; set; }
    public int AchievementExp { get; set; }

    /// <summary>What the player refuses to get: "REJECT_PARTY" and "REJECT_GUILD" invitations, "REJECT_WHISPER"
    /// messages.</summary>
    public HashSet<string> Options { get; } = [];

    /// <summary>The player's heroes. `AddHero` adds one.</summary>
    public List<Hero> Heroes { get; } = [];

    /// <summary>The stage in which the player is or was last; 0 before the first field.</summary>
    public int Stage { get; set; }
    public int Channel { get; set; } = 1;

    /// <summary>The hero whom the player plays; null before the player has chosen one.</summary>
    public Hero? MainHero => Heroes.Find(hero => hero.IsLeader);

    public static List<Player> OfAccount(Transaction tx, string pid) => tx.All<Player>().Where(p => p.Pid == pid).ToList();

    public static Player? Named(Transaction tx, int worldId, string name)
    {
        var key = name.ToUpperInvariant();
        return tx.All<Player>().Where(p => p.WorldId == worldId && p.NameKey == key).FirstOrDefault();
    }

    public static Player? OfHero(Transaction tx, long heroSeq)
        => tx.Find<HeroOwner>(heroSeq) is { } owner ? tx.FindPlayer(owner.UserSeq) : null;

    public T Get<T>() where T : PlayerState, new() => Tx.Documents.State<T>(UserSeq);
    public T Get<T>(Hero hero) where T : HeroState, new() => Tx.Documents.State<T>(hero.Seq);

    /// <summary>Returns what `Get` does, but only to read from: it's quicker, and changes would be lost.</summary>
    public T Read<T>() where T : PlayerState, new() => Tx.Documents.Read<T>(UserSeq);
    public T Read<T>(Hero hero) where T : HeroState, new() => Tx.Documents.Read<T>(hero.Seq);

    /// <summary>Returns one of the player's own heroes, by a key from the client. Refuses the call for any other
    /// key.</summary>
    public Hero Hero(long heroSeq)
        => Heroes.Find(hero => hero.Seq == heroSeq) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    public Hero AddHero(int heroIdx)
    {
        var hero = new Hero { Seq = Tx.Add(new HeroOwner { UserSeq = UserSeq }).Seq, HeroIdx = heroIdx };
        Heroes.Add(hero);
        return hero;
    }

    /// <summary>Sends a push to the player's client after the commit. Of several pushes with one `topic` only the last
    /// is sent.</summary>
    public void Push(Push push, string? topic = null)
    {
        var world = Tx.World;
        Tx.AfterCommit(() => world.Push(push, UserSeq), topic == null ? null : (UserSeq, topic));
    }

    /// <summary>Tells every `[OnDeed]` listener, at once and in this transaction.</summary>
    public void Did(Deed deed) => Tx.World.Features.Tell(this, deed);

    internal void GoOnline()
    {
        (IsOnline, LastLoginAt) = (true, Tx.Now);
        Absences.End(this);
        Did(new SignedIn());
    }

    /// <summary>`isReplaced`: the player signs in with another client at this moment.</summary>
    internal void GoOffline(bool isReplaced = false)
    {
        (IsOnline, LastLogoutAt) = (false, Tx.Now);
        Absences.Begin(this);
        Did(new SignedOut(isReplaced));
    }

    /// <summary>Signs out the players who are still saved as online, as after a crash of the world.</summary>
    internal static void SignOutAll(Transaction tx)
        => tx.All<Player>().Where(p => p.IsOnline).ToList().ForEach(p => p.GoOffline());

    // Says whose a hero is. Its own key is the hero's.
    [Saved("hero_owners")]
    sealed class HeroOwner : Entity
    {
        public long UserSeq { get; init; }
    }
}

public sealed class Hero
{
    public long Seq { get; init; }
    public int HeroIdx { get; init; }
    public bool IsLeader { get; set; }

    /// <summary>The hero's level, which rises with `Exp`. `player.Grant(Goods.Exp(n))` changes both.</summary>
    public int Level { get; set; } = 1;

    /// <summary>The experience since the hero has reached its level.</summary>
    public int Exp { get; set; }
}
