using System.Text.Json;
using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>A realm battle between two guilds. After a server restart, it begins anew if it wasn't decided, and else stays
/// over.</summary>
[Saved("realm_battles")]
public sealed class RealmBattle : Entity
{
    /// <summary>The scheduled start of the battle, in Unix seconds.</summary>
    public long Window { get; init; }
    public long[] Guilds { get; init; } = [0, 0];
    public int[] Scores { get; init; } = [0, 0];
    public uint Server { get; init; }

    /// <summary>The result: 1 if the first guild has won, 2 for the second, 0 for a draw. Null during the
    /// battle.</summary>
    public int? Winner { get; set; }

    /// <summary>Whether the battlefield is closed. It stays open for a while after the battle, so that the winners can
    /// fight a boss.</summary>
    public bool IsClosed { get; set; }
}

// The guild's application for realm battles, and its results.
public sealed partial class Guild
{
    /// <summary>The start of the battle for which the guild last applied, in Unix seconds.</summary>
    public long RealmBattleAt { get; set; }

    /// <summary>The numbers of realm battles won, drawn and lost.</summary>
    public int[] RealmBattles { get; private set; } = [0, 0, 0];
}

static class RealmBattles
{
    // Indexes of `Guild.RealmBattles`.
    const int Won = 0, Drawn = 1, Lost = 2;

    const string Kind = "GUILD_RVR", ApplyKey = "GUILD_RVR_APPLY", EnterKey = "GUILD_RVR_ENTER";

    [Handler]
    static guild.load_guild_rvr_info_res Count(Call call)
        => call.Player.Guild()?.RealmBattles is [var won, var drawn, var lost] ? new() { _0 = won, _1 = drawn, _2 = lost } : default;

    // Returns whether the guild has applied for a battle. Stays true until that battle ends.
    [Handler]
    static guild.load_guild_rvr_apply_info_res TellApplication(Call call)
        => new() { _0 = call.Player.Guild() is { } guild && HasApplied(guild) };

    static bool HasApplied(Guild guild) => guild.RealmBattleAt > guild.Tx.Now
        || guild.Tx.LastWindow(Kind) is { } battle && battle.Start == guild.RealmBattleAt && battle.Holds(guild.Tx.Now);

    /// <summary>Registers the player's guild for the next realm battle. Throws a `CallError` outside the hours for
    /// registration, or if the player is neither master nor sub-master.</summary>
    internal static void Apply(Player player)
    {
        var guild = player.OwnGuild();
        if (!guild.Allows(player.UserSeq, GuildRight.ApplyForBattle))
            throw new CallError(ERR_CODE_GUILD_NOT_MANAGER);
        if (!player.Tx.IsOpen(ApplyKey))
            throw new CallError(ERR_CODE_GUILD_RVR_NOT_APPLY_TIME);
        guild.RealmBattleAt = player.Tx.LastWindow(ApplyKey)!.Value.End;
    }

    // Admits a player to the guild's battle. When the first member enters, `Join` chooses the opponent.
    [Answers]
    static void Lead(Player player, EntryWanted request)
    {
        if (request.Stage.STAGE_TYPE != Kind)
            return;
        var (tx, guild) = (player.Tx, player.OwnGuild());
        if (!HasApplied(guild))
            throw new CallError(ERR_CODE_GUILD_RVR_NOT_APPLY);
        if (!tx.IsOpen(EnterKey))
            throw new CallError(ERR_CODE_GUILD_RVR_NOT_APPLY_TIME);
        var battle = Find(guild) ?? Join(guild);
        if (battle.Winner != null)
            // The client's text for this code is about sieges.
            throw new CallError(ERR_CODE_GUILD_ALREADY_HAVE_RESULT, "이번 길드 전장은 이미 끝났습니다.");
        if (player.Read<GuildMembership>().WasPaidFor(Kind, battle.Window))
            throw new CallError(ERR_CODE_GUILD_ALREADY_HAVE_RESULT, "이번 길드 전장은 다른 길드에서 이미 치렀습니다.");
        var side = Array.IndexOf(battle.Guilds, guild.Seq);
        (request.IsGranted, request.Server, request.Camp) = (true, battle.Server, (uint)side + 1);
    }

