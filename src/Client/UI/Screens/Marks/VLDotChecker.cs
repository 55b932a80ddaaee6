namespace Larkfield;

/// <summary>A red dot: something waits here. Each time it is shown it is hidden first, and a script then decides by the
/// check type. The script's global "This" is the checker that asks; it shows its dot with
/// `This:ShowDotLayer(true)`.</summary>
public class VLDotChecker : Component
{
    const string ScriptName = "RedIconChecker";

    static readonly List<VLDotChecker> BeUpdatedByAnyCase = [];
    static LuaScript? s_luaRedIconChecker;

    public SceneObject? DotLayer;

    /// <summary>`UpdateAnyCase`: when this checker shows its dot, so do all that have `beCheckedByAnyCase`, such as the
    /// one of a whole menu.</summary>
    public bool beCheckedByAnyCase, UpdateAnyCase;

    /// <summary>The name of the rule that it checks.</summary>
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

    /// <summary>Asks the script a moment later, when what has just changed is known everywhere.</summary>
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

    /// <summary>Reads the script again, while one edits it.</summary>
    public void RefreshLuaScript()
    {
        VLLuaUtil.RemoveLuaScript(ScriptName, "C");
        s_luaRedIconChecker = null;
        CheckDotLua();
    }
}
