using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Server calls that move players between stages and channels.</summary>
static class PlaceCalls
{
    // Sends the player to the town or open field where he was last. If he is already there, sends him to the first town
    // instead, and from the first town to the lobby.
    [Handler]
    static user.enter_lobby_res EnterLobby(Call call)
    {
        Gates.MustMayGoHome(call.Player);
        MissedWhispers.SendAgain(call.Player);   // A client that was just started makes this call first.
        if (Prologue.StageOf(call.Player) is not 0 and var night)
            return To(call.Player.Admit(night));
        if (call.Player.ReturnToFight() is { } fight)
        {
            if (call.Player.Match() == null)   // otherwise, the client first asks for the match
                StageGains.TellAgain(call);
            return To(fight);
        }
        var battles = call.Player.Get<BattleState>();
        var last = battles.LastOpenField != 0 ? battles.LastOpenField : Places.FirstTown;
        var isOnWayBack = battles.IsOnWayBack;
        battles.IsOnWayBack = false;
        if (!isOnWayBack && call.Player.Stage == last && call.World.Battles.ServerOf(call.UserSeq) != 0)
            last = last == Places.FirstTown ? 0 : Places.FirstTown;
        var isOpen = call.Tables.Find<Stage>(last) is { } stage && Places.ChooseChannel(call.Player, stage) != null;
        return To(call.Player.Admit(isOpen ? last : call.World.Places.Lobby));

        static user.enter_lobby_res To(Whereabouts to)
            => new() { _0 = true, _2 = to.StageIdx, _3 = to.Server, _4 = to.Channel, _5 = to.Level };
    }

    [Handler]
    static user.enter_field_res EnterField(Call call, int stageIdx, int questIdx)
    {
        // Before the other checks: a player who is called to a match may leave any fight, or he would lose the match.
        if (Matches.AdmitToMatch(call.Player, stageIdx) is { } match)
            return new() { _0 = true, _1 = HasQuestIn(call.Player, stageIdx), _2 = match.Server, _3 = match.Channel, _4 = match.Level };
        Gates.MustMayGoHome(call.Player);
        if (Gates.Ask(call.Player, Find(call, stageIdx), questIdx) is not { IsGranted: true } way)
            throw new CallError(ERR_CODE_COMMON_ENTER_LEVEL_ERROR);
        var to = call.Player.Admit(stageIdx, camp: way.Camp, server: way.Server);
        return new() { _0 = true, _1 = HasQuestIn(call.Player, stageIdx), _2 = to.Server, _3 = to.Channel, _4 = to.Level };
    }

    // Whether the player has a quest in a stage. If so, the client reloads its quests, and may automatically start the
    // first one there.
    static bool HasQuestIn(Player player, int stageIdx)
        => player.Get<QuestLog>().OpenSteps.Any(step => step.PROCESS_TYPE == "STAGE" && step.LOC_TARGET_IDX == stageIdx);

    [Handler]
    static user.change_channel_res ChangeChannel(Call call, int stageIdx, int channel)
    {
        if (stageIdx != call.Player.Stage || !Gates.MayTravelTo(call.Player, stageIdx))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (channel == 0 || Find(call, stageIdx).DEFAULT_CHANNEL_COUNT == 0)
            throw new CallError(ERR_CODE_CHANNEL_NOT_EXIST);
        Gates.MustMayLeave(call.Player);
        var to = call.Player.Admit(stageIdx, channel);
        return new() { _0 = true, _1 = to.Server, _2 = to.Channel, _3 = to.Level };
    }

    [Handler]
    static user.get_channel_info_res CountCrowd(Call call, int stageIdx, int channel)
        => channel >= 1 && channel <= Math.Max(1, Find(call, stageIdx).DEFAULT_CHANNEL_COUNT)
            ? new() { _0 = Places.Crowd(call, stageIdx, channel) }
            : throw new CallError(ERR_CODE_CHANNEL_NOT_EXIST);

    [Handler]
    static user.get_recommend_channel_list_res ListChannels(Call call, int stageIdx)
    {
        var companions = call.Player.Companions().Where(other => other.IsOnline && other.Stage == stageIdx)
            .ToLookup(other => other.Channel, other => other.UserSeq);
        var channels = Enumerable.Range(1, Math.Max(1, Find(call, stageIdx).DEFAULT_CHANNEL_COUNT))
            .Select(n => new ChannelInfo
            {
                CHANNEL_NUM = n, USER_COUNT = Places.Crowd(call, stageIdx, n), PARTY_USER_LIST = [.. companions[n]],
            }).ToArray();
        return new() { _0 = channels, _1 = channels.Length };
    }

    [Handler]
    static user.get_field_res TellField(Call call) => new() { _0 = call.Player.Stage };

