using System.Diagnostics;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Battle;

/// <summary>Base class for tests of the whole game: a real client connected to a local server. Both are advanced
/// together, first a step of the server, then the same time in the client. Time passes only in `Play`, so minutes of
/// play take seconds. `StartTest.Until` and `Click` advance only the client; use `PlayUntil` for anything that depends
/// on the field.</summary>
public abstract class PlayTest(bool draws = false) : StartTest(draws)
{
    const double StepSeconds = Larkfield.LocalWorld.Battle.Field.StepTime / 1000.0;

    // The longest time to wait for the server's messages before the client runs its next frame.
    static readonly TimeSpan Stall = TimeSpan.FromMilliseconds(100);

    // The number of server steps (50 ms each) between two actions of a doll.
    const int StepsBetweenThoughts = 5;

    int worldSteps;

    /// <summary>The player whose hero and connection the test checks.</summary>
    protected long UserSeq { get; set; }

    /// <summary>The number of client frames per server step.</summary>
    protected int FramesPerStep { get; set; } = 2;

    /// <summary>The player's hero on the server. Tests can read and change it between calls of `Play`.</summary>
    protected HeroUnit ServerHero
        => Server.Battles.HeroOf(UserSeq) ?? throw new InvalidOperationException("The hero is in no field.");

    protected bool IsInField => Server.Battles.HeroOf(UserSeq) is { IsLoading: false } hero
        && hero.Field.Stage.Idx == MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX
        && !LoadingController.GetActiveLoadingController();

    /// <summary>Whether the test interrupts connections. `Play` then doesn't wait for messages to arrive.</summary>
    protected bool IsWireDisturbed { get; set; }

    /// <summary>Whether the test holds back the reply to a call. `Play` then waits for all other messages, but not for
    /// replies.</summary>
    protected bool IsReplyHeldBack { get; set; }

    /// <summary>Whether the tutorial about equipment can appear during the test, after a lucky find. It pauses the fight
    /// and the quests until the test answers it, as `QuestPlayTest.PlayOn` does.</summary>
    protected virtual bool HasGearLesson => false;

    /// <summary>Signs in as a new player in one of the `StartingStates`, and returns when the hero stands in the field.
    /// For example, "meadow:103" starts in the meadow with hero 103.</summary>
    protected void Enter(string state = "meadow")
    {
        StartAs(state);
        PlayBothSides();
        if (!HasGearLesson)
            KeyValueStore.Set($"TUTORIAL_WEAR_{UserSeq}", "Y");
    }

    /// <summary>Stops the normal flow of time, so that it passes only in `Play`, and waits until the hero is in the
    /// field. Call it after the sign-in has begun.</summary>
    protected void PlayBothSides()
    {
        StopTime();
        PlayUntil(() => IsInField, "field");
    }

    /// <summary>Stops the normal flow of time, so that it passes only in `Play`.</summary>
    protected void StopTime()
    {
        Until(() => Session.vsession?.userInfo != null, "sign-in");
        UserSeq = Session.vsession!.userInfo!.USER_SEQ;
        Server.Battles.IsSteppedByHand = true;
        Server.Battles.Inspect(() => 0);   // waits until the server's own thread has finished its current step
        Server.Townsfolk.IsSteppedByHand = true;
    }

    /// <summary>Signs in with the same player again after a restart of the client, and waits until the hero is in the
    /// field.</summary>
    protected void SignInAgain()
    {
        Server.Battles.IsSteppedByHand = false;
        QuickStart.Begin(null, null);
        Until(() => !QuickStart.IsRunning || QuickStart.Fault != null, "game", seconds: 180);
        PlayBothSides();
    }

    /// <summary>Called before each server step of 50 ms. Tests can advance the clock and the dolls here.</summary>
    protected virtual void OnWorldStep() { }

