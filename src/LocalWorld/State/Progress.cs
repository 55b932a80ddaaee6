using System.Text.Json.Serialization;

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
    public int VipLevel { get; set; }
    public int AchievementLevel { get; set; }
    public int AchievementExp { get; set; }

    /// What the player has turned down: "REJECT_PARTY", "REJECT_GUILD", "REJECT_WHISPER".
    public HashSet<string> Options { get; set; } = [];

    /// Amount by code, such as "GLD" and "GEM".
    public SortedDictionary<string, long> Resources { get; set; } = [];
    public List<Hero> Heroes { get; set; } = [];
    public List<Item> Items { get; set; } = [];
    public List<Mail> Mails { get; set; } = [];
    public List<Acquaintance> Acquaintances { get; set; } = [];

    /// Where the player is, or was last; 0 before the first field.
    public int Stage { get; set; }
    public int Channel { get; set; } = 1;

    /// Not written down: after a crash of the world nobody is there.
    [JsonIgnore] public bool IsOnline { get; set; }

    /// The hero who is played; none before the player has chosen.
    [JsonIgnore] public Hero? MainHero => Heroes.Find(hero => hero.IsLeader);
}

public sealed class Hero
{
    public long Seq { get; set; }
    public int HeroIdx { get; set; }
    public bool IsLeader { get; set; }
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
    public long ChangedAt { get; set; }
}

/// A mail with its attachment. It goes when that is taken out, or when its time is over.
public sealed class Mail
{
    public long Seq { get; set; }

    /// A text, or a code for which the client has one.
    public string Text { get; set; } = "";
    public string From { get; set; } = "";

    /// The person of the world who writes; 0 for others.
    public int FromNpc { get; set; }

    /// "ITEM", or the code of a resource. `Value` is then the item or the amount.
    public string Attachment { get; set; } = "";
    public int Value { get; set; }
    public int Count { get; set; } = 1;

    /// The only hero who may take it; 0 for all.
    public int ForHero { get; set; }
    public long SentAt { get; set; }
    public long ClosesAt { get; set; }
}

/// How a person of the world feels about a hero.
public sealed class Acquaintance
{
    public int HeroIdx { get; set; }
    public int NpcIdx { get; set; }
    public int Rank { get; set; }
    public int Exp { get; set; }
}
