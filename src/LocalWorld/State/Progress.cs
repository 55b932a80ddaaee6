namespace Larkfield.LocalWorld;

/// All that the world remembers of its players. Handlers change it as they please; the store writes it down.
public sealed class Progress
{
    public long LastSeq { get; set; } = 1000;
    public List<Player> Players { get; set; } = [];

    /// A new key for a player, hero, item or mail.
    public long NextSeq() => ++LastSeq;

    public Player? Find(long userSeq) => Players.Find(p => p.UserSeq == userSeq);
}

/// A player's life on one of the worlds.
public sealed class Player
{
    public long UserSeq { get; set; }

    /// The publisher's account; it may have a player on every world.
    public string Pid { get; set; } = "";
    public int WorldId { get; set; }
    public string Name { get; set; } = "";

    /// Unix seconds, as are all times here.
    public long CreatedAt { get; set; }
    public long LastLoginAt { get; set; }
    public long LastLogoutAt { get; set; }

    public int Level { get; set; } = 1;
    public int Exp { get; set; }

    /// What the player has turned down: "REJECT_PARTY", "REJECT_GUILD", "REJECT_WHISPER".
    public HashSet<string> Options { get; set; } = [];

    /// Amount by code, such as "GLD" and "GEM".
    public SortedDictionary<string, long> Resources { get; set; } = [];
    public List<Hero> Heroes { get; set; } = [];

    /// The hero that is played.
    public long LeaderSeq { get; set; }
    public List<Item> Items { get; set; } = [];
    public List<Mail> Mails { get; set; } = [];
}

public sealed class Hero
{
    public long Seq { get; set; }
    public int HeroIdx { get; set; }
    public int Level { get; set; } = 1;
    public int Exp { get; set; }
}

public sealed class Item
{
    public long Seq { get; set; }
    public int ItemIdx { get; set; }
    public int Count { get; set; } = 1;

    /// The hero that wears it; 0 when it lies in the bag.
    public long HeroSeq { get; set; }
}

public sealed class Mail
{
    public long Seq { get; set; }
    public string Title { get; set; } = "";
    public string Text { get; set; } = "";
    public long SentAt { get; set; }
    public bool Received { get; set; }
}
