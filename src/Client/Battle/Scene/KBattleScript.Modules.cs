namespace Larkfield;

// Updates the field's objects every frame, and ends effects when their time is up.
public partial class KBattleScript
{
    readonly record struct ExpireContextInfo(ISkillContextEndCheck? context, double expireTime);

    /// <summary>Actions to run once in the next `OnLateUpdate`, after the camera has moved.</summary>
    public readonly Queue<Action> calls = [];

    readonly ModuleList<IUpdateAtFrame> updateFrames2 = new(module => module.UpdateFrame());
    readonly ModuleList<ILateUpdateModule> lateUpdatesModule = new(module => module.LateUpdate());
    readonly List<ExpireContextInfo> expireContext = [];

    internal int ModuleCount => updateFrames2.Count + lateUpdatesModule.Count;

    public void RegisterUpdateFrame(IUpdateAtFrame f) => updateFrames2.Add(f);
    public void UnregisterUpdateFrame(IUpdateAtFrame f) => updateFrames2.Remove(f);
    public void RegisterLateUpdateModule(ILateUpdateModule o) => lateUpdatesModule.Add(o);
    public void UnregisterLateUpdateModule(ILateUpdateModule o) => lateUpdatesModule.Remove(o);

    /// <summary>Does nothing, because `OnUpdate` already updates the modules.</summary>
    public void ProcessUpdateFrames() { }

    public void ExpireContext(ISkillContextEndCheck context, float t)
        => expireContext.Add(new(context, Clock.GameTime + t));

    /// <summary>Ends the effects whose time is up.</summary>
    public void CheckExpiredContext()
    {
        var count = expireContext.Count;
        var kept = 0;
        for (var i = 0; i < count; i++)
        {
            if (expireContext[i] is not { context: { isEnd: false } context } entry)
                continue;
            if (entry.expireTime <= Clock.GameTime)
                context.setEnd();
            else
                expireContext[kept++] = entry;
        }
        expireContext.RemoveRange(kept, count - kept);
    }
}
