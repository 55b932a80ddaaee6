using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Core;

public sealed class InvokeTests : EngineTest
{
    sealed class Caller : Component;

    readonly Caller caller;
    int calls;

    public InvokeTests() => caller = new SceneObject("Caller").AddComponent<Caller>();

    void Call() => calls++;

    static MainDataManager MakeHub() => new SceneObject("Hub").AddComponent<MainDataManager>();

    [Fact]
    public void Actions_run_later_unless_cancelled_or_their_owner_is_gone()
    {
        VLUtil.Invoke2(caller, Call, 0, "none");
        MakeHub();
        VLUtil.Invoke2(caller, Call, 0, "");
        Assert.Equal(0, calls);
        Step();
        Assert.Equal(1, calls);

        VLUtil.Invoke2(caller, Call, 1, "pvploading");
        Assert.Throws<ArgumentException>(() => VLUtil.Invoke2(caller, Call, 1, "pvploading"));
        caller.Object.SetActive(false);
        Step(61);
        Assert.Equal(2, calls);

        VLUtil.Invoke2(caller, Call, 1, "pvploading");
        VLUtil.CancelInvoke2(caller, "pvploading");
        VLUtil.CancelInvoke2(caller, "pvploading");
        VLUtil.Invoke2(caller, () => throw new InvalidOperationException("on purpose"), 0, "pvploading");
        Step(61);
        // Only one action at a time may wait under the key "pvploading". The last one has thrown an exception, so it
        // must no longer count as waiting.
        VLUtil.Invoke2(caller, Call, 1, "pvploading");
        caller.Object.Destroy();
        var other = new SceneObject("Other").AddComponent<Caller>();
        // The action of the destroyed caller must no longer count as waiting, so that another caller can use the key
        // "pvploading".
        VLUtil.Invoke2(other, () => calls += 10, 0.5f, "pvploading");
        Step(61);
        Assert.Equal(12, calls);
        MainDataManager.instance!.Object.Destroy();
        VLUtil.Invoke2(other, Call, 0, "");
        Step();
        Assert.Equal(12, calls);
    }

    [Fact]
    public void Intervals_follow_each_other_and_stop_when_told()
    {
        var heard = new List<string>();
        var run = caller.StartRoutine(VLUtil.TimeInterval([
            new(0.5f, part => Hear("a", part)),
            new(0, part => Hear("never", part)),
            new(1, part => Hear("b", part) && part < 0.7f),
        ]));
        Step(8, 0.25);
        Assert.Equal(["a0", "a0.5", "b0", "b0.25", "b0.5", "b0.75"], heard);
        Assert.False(run.IsRunning);

        bool Hear(string name, float part)
        {
            heard.Add($"{name}{part}");
            return true;
        }
    }

    [Fact]
    public void The_hub_runs_posted_actions_in_order_a_frame_later()
    {
        var heard = new List<int>();
        MainDataManager.AddMainAction(() =>
        {
            heard.Add(1);
            MainDataManager.AddMainAction(() => heard.Add(3));
            throw new InvalidOperationException("on purpose");
        });
        MainDataManager.AddMainAction(() => heard.Add(2));
        Step();
        Assert.Empty(heard);
        MakeHub();
        Step();
        Assert.Equal([1, 2], heard);
        Step();
        Assert.Equal([1, 2, 3], heard);
    }
}
