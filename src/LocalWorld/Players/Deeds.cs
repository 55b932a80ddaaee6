namespace Larkfield.LocalWorld;

/// <summary>Something that a player did or met with. A feature reports it with `player.Did(deed)`, and quests,
/// achievements and events count it. A feature declares its own kinds in its own folder.</summary>
public abstract record Deed;

/// <summary>Marks `static void Name(Player player, SomeDeed deed)`, which hears every deed of that class and its
/// subclasses. It runs inside the deed's transaction, so by throwing it undoes all of it. Don't rely on an order among
/// listeners.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class OnDeedAttribute : Attribute;

/// <summary>Reported for a new player, who already has heroes and money. Features then add what else a new player
/// gets.</summary>
public sealed record PlayerCreated(bool ChoosesHero) : Deed;

public sealed record SignedIn : Deed;

/// <summary>`IsReplaced`: the player signs in with another client at this moment, as after a crash of the
/// program.</summary>
public sealed record SignedOut(bool IsReplaced) : Deed;

public sealed record Paid(Goods Goods) : Deed;
public sealed record Gained(Goods Goods, Origin Origin) : Deed;

/// <summary>A hero has reached a level. Comes once for each level, also when a hero gains several at a time.</summary>
public sealed record LevelReached(Hero Hero, int Level) : Deed;

public sealed record Killed(int MobIdx, int StageIdx) : Deed;
