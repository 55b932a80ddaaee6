namespace Larkfield.LocalWorld;

public sealed record Slept : Deed;

/// <summary>Lets a player sleep at the inn, which moves the world's clock forward if nobody else uses the world. Players
/// thus don't have to wait for the next day or a certain time.</summary>
static class Inn
{
    // The value of `wakeAt` for a sleep of 24 hours at the inn. Lower values are the minute of the hour at which the
    // player wakes up.
    const int WholeDay = 60;

    // Returns the reason why the player's sleep doesn't move the clock, or null if it does. Time may only be skipped while no
    // other real player uses the world, because others would miss limited-time events.
    static string? Refusal(Call call)
    {
        const int guestStays = 7 * 24 * 3600;
        if (call.World.IsShared)
            return "여럿이 함께하는 월드의 시간은 혼자 건너뛸 수 없습니다.";
        var others = call.All<Player>().ToList().FindAll(other => (other.IsOnline || other.LastLogoutAt > call.Now - guestStays)
            // dolls don't count
            && other.Pid != call.Player.Pid && call.Find<Doll>(other.UserSeq) == null);
        return others.Exists(other => other.IsOnline) ? "다른 손님이 깨어 있는 동안에는 시간을 건너뛸 수 없습니다."
            : others.Count > 0 ? "요 며칠 다른 손님이 다녀갔습니다. 그분의 시간까지 흘려보낼 수는 없습니다."
            : null;
    }

    // Moves the world's clock forward. The client reads the time only at login, so it is sent back to the title screen.
    [Handler(Script = "inn.sleep__lua__")]
    static string Sleep(Call call, [Between(0, WholeDay)] int wakeAt)
    {
        call.Player.Did(new Slept());   // An errand asks for a night at the inn, also where the clock can't move.
        if (Refusal(call) is { } refusal)
            return $$"""{"refusal":"{{refusal}}\n그래도 잠은 푹 주무셨네요."}""";
        var minutes = wakeAt == WholeDay ? 24 * 60 : 60 - (call.Time.Minute - wakeAt + 60) % 60;
        call.MoveClock(TimeSpan.FromMinutes(minutes));
        var (world, userSeq) = (call.World, call.UserSeq);
        call.AfterReply(() => world.Push(new("OP_KICKED", "잘 잤나요? 시간이 흘렀습니다. 다시 들어와 주세요."), userSeq));
        return "{}";
    }
}
