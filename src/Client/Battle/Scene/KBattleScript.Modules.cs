namespace Larkfield;

// Runs work of field objects in each frame or at a later time.
public partial class KBattleScript
{
    readonly record struct ExpireContextInfo(ISkillContextEndCheck? context, double expireTime);

    /// <summary>Run in the next late step, after the camera has moved.</summary>
    public readonly Queue<Action> calls = [];

    readonly ModuleList<IUpdateAtFrame> updateFrames2 = new(module => module.UpdateFrame());
    readonly ModuleList<ILateUpdateModule> lateUpdatesModule = new(module => module.LateUpdate());
    readonly List<ExpireContextInfo> expireContext = [];

    internal int ModuleCount => updateFrames2.Count + lateUpdatesModule.Count;

    public void RegisterUpdateFrame(IUpdateAtFrame f) => updateFrames2.Add(f);
    public void UnregisterUpdateFrame(IUpdateAtFrame f) => updateFrames2.Remove(f);
    public void RegisterLateUpdateModule(ILateUpdateModule o) => lateUpdatesModule.Add(o);
    public void UnregisterLateUpdateModule(ILateUpdateModule o) => lateUpdatesModule.Remove(o);

    /// <summary>Does nothing: the scene's own update steps the modules.</summary>
    public void ProcessUpdateFrames() { }

    public void ExpireContext(ISkillContextEndCheck context, float t)
        => expireContext.Add(new(context, Clock.GameTime + t));

    /// <summary>Ends the contexts whose time has come. Those that their end actions add wait for the next
    /// check.</summary>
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
