using RC;

namespace Larkfield.LocalWorld;

/// <summary>Cheats for developers. They work only if the server was started with `--cheats`.</summary>
static class DeveloperCalls
{
    [Handler]
    static vesper.level_up_Cheat_res Raise(Call call)
    {
        var hero = Leader(call);
        call.Player.Grant(Goods.Exp(Experience.Needed(call.Tables, hero.Level) - hero.Exp), new("CHEAT"));
        return default;
    }

    [Handler]
    static vesper.level_down_Cheat_res Lower(Call call)
    {
        var hero = Leader(call);
        (hero.Level, hero.Exp) = (Math.Max(1, hero.Level - 1), 0);
        call.Player.RefreshSheet();
        return default;
    }

    static Hero Leader(Call call) => call.Player.MainHero ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    // Restarts a quest at its first step.
    [Handler]
    static vesper.reset_quest_Cheat_res Restart(Call call, int questIdx)
    {
        var quests = call.Player.Get<QuestLog>();
        if (!quests.Held.TryGetValue(questIdx, out var held))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        held.Begin(call.Now);
        call.Player.RefreshSheet();
        return default;
    }

    // Starts a siege immediately, without any guilds.
    [Handler]
    static vesper.enter_siege_Cheat_res Besiege(Call call)
    {
        const uint attackers = 2;
        var stage = call.Tables.Where((rk.Stage row) => row.STAGE_TYPE, "GUILD_SIEGE").First();
        var to = call.Player.Admit(stage.STAGE_IDX, camp: attackers);
        var battles = call.World.Battles;
        call.AfterReply(() => battles.OrderField(to.Server, field => field.Rules.Start()));
        return new() { _0 = to.StageIdx, _1 = to.Server, _2 = to.Level };
    }

    [Handler]
    static vesper.guild_rvr_match_cheat_res Enlist(Call call)
    {
        EnlistGuild(call);
        return default;
    }

    [Handler]
    static vesper.guild_rvr_match_cheat3_res EnlistAgain(Call call)
    {
        EnlistGuild(call);
        return default;
    }

    // A cheat that lets the player's guild take part in the realm battle without having applied.
    static void EnlistGuild(Call call)
    {
        if (call.LastWindow("GUILD_RVR") is { } battle)
            call.Player.OwnGuild().RealmBattleAt = battle.Start;
    }
}
