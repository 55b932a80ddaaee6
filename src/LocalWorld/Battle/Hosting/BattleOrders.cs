using Larkfield.LocalWorld.Battle;

namespace Larkfield.LocalWorld;

/// <summary>What is saved of a player's battles.</summary>
[Saved("battle")]
public sealed class BattleState : PlayerState
{
    /// <summary>When the penalty of a free revival ends, in Unix seconds.</summary>
    public long PenaltyUntil;

    /// <summary>Whether the hero has died in a stage with channels and wasn't revived there. Its next entry into any
    /// field is then a free revival.</summary>
    public bool HasFallen;

    /// <summary>The last town or open field that the main hero was in; 0 before the first.</summary>
    public int LastOpenField;

    /// <summary>Whether the player has changed heroes and is about to go to `LastOpenField`, where the new hero was
    /// last. It may be the present stage.</summary>
    public bool IsOnWayBack;

    /// <summary>Whether the player has signed in and entered no field since.</summary>
    public bool HasJustSignedIn;
}

/// <summary>The stage, field and channel to which a player goes, as replies and pushes name them.</summary>
public readonly record struct Whereabouts(int StageIdx, uint Server, int Channel, string? Level);

/// <summary>The player has got a ticket for a stage. `Player.Channel` is the channel there.</summary>
public sealed record Admitted(int StageIdx) : Deed;

/// <summary>The main hero's sheet is being made. A feature that gives a hero stats, skill levels, talents, looks or
/// quest steps listens with [OnDeed], adds its part here, and calls `player.RefreshSheet()` whenever that part
/// changes.</summary>
public sealed record SheetWanted(Hero Hero, StatSums Sums) : Deed
{
    public Dictionary<int, int> SkillLevels { get; } = [];
    public HashSet<int> Talents { get; } = [];

    /// <summary>Items that the hero's model shows in addition to its own gear.</summary>
    public List<int> ExtraLooks { get; } = [];

    /// <summary>Changes that are applied to the finished sheet, as `sheet => sheet with { Title = 7 }`.</summary>
    public List<Func<HeroSheet, HeroSheet>> Changes { get; } = [];
}

/// <summary>What a transaction can order in the battles. Fields get the orders after the commit.</summary>
public static class BattleOrders
{
    /// <summary>Seconds of penalty after a free revival.</summary>
    public const int PenaltyTime = 180;

    /// <summary>Gives the player a ticket for a stage. For a stage without channels a new field is made, unless
    /// `server` is the id of one that others share. Channel 0 picks one that has room, camp 0 the camp that the player
    /// belongs to there.</summary>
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
            var (sheet, seed, until) = (SheetOf(player, content), tx.Chance.NextSeed(), player.Get<BattleState>().PenaltyUntil);
            camp = camp != 0 ? camp : Realms.CampIn(player, stage);
            tx.AfterCommit(() => battles.Issue(new(server, stageIdx, (HeroSheet)sheet.Value!)
            {
                Spot = spot, Camp = camp, Beside = beside, PenaltyUntil = until,
            }, content, seed));
        }
        player.Did(new Admitted(stageIdx));
        return new(stageIdx, server, channel, stage.FIELD_NAME);
    }

    /// <summary>Whether the dungeon or match that the player has entered still runs. Who starts the program again comes
    /// back into it, so a sign-in must not end what belongs to it.</summary>
    internal static bool HasRunningFight(this Player player)
        => player.Tx.World.Places.Find(player.Stage) is { } stage && Gates.HasOwnDoor(stage)
            && player.Tx.World.Battles is var battles && battles.IsUndecided(battles.ServerOf(player.UserSeq));

    /// <summary>Returns the running fight of a player who has just signed in again, or null. The hero goes on with its
    /// wounds where it was.</summary>
    internal static Whereabouts? ReturnToFight(this Player player)
    {
        var state = player.Get<BattleState>();
        if (!state.HasJustSignedIn || !player.HasRunningFight())
            return null;
        state.HasJustSignedIn = false;
        return new(player.Stage, player.Tx.World.Battles.ServerOf(player.UserSeq), player.Channel,
            player.Tx.World.Places.Find(player.Stage)!.FIELD_NAME);
    }

    /// <summary>Tells the client to go to another stage. For moves that it hasn't asked for by a call.</summary>
    public static void PushZone(this Player player, Whereabouts to) => player.Push(new("MOVE_ZONE")
    {
        LongValue = to.Server, IntValue = to.StageIdx, IntValue2 = to.Channel, StringValue = to.Level,
    });

    /// <summary>Sends the player to the first town, and takes it out of its present field whatever its client
    /// does.</summary>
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

    /// <summary>Calls `order` with the player's hero after the commit, if the hero is in a field by then.</summary>
    public static void Order(this Player player, Action<HeroUnit> order)
    {
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        player.Tx.AfterCommit(() => battles.Order(userSeq, order));
    }

    /// <summary>Whether the hero is dead and waits for the player to choose a revival.</summary>
    public static bool IsDead(this Player player) => player.Tx.World.Battles.IsDead(player.UserSeq);

    /// <summary>Revives the hero on the spot or, if `isFree`, at its camp's start and with the penalty. The caller
    /// checks `IsDead` and takes the price.</summary>
    public static void Revive(this Player player, bool isFree)
    {
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        player.Tx.AfterCommit(() => battles.Revive(userSeq, atStart: isFree));
        player.Get<BattleState>().HasFallen = false;
        if (isFree)
            SetPenalty(player, player.Tx.Now + PenaltyTime);
    }

    public static bool HasPenalty(this Player player) => player.Get<BattleState>().PenaltyUntil > player.Tx.Now;

    public static void LiftPenalty(this Player player) => SetPenalty(player, 0);

    static void SetPenalty(Player player, long until)
    {
        var (battles, userSeq) = (player.Tx.World.Battles, player.UserSeq);
        player.Get<BattleState>().PenaltyUntil = until;
        player.Tx.AfterCommit(() => battles.SetPenalty(userSeq, until));
    }

    // The sheet of the hero who is the main one now, as it will be at the end of the transaction. All features take
    // part in making one, so a call that changes much makes only one.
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
        var parts = new SheetWanted(hero, content.BaseSums(hero.HeroIdx));
        player.Did(parts);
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

    // The player's last client may have gone without a sign-out.
    [OnDeed]
    static void LeaveOldField(Player player, SignedIn deed)
    {
        LeaveField(player);
        player.Get<BattleState>().HasJustSignedIn = true;
    }

    [OnDeed]
    static void Forget(Player player, StayedAway deed) => Forget(player);

    [OnDeed]
    static void Fall(Player player, Died deed) => NoteDeath(player);

    // Saves that the hero is dead. It asks the battles, as `Died` comes a moment late, when the hero may have been
    // revived already.
    static void NoteDeath(Player player)
    {
        if (player.IsDead() && player.Tx.World.Places.Find(player.Stage)?.FIELD_TYPE == "MMO")
            player.Get<BattleState>().HasFallen = true;
    }

    // Takes the hero out of its field. It can come back to a dungeon or match, whose entry was paid.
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