    internal static RealmBattle? Find(Guild guild) => guild.Tx.LastWindow(Kind) is { } window
        ? guild.Tx.All<RealmBattle>().ToList().Find(battle => battle.Window == window.Start && battle.Guilds.Contains(guild.Seq))
        : null;

    // Creates the guild's battle against a guild that has also applied, or else against a guild of dolls.
    static RealmBattle Join(Guild guild)
    {
        var (tx, window) = (guild.Tx, guild.Tx.LastWindow(Kind)!.Value.Start);
        foreach (var past in tx.All<RealmBattle>().ToList().Where(battle => battle.Window != window))
            tx.Remove(past);
        var all = tx.All<Guild>().Where(other => other.WorldId == guild.WorldId).ToList();
        var rival = all.Where(other => other != guild && Find(other) == null
                && (other.RealmBattleAt == window || other.IsLedByDoll()))
            .OrderBy(other => other.RealmBattleAt != window)
            // In a guild that people have left there may be only one doll.
            .ThenByDescending(other => Math.Min(other.Members.Count, GuildBattleDolls.MostASide))
            .ThenBy(other => Math.Abs(other.Level - guild.Level)).FirstOrDefault();
        if (rival != null)
            rival.RealmBattleAt = window;
        return tx.Add(new RealmBattle
        {
            Window = window, Guilds = [guild.Seq, rival?.Seq ?? 0], Server = tx.World.Battles.NewPrivateId(),
        });
    }

    [OnDeed]
    static void Tell(Player player, TeamScored deed)
    {
        if (Find(player.Tx, deed.Server) is not { } battle)
            return;
        var side = (int)deed.Camp - 1;
        (battle.Scores[side], battle.Scores[1 - side]) = (deed.Own, deed.Rival);
        battle.IsClosed |= deed.IsLast;
        TellState(player, battle);
    }

    [OnDeed]
    static void Settle(Player player, StageEnded deed)
    {
        if (Find(player.Tx, deed.Server) is not { } battle)
            return;
        var side = (int)deed.Camp - 1;
        if (battle.Winner == null)
        {
            battle.Winner = deed.Result.Number switch { 1 => side + 1, 0 => 0, _ => 2 - side };
            for (var i = 0; i < 2; i++)
                if (player.Tx.Find<Guild>(battle.Guilds[i]) is { } guild)
                    guild.RealmBattles[battle.Winner == 0 ? Drawn : battle.Winner == i + 1 ? Won : Lost]++;
        }
        var idx = player.Tx.Tables.Where((Pvp row) => row.PVP_TYPE, Kind).FirstOrDefault()?.PVP_IDX;
        var rows = player.Tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE), ("PVP", $"{idx}"));
        if (player.Get<GuildMembership>().TakePrizeOf(Kind, battle.Window))
            foreach (var row in rows.Where(row => row.SYSTEM_KEY == deed.Result.Number))
                player.Grant(Goods.From(row, player.MainHero?.Level ?? 1), new("GUILD_BATTLE"), WhenFull.Mail);
        TellState(player, battle);
    }

    static RealmBattle? Find(Transaction tx, uint server) => tx.All<RealmBattle>().ToList().Find(battle => battle.Server == server);

    static void TellState(Player player, RealmBattle battle)
    {
        var (first, second) = (player.Tx.Find<Guild>(battle.Guilds[0]), player.Tx.Find<Guild>(battle.Guilds[1]));
        player.Push(new("GUILD_RVR_INFO")
        {
            StringValue = JsonSerializer.Serialize(new GuildRvrInfo
            {
                GUILD_RVR1 = Side(0), GUILD_RVR2 = Side(1), GUILD_NAME1 = first?.Name ?? "", GUILD_NAME2 = second?.Name ?? "",
            }, Json.Wire),
        });

        GuildRvrRecord Side(int side) => new()
        {
            GUILD_SEQ = battle.Guilds[side], MATCH_GUILD_SEQ = battle.Guilds[1 - side], BATTLE_KEY = $"{battle.Seq}",
            C_AT = battle.Window, SCORE = battle.Scores[side], IS_WORKOVER = battle.IsClosed,
            STATUS = battle.Winner switch { null => "", 0 => "DRAW", var winner => winner == side + 1 ? "WIN" : "LOSE" },
        };
    }
}
