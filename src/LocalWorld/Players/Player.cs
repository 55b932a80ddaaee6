namespace Larkfield.LocalWorld;

/// <summary>A player on one of the game's worlds, with identity and location. Nearly every call loads this class, so
/// features shouldn't add data here, but in their own `PlayerState`.</summary>
[Saved("players")]
[Index(nameof(Pid))]
[Index(nameof(WorldId), nameof(NameKey))]
[Index(nameof(IsOnline), nameof(Stage), nameof(Channel))]
public sealed class Player : Entity
{
    // How many seconds a player can be without a connection before others no longer wait for him.
    const int LostAfter = 20;

    public long UserSeq => Seq;

    /// <summary>The name of the account at the publisher. An account can have one player on each world.</summary>
    public string Pid { get; init; } = "";
    public int WorldId { get; init; }

    public string Name
    {
        get;
        set => (field, NameKey) = (value, value.ToUpperInvariant());
    } = "";

    /// <summary>The name in upper case, for searches that ignore case.</summary>
    public string NameKey { get; private set; } = "";

    /// <summary>When the player was created, in Unix seconds. Like all saved times, it uses the world's
    /// clock.</summary>
    public long CreatedAt { get; init; }
    public long LastLoginAt { get; private set; }
    public long LastLogoutAt { get; private set; }
    public bool IsOnline { get; private set; }

    /// <summary>Whether the player is online and hasn't lost the connection.</summary>
    public bool IsPresent => IsOnline && !Tx.World.Api.IsAway(UserSeq);

    /// <summary>Whether the player has been without a connection for so long that his client seems to have crashed. Others then
    /// needn't wait for him.</summary>
    internal bool IsLost => Tx.World.Api.IsAway(UserSeq, LostAfter);

    /// <summary>The level of the account. Each hero has its own level in addition.</summary>
    public int Level { get; set; } = 1;
    public int Exp { get; set; }
    public int VipLevel { get; set; }
    public int AchievementLevel { get; set; }
    public int AchievementExp { get; set; }

    /// <summary>What the player doesn't want to receive: party invitations ("REJECT_PARTY"), guild invitations
    /// ("REJECT_GUILD") or private messages ("REJECT_WHISPER").</summary>
    public HashSet<string> Options { get; } = [];

    /// <summary>The player's heroes. Use `AddHero` to add one.</summary>
    public List<Hero> Heroes { get; } = [];

    /// <summary>The player's current or last stage; 0 before he enters the first field.</summary>
    public int Stage { get; set; }
    public int Channel { get; set; } = 1;

    /// <summary>The hero that the player currently plays, or null if he hasn't chosen one yet.</summary>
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

    /// <summary>Returns the same state as `Get`, but only for reading. This is faster, but changes aren't
    /// saved.</summary>
    public T Read<T>() where T : PlayerState, new() => Tx.Documents.Read<T>(UserSeq);
    public T Read<T>(Hero hero) where T : HeroState, new() => Tx.Documents.Read<T>(hero.Seq);

    /// <summary>Returns the player's own hero with this key, which comes from the client. Throws an error if the player
    /// has no such hero.</summary>
    public Hero Hero(long heroSeq)
        => Heroes.Find(hero => hero.Seq == heroSeq) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    public Hero AddHero(int heroIdx)
    {
        var hero = new Hero { Seq = Tx.Add(new HeroOwner { UserSeq = UserSeq }).Seq, HeroIdx = heroIdx };
        Heroes.Add(hero);
        return hero;
    }

    /// <summary>Sends a push message to the player's client after the transaction has been committed. If there are
    /// several messages with the same `topic`, only the last one is sent.</summary>
    public void Push(Push push, string? topic = null)
    {
        var world = Tx.World;
        Tx.AfterCommit(() => world.Push(push, UserSeq), topic == null ? null : (UserSeq, topic));
    }

    /// <summary>Raises an event: calls all its `[OnDeed]` listeners immediately, in the current transaction.</summary>
    public void Did(Deed deed) => Tx.World.Features.Tell(this, deed);

    /// <summary>Returns the question after all its `[Answers]` methods have had it.</summary>
    public T Ask<T>(T question) where T : Question
    {
        Tx.World.Features.Tell(this, question);
        return question;
    }

    internal void GoOnline()
    {
        (IsOnline, LastLoginAt) = (true, Tx.Now);
        Absences.End(this);
        Did(new SignedIn());
    }

    /// <summary>Marks the player as offline. `isReplaced` means that he is signing in with another client at the same
    /// time.</summary>
    internal void GoOffline(bool isReplaced = false)
    {
        (IsOnline, LastLogoutAt) = (false, Tx.Now);
        Absences.Begin(this);
        Did(new SignedOut(isReplaced));
    }

    /// <summary>Signs out all players who are still saved as online, for example after the server has
    /// crashed.</summary>
    internal static void SignOutAll(Transaction tx)
        => tx.All<Player>().Where(p => p.IsOnline).ToList().ForEach(p => p.GoOffline());

    // Stores which player a hero belongs to. Has the same `Seq` as the hero.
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

    /// <summary>The hero's level. To change it together with `Exp`, call `player.Grant(Goods.Exp(n))`.</summary>
    public int Level { get; set; } = 1;

    /// <summary>The experience gained since the hero reached the current level.</summary>
    public int Exp { get; set; }
}
