using Larkfield.LocalWorld.Battle;

namespace Larkfield.LocalWorld;

/// <summary>What is saved about a player's battles, such as the last open field and the penalty for a free
/// revival.</summary>
[Saved("battle")]
public sealed class BattleState : PlayerState
{
    /// <summary>The Unix time in seconds at which the penalty for a free revival ends.</summary>
    public long PenaltyUntil;

    /// <summary>Whether the hero has died in a stage with channels and wasn't revived there. Entering the next field
    /// then counts as a free revival.</summary>
    public bool HasFallen;

    /// <summary>The town or open field where the main hero was last; 0 if there is none yet.</summary>
    public int LastOpenField;

    /// <summary>Whether the player has just changed heroes and must now enter the new hero's last field.</summary>
    public bool IsOnWayBack;

    /// <summary>Whether the player has signed in and not yet entered a field.</summary>
    public bool HasJustSignedIn;
}

/// <summary>The place to which a player moves. `Server` is the id of the field, and `Level` the name of the stage's
/// level.</summary>
public readonly record struct Whereabouts(int StageIdx, uint Server, int Channel, string? Level);

/// <summary>Raised when the player is allowed to enter a stage, before his hero arrives there. `Player.Channel` is
/// already the channel in that stage.</summary>
public sealed record Admitted(int StageIdx) : Deed;

/// <summary>Asked while the main hero's sheet is built, which holds all that the battles need to know about the hero.
/// A feature that affects the hero's stats, skill levels, talents, looks or quest steps adds its part. When that part
/// changes later, the feature calls `player.RefreshSheet()`.</summary>
public sealed record SheetWanted(Hero Hero, StatSums Sums) : Question
{
    public Dictionary<int, int> SkillLevels { get; } = [];
    public HashSet<int> Talents { get; } = [];

    /// <summary>Items that the hero's model shows in addition to its own gear.</summary>
    public List<int> ExtraLooks { get; } = [];

    /// <summary>Functions that change the completed hero sheet, for example `sheet => sheet with { Title = 7
    /// }`.</summary>
    public List<Func<HeroSheet, HeroSheet>> Changes { get; } = [];
}

/// <summary>Lets transactions change running battles. The changes take effect after the commit.</summary>
public static class BattleOrders
{
    /// <summary>The length in seconds of the penalty after a free revival.</summary>
    public const int PenaltyTime = 180;

    /// <summary>Allows the player to enter a stage. `channel` 0 stands for any channel with free space, and `camp` 0
    /// for the player's own camp.</summary>
    public static Whereabouts Admit(this Player player, int stageIdx, int channel = 0, Spot? spot = null, uint camp = 0,
        uint server = 0, long beside = 0)
    {
        var (tx, battles) = (player.Tx, player.Tx.World.Battles);
        var stage = tx.World.Places.Find(stageIdx) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (channel == 0)
            channel = Places.ChooseChannel(player, stage) ?? throw new CallError(ERR_CODE_CHANNEL_FULL);
        if (channel < 1 || channel > Math.Max(1, stage.DEFAULT_CHANNEL_COUNT))
            throw new CallError(ERR_CODE_CHANNEL_NOT_EXIST);
        if (!Places.HasRoom(player, stage, channel))
            throw new CallError(ERR_CODE_CHANNEL_FULL);
        NoteDeath(player);
        if (player.Get<BattleState>() is { HasFallen: true } state)
            (state.HasFallen, state.PenaltyUntil) = (false, tx.Now + PenaltyTime);
        (player.Stage, player.Channel) = (stageIdx, channel);
        player.Get<BattleState>().HasJustSignedIn = false;
        if (stage.FIELD_TYPE == "MMO" && stage.STAGE_TYPE == "NORMAL")
            player.Get<BattleState>().LastOpenField = stageIdx;
        if (server == 0)
            server = stage.FIELD_TYPE is "MMO" or null ? Places.BattleServer(stageIdx, channel) : battles.NewPrivateId();
        if (battles.Content is { } content && player.MainHero != null)
        {
            var (sheet, until) = (SheetOf(player, content), player.Get<BattleState>().PenaltyUntil);
            int? seed = tx.World.HasSeed ? tx.Chance.NextSeed() : null;
            camp = camp != 0 ? camp : Realms.CampIn(player, stage);
            tx.AfterCommit(() => battles.Issue(new(server, stageIdx, (HeroSheet)sheet.Value!)
            {
                Spot = spot, Camp = camp, Beside = beside, PenaltyUntil = until,
            }, content, seed));
        }
        player.Did(new Admitted(stageIdx));
        return new(stageIdx, server, channel, stage.FIELD_NAME);
    }

    /// <summary>Whether the player's dungeon or match is still running, and he hasn't given it up. If so, he returns to it
    /// after signing in again.</summary>
    internal static bool HasRunningFight(this Player player)
        => player.Tx.World.Places.Find(player.Stage) is { } stage && Gates.HasOwnDoor(stage)
            && player.Tx.World.Battles is var battles && battles.ServerOf(player.UserSeq) is var server
            && battles.IsUndecided(server) && !player.HasGivenUp(server);

    /// <summary>Returns the running fight of a player who has just signed in again, or null. The hero continues at the
    /// same position with the same health.</summary>
    internal static Whereabouts? ReturnToFight(this Player player)
    {
        var state = player.Get<BattleState>();
        if (!state.HasJustSignedIn || !player.HasRunningFight())
            return null;
        state.HasJustSignedIn = false;
        return new(player.Stage, player.Tx.World.Battles.ServerOf(player.UserSeq), player.Channel,
            player.Tx.World.Places.Find(player.Stage)!.FIELD_NAME);
    }

