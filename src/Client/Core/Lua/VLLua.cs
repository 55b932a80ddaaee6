using System.Collections;
using MoonSharp.Interpreter;

namespace Larkfield;

/// <summary>Runs a script for its scene object. The script can define handlers for the object's events (Awake,
/// OnEnable, Start, OnDisable, OnDestroy) and for clicks (`onClick="VLLua.EventListener('Buy')"`). It can also define
/// `Update`, which returns the seconds until its next call: 0 stops the calls, and no value means one second.</summary>
public class VLLua : Component
{
    const float LoadDelay = 0.3f;   // seconds before a script is loaded, so that its screen appears first

    public enum LoadType
    {
        /// <summary>Doesn't load the script automatically. Code must call LoadScript or RefreshLuaScript.</summary>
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

    // Calls a function of the script, if the script defines it. Exceptions are only logged.
    void Tell(string function)
    {
        if (script?.Has(function) == true)
            Guard.Run(() => script.Call(function));
    }

    void LoadLater() => VLUtil.Invoke2(this, LoadScript, LoadDelay, "");

    /// <summary>Stores a string for the script. `LoadScript` makes it a global variable called `key`.</summary>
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

    /// <summary>Reloads the script from its text and restarts it.</summary>
    public void RefreshLuaScript()
    {
        VLLuaUtil.removeScriptText(script_name);
        script_loaded = false;
        script = null;
        LoadScript();
    }

    // Starts the repeated calls of the script's `Update` in the next frame.
    void startUpdate() => MainDataManager.AddMainAction(() =>
    {
        lua_update?.Stop();
        // The object may have been hidden since `startUpdate` was called. The script of a hidden object doesn't run.
        if (!IsActiveAndEnabled || !MainDataManager.instance.Alive())
            return;
        load = true;
        lua_update = MainDataManager.instance.StartRoutine(RunUpdate());
    });

    void stopUpdate() => MainDataManager.AddMainAction(() =>
    {
        // The object may have been shown again before this runs. Then its updates must continue.
        if (IsActiveAndEnabled)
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

    /// <summary>Calls a function of the script. Event attributes in layouts use this method.</summary>
    public void EventListener(string func_name) => Call(func_name, script => script.Call(func_name));
    public void LuaCall(string func_name, SceneObject ob) => Call(func_name, script => script.Call(func_name, ob));

    void Call(string function, Action<LuaScript> call)
    {
        LoadScript();   // A click may arrive before the script has been loaded.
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
[UnusedHere]
public class VLLuaCaller : Component
{
    public void LuaCall(string fn_name, SceneObject go)
    {
        if (GetComponentAbove<VLLua>() is { } scripted)
            scripted.LuaCall(fn_name, go);
    }
}
