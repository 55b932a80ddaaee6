using rk;

namespace Larkfield.LocalWorld;

static class PlaceCalls
{
    public static readonly Dictionary<string, CallHandler> Table = new()
    {
        ["user.enter_lobby"] = call => Enter(call, call.World.Places.Lobby, (stage, server, channel) => [true, false, stage.STAGE_IDX, server, channel, stage.FIELD_NAME]),
        ["user.enter_field"] = call => Enter(call, call.Int(0), (stage, server, channel) => [true, false, server, channel, stage.FIELD_NAME]),
        ["user.enter_guild"] = call => throw new CallError(Errors.NoGuild),
        ["user.change_channel"] = call => Enter(call, call.Int(0), (stage, server, channel) => [true, server, channel, stage.FIELD_NAME], call.Int(1)),
        ["user.get_channel_info"] = call => [Places.Crowd(call.Progress, call.Int(0), call.Int(1))],
        ["user.get_recommend_channel_list"] = ListChannels,
        ["user.get_field"] = call => [call.Player.Stage],
        ["user.warp_to"] = Warp,
        ["user.follow_enter"] = Follow,
    };

    static Stage Find(Call call, int stageIdx) => call.World.Places.Find(stageIdx) ?? throw new CallError(Errors.BadArguments);

    static object?[] Enter(Call call, int stageIdx, Func<Stage, uint, int, object?[]> reply, int channel = 1)
    {
        var stage = Find(call, stageIdx);
        if (channel < 1 || channel > Math.Max(1, stage.DEFAULT_CHANNEL_COUNT))
            throw new CallError(Errors.BadArguments);
        (call.Player.Stage, call.Player.Channel) = (stageIdx, channel);
        return reply(stage, Places.BattleServer(stageIdx, channel), channel);
    }

    static object?[] ListChannels(Call call)
    {
        var count = Math.Max(1, Find(call, call.Int(0)).DEFAULT_CHANNEL_COUNT);
        return [Enumerable.Range(1, count).Select(n => new ChannelInfo { CHANNEL_NUM = n, USER_COUNT = Places.Crowd(call.Progress, call.Int(0), n) }).ToArray(), count];
    }

    static object?[] Warp(Call call)
    {
        var isSame = call.Player.Stage == call.Int(0);
        return Enter(call, call.Int(0), (stage, server, channel) => [true, false, isSame, server, channel, stage.FIELD_NAME], isSame ? call.Player.Channel : 1);
    }

    /// The move itself is pushed.
    static object?[] Follow(Call call)
    {
        if (call.Progress.Find(call.Long(0)) is not { Stage: not 0 } leader || leader.WorldId != call.Player.WorldId)
            throw new CallError(Errors.NoSuchPlayer);
        return Enter(call, leader.Stage, (stage, server, channel) =>
        {
            call.World.Push(new("MOVE_ZONE") { LongValue = server, IntValue = stage.STAGE_IDX, IntValue2 = channel, StringValue = stage.FIELD_NAME }, call.Player.UserSeq);
            return [true, false, stage.STAGE_IDX, server, channel, stage.FIELD_NAME];
        }, leader.Channel);
    }
}
