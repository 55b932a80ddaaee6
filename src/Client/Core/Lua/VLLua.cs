using System.Collections;
using MoonSharp.Interpreter;

namespace Larkfield;

/// <summary>Runs a script for the object it stands on. The script has functions of its own for what happens to the
/// object (Awake, OnEnable, Start, OnDisable, OnDestroy), for what players do (`onClick="VLLua.EventListener('Buy')"`),
/// and `Update`, which returns the seconds until its next call: nothing means one second, 0 never.</summary>
public class VLLua : Component
{
    const float LoadDelay = 0.3f;   // so that a screen is there before its scripts begin

    public enum LoadType
    {
        /// <summary>Never by itself: only when code calls LoadScript or RefreshLuaScript.</summary>
        None,
        Awake,
        OnEnable,
        Start,
    }

    public LoadType action;
    public string script_name = "";
    public ObjectLinker[] ObjectList = [];

    [State] public bool script_loaded, update, load;
    [State] public Dictionary<string, string>? data_dic;
    [State] public LuaScript? script;
    [State] public Routine? lua_update;

    protected override void OnCreated()
    {
        foreach (var linker in ObjectList)
            if (linker.Object.Alive())
                linker.Object.SetActive(linker.Enable);
        if (action != LoadType.Awake)
            return;
        Log.Error($"Awake {Object.Name}  {script_name}");
        LoadLater();
    }

    protected override void OnEnabled()
    {
        Tell("OnEnable");
        if (action == LoadType.OnEnable)
            LoadLater();
        if (update)
            startUpdate();
    }

    protected override void OnStarted()
    {
        if (action == LoadType.Start)
            LoadLater();
    }

    protected override void OnDisabled()
    {
        if (script_loaded)
            Tell("OnDisable");
        stopUpdate();
    }

    protected override void OnDestroyed()
    {
        if (script_loaded)
            Tell("OnDestroy");
    }

    // Calls a function of the script, if it has it. Its errors don't reach the object.
    void Tell(string function)
    {
        if (script?.Has(function) == true)
            Guard.Run(() => script.Call(function));
    }

    void LoadLater() => VLUtil.Invoke2(this, LoadScript, LoadDelay, "");

    /// <summary>A text for the script, which finds it as a global after the next load.</summary>
    public void setData(string key, string value) => (data_dic ??= [])[key] = value;

    /// <summary>Loads the script, unless it is loaded already.</summary>
    public void LoadScript()
    {
        if (script_name == "" || script != null)
            return;
        try
        {
            script = VLLuaUtil.GetLuaScript(script_name, "");
            SetGlobals(script);
            foreach (var function in new[] { "Awake", "OnEnable", "Start" })
                if (script.Has(function))
                    script.Call(function);
            if (script.Has("Update"))
            {
                update = true;
                startUpdate();
            }
            script_loaded = true;
        }
        catch (Exception e)
        {
            Log.Error($"Exception : {script_name}  FROM {Object.Name}");
            Log.Exception(e);
        }
    }

    void SetGlobals(LuaScript script)
    {
        script["transform"] = Transform;
        script["gameObject"] = Object;
        script["Debug"] = new LuaDebug();
        script["DataManager"] = new DataManagerLinker(script);
        script["ObjectLinker"] = new ObjectLinkerManager(ObjectList);
        foreach (var (key, value) in data_dic ?? [])
            script[key] = value;
    }

    /// <summary>Starts the script anew, from its text.</summary>
    public void RefreshLuaScript()
    {
        VLLuaUtil.removeScriptText(script_name);
        script_loaded = false;
        script = null;
        LoadScript();
    }

    // Calls the script's `Update` from the next frame on.
    void startUpdate() => MainDataManager.AddMainAction(() =>
    {
        lua_update?.Stop();
        // the object may have been hidden again before the frame came
        if (!IsActiveAndEnabled || !MainDataManager.instance.Alive())
            return;
        load = true;
        lua_update = MainDataManager.instance.StartRoutine(RunUpdate());
    });

    void stopUpdate() => MainDataManager.AddMainAction(() =>
    {
        if (IsActiveAndEnabled)   // the object may have been shown again before the frame came
            return;
        load = false;
        lua_update?.Stop();
        lua_update = null;
    });

    IEnumerator RunUpdate()
    {
        while (load && script?.Has("Update") == true)
        {
            var result = script.Call("Update");
            if (result.Type == DataType.Void)
                yield return new WaitSeconds(1);
            else if (result.Type == DataType.Number && result.Number > 0)
                yield return result.Number < 1 ? null : new WaitSeconds((int)result.Number);
            else
                load = false;
        }
    }

    /// <summary>Calls a function of the script, for the events of a layout.</summary>
    public void EventListener(string func_name) => Call(func_name, script => script.Call(func_name));
    public void LuaCall(string func_name, SceneObject ob) => Call(func_name, script => script.Call(func_name, ob));

    void Call(string function, Action<LuaScript> call)
    {
        LoadScript();   // a click may come before the script was loaded
        if (script?.Has(function) == true)
        {
            Guard.Run(() => call(script));
            return;
        }
        Log.Error($"No LUA Function[{function}] {Object.Name}");
        Log.Error($"{script}");
    }
}

/// <summary>Lets a control inside a scripted screen call a function of that screen's script.</summary>
public class VLLuaCaller : Component
{
    public void LuaCall(string fn_name, SceneObject go)
    {
        if (GetComponentAbove<VLLua>() is { } scripted)
            scripted.LuaCall(fn_name, go);
    }
}
