namespace Larkfield.LocalWorld;

/// <summary>Base class of events about something that a player did or experienced. Features raise them with
/// `player.Did(deed)`, and others, such as quests and achievements, count them. Each feature declares its own events in
/// its own folder.</summary>
public abstract record Deed;

/// <summary>Base class of questions that a feature puts to all others by `player.Ask(question)`. They answer by changing
/// it, or refuse by throwing a `CallError`.</summary>
public abstract record Question;

/// <summary>Marks a method `static void Name(Player player, SomeDeed deed)` as a listener for this class of deeds and
/// its subclasses. It runs in the same transaction, so throwing an exception undoes the whole transaction. The order of
/// listeners isn't defined.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class OnDeedAttribute : Attribute;

/// <summary>The same as `[OnDeed]` for a `Question`.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class AnswersAttribute : Attribute;

/// <summary>Raised for a new player, who already has heroes and money. Features can then add further initial
/// items.</summary>
public sealed record PlayerCreated(bool ChoosesHero) : Deed;

public sealed record SignedIn : Deed;

/// <summary>The player has signed out. `IsReplaced` means that he is signing in with another client at the same time,
/// for example after a crash.</summary>
public sealed record SignedOut(bool IsReplaced) : Deed;

/// <summary>The player has lost the connection, or has it back. He stays signed in meanwhile, so that he can continue at
/// the same place.</summary>
public sealed record PresenceChanged(bool IsAway) : Deed;

public sealed record Paid(Goods Goods) : Deed;
public sealed record Gained(Goods Goods, Origin Origin) : Deed;

/// <summary>A hero has reached a level. If a hero gains several levels at once, this is raised for each one.</summary>
public sealed record LevelReached(Hero Hero, int Level) : Deed;

public sealed record Killed(int MobIdx, int StageIdx) : Deed;
