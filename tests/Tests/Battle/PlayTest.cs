using System.Diagnostics;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Battle;

/// <summary>The whole game against a local world over the real socket, with both sides stepped together: a step of the
/// world, then as much time in the client. No time passes but in `Play`, so minutes of a hunt take seconds.
/// `StartTest.Until` and `Click` move the client only; use `PlayUntil` for anything that needs the field.</summary>
public abstract class PlayTest(bool draws = false) : StartTest(draws)
{
    const double StepSeconds = Larkfield.LocalWorld.Battle.Field.StepTime / 1000.0;

    // After so long without the bytes arriving, the client gets a frame, in case it waits for its main thread.
    static readonly TimeSpan Stall = TimeSpan.FromMilliseconds(100);

    // Dolls think four times a second.
    const int StepsBetweenThoughts = 5;

    int worldSteps;

    /// <summary>The player whose field and connection are watched: who signed in last before `StopTime`.</summary>
    protected long UserSeq { get; set; }

    /// <summary>Frames of the client for each step of the world.</summary>
    protected int FramesPerStep { get; set; } = 2;

    /// <summary>The player's hero as the server has it. Between two `Play`s it may be read and changed.</summary>
    protected HeroUnit ServerHero
        => Server.Battles.HeroOf(UserSeq) ?? throw new InvalidOperationException("The hero is in no field.");

    protected bool IsInField => Server.Battles.HeroOf(UserSeq) is { IsLoading: false } hero
        && hero.Field.Stage.Idx == MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX
        && !LoadingController.GetActiveLoadingController();

    /// <summary>Links are cut or replies held back on purpose: `Play` doesn't wait for either side.</summary>
    protected bool IsWireDisturbed { get; set; }

    /// <summary>Whether the first good find brings its lesson, which pauses the fight until somebody has answered
    /// it.</summary>
    protected virtual bool HasGearLesson => false;

    /// <summary>Signs in from a starting state, such as "meadow:103", and returns when the hero stands in its
    /// field.</summary>
    protected void Enter(string state = "meadow")
    {
        StartAs(state);
        PlayBothSides();
        if (!HasGearLesson)
            KeyValueStore.Set($"TUTORIAL_WEAR_{UserSeq}", "Y");
    }

    /// <summary>From now on time passes only in `Play`. For players who have signed in; returns when the hero stands in
    /// its field.</summary>
    protected void PlayBothSides()
    {
        StopTime();
        PlayUntil(() => IsInField, "field");
    }

    /// <summary>The same, and returns at once.</summary>
    protected void StopTime()
    {
        Until(() => Session.vsession?.userInfo != null, "sign-in");
        UserSeq = Session.vsession!.userInfo!.USER_SEQ;
        Server.Battles.IsSteppedByHand = true;
        Server.Battles.Inspect(() => 0);   // waits for a step that the world's thread has begun
        Server.Townsfolk.IsSteppedByHand = true;
    }

    /// <summary>The next program finds the same player, who goes on in the field.</summary>
    protected void SignInAgain()
    {
        Server.Battles.IsSteppedByHand = false;
        QuickStart.Begin(null, null);
        Until(() => !QuickStart.IsRunning || QuickStart.Fault != null, "game", seconds: 180);
        PlayBothSides();
    }

    /// <summary>Before each 50 ms of the world: for its clock, and for dolls, if the test's `Change` gave it those.</summary>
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

    /// <summary>Fails after so many seconds of the game. While a level loads, which takes real time, they don't count.</summary>
    protected void PlayUntil(Func<bool> isSo, string what, double seconds = 60)
    {
        var start = Stopwatch.GetTimestamp();
        for (var lastInField = start; !isSo();)
        {
            if (IsInField)
                (seconds, lastInField) = (seconds - StepSeconds, Stopwatch.GetTimestamp());
            else
                Thread.Sleep(2);
            Assert.True(seconds > 0, $"Still no {what}.");
            // A chapter of the story may take minutes on a busy machine, a load may not.
            Assert.True(Stopwatch.GetElapsedTime(lastInField) < 3 * Patience.Limit
                && Stopwatch.GetElapsedTime(start) < 10 * Patience.Limit, $"Still no {what}, and hardly any time passes.");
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

    // Until each side has taken all that the other has sent, no call waits for its reply, and no asset is being read.
    void WaitForWire()
    {
        for (var start = Stopwatch.GetTimestamp(); !WaitShortly(IsWireEmpty, Stall);)
        {
            if (Stopwatch.GetElapsedTime(start) > 20 * Stall)
                return;   // a test may hold a reply back, or bytes
            Step(1, 0.001);
        }
    }

    // The other side mostly needs a tenth of a millisecond. `SpinWait.SpinUntil` would soon sleep for whole ones.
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
            Thread.Sleep(1);   // time goes on, but not so fast that the reconnecting thread has no chance
            return true;
        }
        if (Bundles.IsReading)
            return false;
        if (Session.vsession is { } session
            && (session.OpenCalls > 0 || Server.Api.FramesSentTo(UserSeq) is { } frames && frames != session.FramesRead))
            return false;
        // A new connection is known to the world only after its next step.
        return KBattleNetConnect.Newest is not { } client || Server.Battles.TrafficOf(UserSeq) is not var (server, received, sent)
            || server != MainDataManager.BattleServerId || received == client.BytesSent && sent == client.BytesDecoded;
    }
}
