using System.Reflection;

namespace Larkfield;

/// <summary>A script's way to the player's state and to the server: "DataManager". The answers come to functions of the
/// script, as JSON.</summary>
public class DataManagerLinker(LuaScript script)
{
    public LuaScript script = script;

    /// <summary>One call at a time: another one is dropped until the answer has come.</summary>
    public bool sendLuaCall_ing;

    /// <summary>Calls a state manager's method that takes nothing.</summary>
    public void CallGetDataMananger(string dm_name, string method_name, string cb_name)
    {
        if (MainDataManager.getDataManager(dm_name) is not { } manager)
        {
            Log.Error("No DataManager : " + dm_name);
            return;
        }
        if (manager.GetType().GetMethod(method_name,
            BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.FlattenHierarchy,
            []) is not { } method)
        {
            Log.Error("No Method : " + method_name);
            return;
        }
        Answer(cb_name, VLJson.ToJson(method.Invoke(manager, null)));
    }

    /// <summary>Calls a script on the server.</summary>
    public void SendLuaCall(string name, string data, string cb_name)
    {
        if (Session.vsession == null || sendLuaCall_ing)
            return;
        sendLuaCall_ing = true;
        try
        {
            Session.vsession.CallLua(name, Session.PacketType.NORMAL, data, (text, error) =>
            {
                sendLuaCall_ing = false;
                if (IsNamed(cb_name))
                    Answer(cb_name, text);
            });
        }
        catch (Exception e)
        {
            sendLuaCall_ing = false;
            Log.Error("name : " + name);
            Log.Exception(e);
        }
    }

    /// <summary>The older way; both lead to the same scripts.</summary>
    public void SendCall(string name, string data, string cb_name)
    {
        if (Session.vsession == null)
            return;
        Log.Error($"XX CHANGE TO SendLuaCall {name}  {data}  {cb_name}");
        RC.lua.call_server(Session.vsession, new() { CallUrl = name, Data = data }, (reply, error) =>
        {
            if (IsNamed(cb_name) && reply.ret != null)
                Answer(cb_name, reply.ret.Data);
        });
    }

    static bool IsNamed(string cb_name)
    {
        if (cb_name != "")
            return true;
        Log.Error($"No Callback LUA API [{cb_name}]");
        return false;
    }

    void Answer(string cb_name, string? text)
    {
        if (script.Has(cb_name))
            script.Call(cb_name, text);
    }
}
