using System.Text.Json;
using RC;

namespace Larkfield.LocalWorld;

static class MatchCalls
{
    // Describes the player's current match. `channel` must be the channel of this match, or empty. The reply is empty if the
    // match has been cancelled meanwhile, because the client also hears that, and shows it.
    [Handler]
    static match.get_match_info_res Describe(Call call, string channel)
    {
        if (call.Player.Match() is not { } match || channel != "" && match.Channel != channel)
            return default;
        var parties = match.Teams.Select((team, side) =>
        {
            var party = PartyCalls.Record(call, team);
            (party.PARTY_ID, party.CAMP) = ($"{match.Channel}-{side}", (int)match.Plan.FirstCamp + side);
            party.STAGE_IDX = match.Plan.StageIdx;
            if (team.Select(call.GetPlayer).Select(Guilds.Guild).FirstOrDefault(guild => guild != null) is { } guild)
                // In a guild war, each side has the name and emblem of its guild.
                (party.PARTY_NAME, party.EMBLEM_IDX) = (guild.Name, guild.Emblem);
            return party;
        });
        if (channel == "")
            StageGains.TellAgain(call);
        // A client that was started again continues to count from here. It will hear once more that the hero lies dead.
        var (kills, deaths) = call.World.Battles.RivalRecord(call.UserSeq, match.Server);
        return new()
        {
            _0 = JsonSerializer.Serialize(new rk.MatchInfo
            {
                ModeType = match.Plan.Type, ModeIdx = match.Plan.Idx, Data = JsonSerializer.Serialize(parties, Json.Wire),
                PointData = $"{kills},{deaths}",
            }, Json.Wire),
        };
    }

    [Handler]
    static match.get_result_res TellResult(Call call, string key)
    {
        var report = call.Player.Get<StageReport>();
        if (report.Number == 0 || $"{report.Number}" != key)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        (report.IsRead, report.ReadAt) = (true, call.Now);
        return new() { _0 = report.Text };
    }

    [Handler]
    static dungeon.cancel_dungeon_res CancelDungeon(Call call, int idx) => new() { _0 = Cancel(call, "DUNGEON", idx) };

    [Handler]
    static dungeon.enter_dungeon_res EnterDungeon(Call call) => new() { _0 = call.Player.EnterMatch("DUNGEON") };

    [Handler]
    static dungeon.ready_dungeon_res TellDungeonReady(Call call) => new() { _0 = call.Player.ReadyForMatch() };

    [Handler]
    static raid.cancel_raid_res CancelRaid(Call call, int idx) => new() { _0 = Cancel(call, "RAID", idx) };

    [Handler]
    static raid.enter_raid_res EnterRaid(Call call) => new() { _0 = call.Player.EnterMatch("RAID") };

    [Handler]
    static raid.ready_raid_res TellRaidReady(Call call) => new() { _0 = call.Player.ReadyForMatch() };

    [Handler]
    static pvp.cancel_pvp_res CancelDuel(Call call, int idx) => new() { _0 = Cancel(call, "PVP", idx) };

    [Handler]
    static pvp.enter_pvp_res EnterDuel(Call call) => new() { _0 = call.Player.EnterMatch("PVP") };

    [Handler]
    static pvp.ready_pvp_res TellDuelReady(Call call) => new() { _0 = call.Player.ReadyForMatch() };

    static bool Cancel(Call call, string type, int idx)
    {
        call.Player.CancelMatch(type, idx);
        return true;
    }
}
