namespace Larkfield;

// What the hub calls of scripts that are being built elsewhere. Each goes when the real one arrives.

public partial class VLLua : Component
{
    public string script_name = "";
    internal readonly Dictionary<string, string?> data = [];
    public void setData(string key, string? value) => data[key] = value;
    public void RefreshLuaScript() => Log.Info($"The script {script_name} is asked for");
}