    protected void Play(double seconds)
    {
        for (var steps = Math.Max(1, (int)Math.Round(seconds / StepSeconds)); steps > 0; steps--)
        {
            WaitForWire();
            OnWorldStep();
            if (++worldSteps % StepsBetweenThoughts == 0)
                Server.Townsfolk.Step();
            Server.Battles.Step();
            WaitForWire();
            Step(FramesPerStep, StepSeconds / FramesPerStep);
        }
    }

    /// <summary>Plays until the condition is true, or fails after this many seconds of game time. Loading a level takes
    /// real time, which doesn't count.</summary>
    protected void PlayUntil(Func<bool> isSo, string what, double seconds = 60)
    {
        var (start, most) = (Stopwatch.GetTimestamp(), Patience.Limit + TimeSpan.FromSeconds(seconds));
        for (var lastInField = start; !isSo();)
        {
            if (IsInField)
                (seconds, lastInField) = (seconds - StepSeconds, Stopwatch.GetTimestamp());
            else
                Thread.Sleep(2);
            Assert.True(seconds > 0, $"Still no {what}.");
            // Limit the real time too, because `seconds` counts only time in the field. Tests usually play ten times
            // faster than players, and even on a busy machine not slower.
            Assert.True(Stopwatch.GetElapsedTime(lastInField) < Patience.Limit
                && Stopwatch.GetElapsedTime(start) < most, $"Still no {what}, and hardly any time passes.");
            Play(StepSeconds);
        }
    }

    protected void Hold(Key key, double seconds)
    {
        Input.Post(new(InputKind.KeyDown, Key: key));
        Play(seconds);
        Input.Post(new(InputKind.KeyUp, Key: key));
        Play(StepSeconds);
    }

    /// <summary>The server's living monster of this kind that is nearest to the hero.</summary>
    protected MonsterUnit Nearest(int mobIdx) => ServerHero.Field.Units.OfType<MonsterUnit>()
        .Where(monster => monster.IsAlive && monster.Kind.Row.MOB_IDX == mobIdx).MinBy(ServerHero.GapTo)!;

    // Waits until both sides have processed all messages, all calls have been answered, and no asset is being loaded.
    void WaitForWire()
    {
        for (var start = Stopwatch.GetTimestamp(); !WaitShortly(IsWireEmpty, Stall);)
        {
            if (Stopwatch.GetElapsedTime(start) > 20 * Stall)
                return;   // give up, because the test may be delaying a message on purpose
            Step(1, 0.001);
        }
    }

    // Waits briefly for a condition. The other side usually needs only 0.1 ms, but `SpinWait.SpinUntil` would soon
    // sleep for whole milliseconds.
    static bool WaitShortly(Func<bool> isSo, TimeSpan limit)
    {
        const double awakeMilliseconds = 2;
        var spin = new SpinWait();
        for (var start = Stopwatch.GetTimestamp(); !isSo();)
        {
            var waited = Stopwatch.GetElapsedTime(start);
            if (waited > limit)
                return false;
            spin.SpinOnce(sleep1Threshold: waited.TotalMilliseconds < awakeMilliseconds ? -1 : 20);
        }
        return true;
    }

    bool IsWireEmpty()
    {
        if (IsWireDisturbed || MainDataManager.socketManager is { IsProcessingReconnect: true })
        {
            // Reconnecting takes real time. The game's must not pass faster, or the messages of minutes would pile up. This
            // method is called twice in each step.
            Thread.Sleep(IsWireDisturbed ? 1 : Larkfield.LocalWorld.Battle.Field.StepTime / 2);
            return true;
        }
        if (Bundles.IsReading)
            return false;
        if (Session.vsession is { } session && (session.OpenCalls > 0 && !IsReplyHeldBack
            || Server.Api.FramesSentTo(UserSeq) is { } frames && frames != session.FramesRead))
            return false;
        // No battle message is on its way if the client and the battle server have counted the same bytes.
        return KBattleNetConnect.Newest is not { } client || Server.Battles.TrafficOf(UserSeq) is not var (server, received, sent)
            || server != MainDataManager.BattleServerId || received == client.BytesSent && sent == client.BytesDecoded;
    }
}
