using Larkfield.LocalWorld;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Follows the progress of a player's quests through push messages, as the real client does.</summary>
sealed class ToldCounts : IDisposable
{
    readonly BareClient client;
    readonly Dictionary<string, int> counts = [];

    public ToldCounts(LocalWorldServer world, long userSeq, string pid)
        => client = new BareClient(world).Open().SignIn(userSeq, pid);

    /// <summary>Processes all push messages since the last call.</summary>
    public void Listen()
    {
        client.Ask("quest.get_user_quest", "[false]");
        foreach (var push in client.Pushes)
            if (push.TryGetProperty("Type", out var type) && type.GetString() == "QUEST_CONDITION_UPDATE")
            {
                var (key, count) = (push.GetProperty("Msg").GetString()!, push.GetProperty("IntValue").GetInt32());
                if (count == 0 || count > counts.GetValueOrDefault(key))
                    counts[key] = count;
            }
        client.Pushes.Clear();
        client.Acknowledge();
    }

    public bool IsMet(int heroIdx, QuestProgress held, rk.QuestCondition row) => counts.GetValueOrDefault(
        $"{heroIdx}_{held.Type}_{held.QuestIdx}_{held.Order}_{row.CONDITION_TYPE}_{row.CONDITION_VALUE}") >= row.GOAL;

    public void Dispose() => client.Dispose();
}
