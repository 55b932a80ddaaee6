using rk;
using RC;

namespace Larkfield.LocalWorld;

static class QuestCalls
{
    [Handler]
    static quest.get_user_quest_res List(Call call, bool isFirst)
    {
        var log = call.Player.Get<QuestLog>();
        return new() { _0 = [.. log.Listed.Select(held => Record(call, held))], _1 = [.. log.Rewarded] };
    }

    [Handler]
    static quest.get_user_quest_by_hero_idx_res ListOfHero(Call call, long heroIdx)
    {
        var log = call.Player.Get<QuestLog>();
        return new() { _0 = [.. log.Listed.Select(held => Record(call, held))], _1 = [.. log.Rewarded] };
    }

    static UserQuest Record(Call call, QuestProgress held) => new()
    {
        USER_SEQ = call.UserSeq, BEF_RS_AT = Morning.BeginOfDay(call),
        QUEST_IDX = held.QuestIdx, QUEST_ORDER = held.Order, QUEST_TYPE = held.Type,
        QUEST_STATUS = held.Status, S_AT = held.StartedAt,
    };

    [Handler]
    static quest.load_quest_condition_res TellCounts(Call call, int questIdx, int order)
    {
        var log = call.Player.Get<QuestLog>();
        log.TellCounts(questIdx, order);
        // Replace lost quest items here, because the client makes this call whenever it shows the quest, and after a
        // change of hero.
        log.ReplaceTools(questIdx);
        return new() { _0 = true };
    }

    [Handler]
    static quest.check_have_quest_res TellHeld(Call call, int questIdx, int order)
    {
        call.Player.Get<QuestLog>().TellCounts(questIdx, order);
        return new() { _0 = true };
    }

    [Handler]
    static quest.quest_done_res Finish(Call call, int questIdx, int order)
    {
        call.Player.Get<QuestLog>().Finish(questIdx, order);
        return new() { _0 = true };
    }

    [Handler]
    static quest.quest_receive_reward_res TakeReward(Call call, int questIdx, int order)
    {
        call.Player.Get<QuestLog>().TakeReward(questIdx, order);
        return new() { _0 = true };
    }

    [Handler]
    static quest.recieve_quest_res Accept(Call call, int questIdx, int order)
    {
        call.Player.Get<QuestLog>().Accept(questIdx);
        return new() { _0 = true };
    }

    [Handler]
    static quest.give_up_quest_res GiveUp(Call call, int questIdx)
    {
        call.Player.Get<QuestLog>().GiveUp(questIdx);
        return new() { _0 = true };
    }

    [Handler]
    static quest.reset_quest_by_stage_exit_res Leave(Call call, int stageIdx)
    {
        if (stageIdx != call.Player.Stage)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        call.Player.Get<QuestLog>().Leave(stageIdx);
        return new() { _0 = true };
    }

    [Handler]
    static quest.send_share_quest_done_res Share(Call call, int questIdx, int order)
    {
        call.Player.Get<QuestLog>().Share(questIdx, order);
        return new() { _0 = true };
    }
}
