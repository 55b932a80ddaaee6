namespace Larkfield.LocalWorld;

public sealed record Slept : Deed;

/// <summary>Sleeping at the inn moves the world's clock, so that nobody has to wait for a day or for a time of the
/// hour.</summary>
static class Inn
{
    // In place of a minute to wake at.
    const int WholeDay = 60;

    // The client reads the time only when it signs in, so the sleeper is sent to the title.
    [Handler(Script = "inn.sleep__lua__")]
    static string Sleep(Call call, [Between(0, WholeDay)] int wakeAt)
    {
        if (call.All<Player>().Where(p => p.IsOnline).ToList()
            .Exists(other => other.UserSeq != call.UserSeq && call.Find<Doll>(other.UserSeq) == null))   // dolls don't mind
            return """{"refusal":"다른 손님이 깨어 있는 동안에는 잠들 수 없습니다."}""";
        var minutes = wakeAt == WholeDay ? 24 * 60 : 60 - (call.Time.Minute - wakeAt + 60) % 60;
        call.MoveClock(TimeSpan.FromMinutes(minutes));
        call.Player.Did(new Slept());
        var (world, userSeq) = (call.World, call.UserSeq);
        call.AfterReply(() => world.Push(new("OP_KICKED", "잘 잤나요? 시간이 흘렀습니다. 다시 들어와 주세요."), userSeq));
        return "{}";
    }
}
