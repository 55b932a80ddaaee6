using RC;
using rk;

namespace Larkfield.LocalWorld;

/// Moving between stages and their channels.
static class PlaceCalls
{
    /// Where a player has gone, as the replies tell it.
    readonly record struct Place(int StageIdx, uint Server, int Channel, string? Level);

    [Handler]
    static user.enter_lobby_res EnterLobby(Call call)
    {
        var to = Enter(call, call.World.Places.Lobby);
        return new() { _0 = true, _2 = to.StageIdx, _3 = to.Server, _4 = to.Channel, _5 = to.Level };
    }

    [Handler]
    static user.enter_field_res EnterField(Call call, int stageIdx)
    {
        var to = Enter(call, stageIdx);
        return new() { _0 = true, _2 = to.Server, _3 = to.Channel, _4 = to.Level };
    }

    [Handler]
    static user.enter_guild_res EnterGuildTown(Call call) => throw new CallError(ERR_CODE_GUILD_NOT_IN_GUILD);

    [Handler]
    static user.change_channel_res ChangeChannel(Call call, int stageIdx, int channel)
    {
        var to = Enter(call, stageIdx, channel);
        return new() { _0 = true, _1 = to.Server, _2 = to.Channel, _3 = to.Level };
    }

    [Handler]
    static user.get_channel_info_res CountCrowd(Call call, int stageIdx, int channel)
        => new() { _0 = Places.Crowd(call, stageIdx, channel) };

    [Handler]
    static user.get_recommend_channel_list_res ListChannels(Call call, int stageIdx)
    {
        var channels = Enumerable.Range(1, Math.Max(1, Find(call, stageIdx).DEFAULT_CHANNEL_COUNT))
            .Select(n => new ChannelInfo { CHANNEL_NUM = n, USER_COUNT = Places.Crowd(call, stageIdx, n) }).ToArray();
        return new() { _0 = channels, _1 = channels.Length };
    }

    [Handler]
    static user.get_field_res TellField(Call call) => new() { _0 = call.Player.Stage };

    [Handler]
    static user.warp_to_res Warp(Call call, int stageIdx)
    {
        var isSame = call.Player.Stage == stageIdx;
        var to = Enter(call, stageIdx, isSame ? call.Player.Channel : 1);
        return new() { _0 = true, _2 = isSame, _3 = to.Server, _4 = to.Channel, _5 = to.Level };
    }

    /// The move itself is pushed.
    [Handler]
    static user.follow_enter_res Follow(Call call, long leaderSeq)
    {
        if (call.FindPlayer(leaderSeq) is not { Stage: not 0 } leader || leader.WorldId != call.Player.WorldId)
            throw new CallError(ERR_CODE_USER_NO_INFO);
        var to = Enter(call, leader.Stage, leader.Channel);
        call.Player.Push(new("MOVE_ZONE")
        {
            LongValue = to.Server,
            IntValue = to.StageIdx,
            IntValue2 = to.Channel,
            StringValue = to.Level,
        });
        return new() { _0 = true, _2 = to.StageIdx, _3 = to.Server, _4 = to.Channel, _5 = to.Level };
    }

    static Stage Find(Call call, int stageIdx)
        => call.World.Places.Find(stageIdx) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    static Place Enter(Call call, int stageIdx, int channel = 1)
    {
        var stage = Find(call, stageIdx);
        if (channel < 1 || channel > Math.Max(1, stage.DEFAULT_CHANNEL_COUNT))
            throw new CallError(ERR_CODE_CHANNEL_NOT_EXIST);
        (call.Player.Stage, call.Player.Channel) = (stageIdx, channel);
        return new(stageIdx, Places.BattleServer(stageIdx, channel), channel, stage.FIELD_NAME);
    }
}