    /// <summary>Tells the client to move to another stage. Only for moves that the client hasn't requested
    /// itself.</summary>
    public static void PushZone(this Player player, Whereabouts to) => player.Push(new("MOVE_ZONE")
    {
        LongValue = to.Server, IntValue = to.StageIdx, IntValue2 = to.Channel, StringValue = to.Level,
    });

    /// <summary>Sends the player to the first town, and removes the hero from the current field even if the client
    /// doesn't react.</summary>
    public static void SendToTown(this Player player)
    {
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        player.PushZone(player.Admit(Places.FirstTown));
        player.Tx.AfterCommit(() => battles.Expel(userSeq));
    }

    /// <summary>Tells the field that the main hero's stats, skills, looks or quest steps have changed.</summary>
    public static void RefreshSheet(this Player player)
    {
        var battles = player.Tx.World.Battles;
        if (battles.ServerOf(player.UserSeq) == 0 || battles.Content is not { } content || player.MainHero == null)
            return;
        var sheet = SheetOf(player, content);
        player.Tx.AfterCommit(() => battles.ChangeSheet((HeroSheet)sheet.Value!), key: (player.UserSeq, typeof(HeroSheet)));
    }

    /// <summary>Calls `order` with the player's hero after the current transaction has been committed. Does nothing if
    /// the hero isn't in any stage then.</summary>
    public static void Order(this Player player, Action<HeroUnit> order)
    {
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        player.Tx.AfterCommit(() => battles.Order(userSeq, order));
    }

    /// <summary>Whether the hero is dead and the player hasn't chosen a revival yet.</summary>
    public static bool IsDead(this Player player) => player.Tx.World.Battles.IsDead(player.UserSeq);

    /// <summary>Revives the hero on the spot and lifts its penalty. If `isFree`, revives it at its camp's start and with
    /// a penalty instead. The caller must check `IsDead` and charge the price.</summary>
    public static void Revive(this Player player, bool isFree)
    {
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        player.Tx.AfterCommit(() => battles.Revive(userSeq, atStart: isFree));
        player.Get<BattleState>().HasFallen = false;
        SetPenalty(player, isFree ? player.Tx.Now + PenaltyTime : 0);
    }

    public static bool HasPenalty(this Player player) => player.Get<BattleState>().PenaltyUntil > player.Tx.Now;

    public static void LiftPenalty(this Player player) => SetPenalty(player, 0);

    static void SetPenalty(Player player, long until)
    {
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        player.Get<BattleState>().PenaltyUntil = until;
        player.Tx.AfterCommit(() => battles.SetPenalty(userSeq, until));
    }

    // Returns the data of the main hero that the battle server needs. It is collected at the end of the transaction,
    // once for all changes.
    static Lazy<object?> SheetOf(Player player, BattleContent content)
    {
        var heroSeq = player.MainHero!.Seq;
        return player.Tx.Conclude((typeof(HeroSheet), heroSeq), () =>
        {
            HeroSheet? sheet = null;
            player.DoAs(heroSeq, () => sheet = MakeSheet(player, content));
            return sheet;
        });
    }

    static HeroSheet MakeSheet(Player player, BattleContent content)
    {
        var hero = player.MainHero!;
        var parts = player.Ask(new SheetWanted(hero, content.BaseSums(hero.HeroIdx)));
        var row = player.Tx.Tables.Find<rk.Hero>(hero.HeroIdx) ?? new();
        var sheet = HeroSheet.Plain(content, player.UserSeq, player.Name, hero.HeroIdx, hero.Level, parts.Sums,
            parts.SkillLevels.GetValueOrDefault, parts.Talents) with
        {
            HeroSeq = hero.Seq,
            Gear = [row.DEFAULT_WEAPON_IDX, row.DEFAULT_BODY_IDX, row.DEFAULT_HAND_IDX, row.DEFAULT_LEG_IDX],
        };
        return parts.Changes.Aggregate(sheet, (changed, change) => change(changed));
    }

    [OnDeed]
    static void Grow(Player player, LevelReached deed)
    {
        if (deed.Hero.IsLeader && deed.Level == deed.Hero.Level)
            player.RefreshSheet();
    }

    [OnDeed]
    static void LeaveField(Player player, SignedOut deed) => LeaveField(player);

    // Removes the player's hero from his last field, because the previous client may have disappeared without signing
    // out.
    [OnDeed]
    static void LeaveOldField(Player player, SignedIn deed)
    {
        LeaveField(player);
        var state = player.Get<BattleState>();
        state.HasJustSignedIn = true;
        // The computer's clock may have been ahead when the penalty began.
        state.PenaltyUntil = Math.Min(state.PenaltyUntil, player.Tx.Now + PenaltyTime);
    }

    [OnDeed]
    static void Forget(Player player, StayedAway deed) => Forget(player);

    [OnDeed]
    static void Fall(Player player, Died deed) => NoteDeath(player);

    // Saves that the hero is dead. Asks the battle server for the current state, because `Died` arrives with a delay
    // and the hero may have been revived already.
    static void NoteDeath(Player player)
    {
        if (player.IsDead() && player.Tx.World.Places.Find(player.Stage)?.FIELD_TYPE == "MMO")
            player.Get<BattleState>().HasFallen = true;
    }

    // Removes the hero from its field. The player keeps the ticket for a dungeon or match, because its entry was paid
    // for.
    static void LeaveField(Player player)
    {
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        if (player.Tx.World.Places.Find(player.Stage) is { } stage && Gates.HasOwnDoor(stage))
            player.Tx.AfterCommit(() => battles.Expel(userSeq));
        else
            Forget(player);
    }

    static void Forget(Player player)
    {
        NoteDeath(player);
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        player.Tx.AfterCommit(() => battles.Forget(userSeq));
    }
}
