namespace Larkfield;

/// <summary>A red dot that marks something waiting for the player. Each time it is enabled, the dot is hidden first,
/// and a Lua script then decides by `CheckType` whether to show it. The script accesses this checker as the global
/// "This" and calls `This:ShowDotLayer(true)`.</summary>
public class VLDotChecker : Component
{
    const string ScriptName = "RedIconChecker";

    static readonly List<VLDotChecker> BeUpdatedByAnyCase = [];
    static LuaScript? s_luaRedIconChecker;

    public SceneObject? DotLayer;

    /// <summary>When a notification dot with `UpdateAnyCase` appears, all dots with `beCheckedByAnyCase` appear too,
    /// such as the one on the menu button.</summary>
    public bool beCheckedByAnyCase, UpdateAnyCase;

    /// <summary>The name of the rule in the Lua script that decides whether the red dot is shown.</summary>
    public string CheckType = "";

    protected override void OnCreated()
    {
        if (beCheckedByAnyCase)
            BeUpdatedByAnyCase.Add(this);
    }

    protected override void OnDestroyed() => BeUpdatedByAnyCase.Remove(this);

    protected override void OnEnabled()
    {
        ShowDotLayer(false);
        CheckDotLua();
    }

    public void ShowDotLayer(bool a)
    {
        SetDot(a);
        if (!a || !UpdateAnyCase)
            return;
        foreach (var other in BeUpdatedByAnyCase.ToArray())
            other.SetDot(true);
    }

    void SetDot(bool on)
    {
        if (DotLayer.Alive())
            DotLayer.SetActive(on);
    }

    /// <summary>Shows or hides the red dot after 0.2 seconds. By then, the data that decides this is up to
    /// date.</summary>
    public void CheckDotLua() => VLUtil.Invoke2(this, _CheckDotLua, 0.2f, "");

    public void _CheckDotLua()
    {
        try
        {
            s_luaRedIconChecker ??= VLLuaUtil.GetLuaScript(ScriptName, "C");
            s_luaRedIconChecker["This"] = this;
            s_luaRedIconChecker[nameof(CountChecker)] = typeof(CountChecker);
            s_luaRedIconChecker.Call("Check", CheckType);
        }
        catch (Exception e)
        {
            Log.Error("CheckType : " + CheckType);
            Log.Exception(e);
        }
    }

    /// <summary>Reloads the Lua script that decides which red dots are shown. For editing it while the game
    /// runs.</summary>
    public void RefreshLuaScript()
    {
        VLLuaUtil.RemoveLuaScript(ScriptName, "C");
        s_luaRedIconChecker = null;
        CheckDotLua();
    }
}