    // Teleports the hero next to a party member, an NPC or a monster. The teleport begins after the reply, because the
    // client must get the reply before the message that the teleport has ended.
    [Handler]
    static user.warp_to_res Warp(Call call, int stageIdx, int npcIdx, int mobIdx, long targetSeq)
    {
        var (player, battles) = (call.Player, call.World.Battles);
        if (player.IsDead())
            throw new CallError(ERR_CODE_COMMON_IN_BATTLE);
        if (!Gates.MayTravelTo(player, stageIdx) || Gates.HasOwnDoor(Find(call, stageIdx)))
            throw new CallError(ERR_CODE_CANNOT_TELEPORT_CURRENT_AREA);
        if (targetSeq != 0 && !player.Companions().Any(companion => companion.UserSeq == targetSeq))
            throw new CallError(ERR_CODE_PARTY_NO_MEMBER);
        Gates.MustMayLeave(player);
        // A companion may be in another channel. With 0, the hero may enter any.
        var channel = call.FindPlayer(targetSeq) is { } companion && companion.Stage == stageIdx ? companion.Channel : 0;
        var userSeq = player.UserSeq;
        // The last condition is false if a portal has just admitted the player, but his hero is still in the old field.
        var isSame = player.Stage == stageIdx && (channel == 0 || channel == player.Channel)
            && battles.Inspect(() => battles.HeroOf(userSeq)?.Field.Stage.Idx == stageIdx);
        var spot = WarpSpot(call, stageIdx, npcIdx, mobIdx);
        var feather = call.Tables.Where((rk.Item row) => row.ITEM_TYPE, "TELEPORT")
            .FirstOrDefault(row => player.CanPay(Goods.Item(row.ITEM_IDX)));
        player.Pay(feather != null
            ? Goods.Item(feather.ITEM_IDX)
            : new(call.Tables.Setting("COST_TYPE_TELEPORT") ?? "", call.Tables.Number("COST_TELEPORT")));
        var to = isSame ? new(stageIdx, battles.ServerOf(userSeq), player.Channel, Find(call, stageIdx).FIELD_NAME)
            : player.Admit(stageIdx, channel, spot, beside: targetSeq);
        call.AfterReply(() => battles.Order(userSeq,
            hero => hero.Warp(isSame ? Battle.BattleServer.SpotBeside(targetSeq, hero.Field) ?? spot : null)));
        return new() { _0 = true, _2 = isSame, _3 = to.Server, _4 = to.Channel, _5 = to.Level, _6 = feather != null };
    }

    // Lets a player follow his party leader into a field. A push message makes the client go there.
    [Handler]
    static user.follow_enter_res Follow(Call call, long leaderSeq)
    {
        if (call.FindPlayer(leaderSeq) is not { IsOnline: true, Stage: not 0 } leader)
            throw new CallError(ERR_CODE_USER_NO_INFO);
        if (Find(call, leader.Stage).FIELD_TYPE == "ID" || !Gates.MayFollowTo(call.Player, leader.Stage))
            throw new CallError(ERR_CODE_PARTY_FOLLOW_UNFOLLOWABLE_STAGE);
        if (!call.Player.Companions().Contains(leader))
            throw new CallError(ERR_CODE_PARTY_NO_MEMBER);
        Gates.MustMayLeave(call.Player);
        var to = call.Player.Admit(leader.Stage, leader.Channel, beside: leaderSeq);
        call.Player.PushZone(to);
        return new() { _0 = true, _2 = to.StageIdx, _3 = to.Server, _4 = to.Channel, _5 = to.Level };
    }

    static Stage Find(Call call, int stageIdx)
        => call.World.Places.Find(stageIdx) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    // Returns the position in front of an NPC or a monster's first spawn point. If neither is found, returns the start
    // of the stage.
    static Battle.Spot? WarpSpot(Call call, int stageIdx, int npcIdx, int mobIdx)
    {
        const float npcDistance = 2, monsterDistance = 8;
        if (call.World.Battles.Content?.Stages.GetValueOrDefault(stageIdx) is not { } stage)
            return null;
        if (stage.Npcs.FirstOrDefault(stand => stand.Npc.NPC_IDX == npcIdx) is { } npc)
            return InFrontOf(npc.Spot, npcDistance);
        return stage.Spawns.FirstOrDefault(spawn => spawn.MOB_IDX == mobIdx) is { } found
            ? InFrontOf(stage.SpotOf(found.SPOT_NAME), monsterDistance) : stage.StartOf(camp: 1);

        static Battle.Spot InFrontOf(Battle.Spot spot, float metres)
            => new(spot.Position + Battle.Flat.Direction(spot.Heading) * metres, spot.Heading + MathF.PI);
    }
}
