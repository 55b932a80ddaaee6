namespace Larkfield.LocalWorld;

/// <summary>Lets the owl sleep after the last fight of the story. His raid opens again when the story has reached the
/// first morning.</summary>
static class SleepingOwl
{
    // The hero fights the owl in the second step of this quest. After that, he brings him a blanket and goes home.
    const int GoodNight = 1017, StepAfterFight = 3, Raid = 1104;

    // Refuses players for whom the owl sleeps, unless they accompany others who may fight him. Dolls don't wake him.
    [Answers]
    static void Check(Player player, MatchWanted wanted)
    {
        var friends = player.Companions().Where(friend => player.Tx.Find<Doll>(friend.UserSeq) == null);
        if (wanted.Plan.StageIdx == Raid && IsAsleepFor(player) && friends.All(IsAsleepFor))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "그믐이 하품을 합니다. 겨루기는 그만하고 이야기를 이어 가세요.");
    }

    static bool IsAsleepFor(Player player) => player.Get<QuestLog>().Held.GetValueOrDefault(GoodNight)
        is { Status: QuestLog.Open, Order: >= StepAfterFight };
}
