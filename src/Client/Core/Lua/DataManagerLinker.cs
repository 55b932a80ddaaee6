using System.Reflection;

namespace Larkfield;

/// <summary>The global "DataManager" of scripts. It gives them the player's state and calls the server. Replies go to
/// functions of the script, as JSON.</summary>
public class DataManagerLinker(LuaScript script)
{
    public LuaScript script = script;

    /// <summary>Whether `SendLuaCall` is waiting for the server's reply. It ignores further calls until then.</summary>
    public bool sendLuaCall_ing;

    /// <summary>Calls a parameterless method of a data manager.</summary>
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

    /// <summary>Calls the server's script method `name` with the JSON `data`, then the client script's function
    /// `cb_name` with the reply.</summary>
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

    /// <summary>Calls a script on the server like `SendLuaCall`, but through a request for which the server has no
    /// scripts: it returns an empty object.</summary>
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
