using System.Globalization;
using System.Text.Json;

namespace Larkfield.Engine;

/// <summary>The player's settings, in one file. Any thread may use it. The file is replaced as a whole, so a program
/// that is killed while writing leaves the old one. Tests, and a second client on one machine, choose a folder of their
/// own.</summary>
public static class KeyValueStore
{
    static readonly object gate = new();
    static readonly JsonSerializerOptions oneALine = new() { WriteIndented = true };
    static Dictionary<string, string> values = [];
    static string? file;
    static bool changed;

    /// <summary>The folder of the player's own files; null while everything is kept in memory.</summary>
    [HiddenFromScripts]
    public static string? Folder => Path.GetDirectoryName(file);

    /// <summary>Reads the file in this folder; null keeps everything in memory.</summary>
    [HiddenFromScripts]
    public static void Open(string? folder)
    {
        lock (gate)
        {
            Save();
            file = folder == null ? null : Path.Combine(folder, "settings.json");
            values = Read(file);
            changed = false;
        }
    }

    static Dictionary<string, string> Read(string? path)
    {
        if (path == null || !File.Exists(path))
            return [];
        try
        {
            return (JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(path)) ?? [])
                .Where(pair => pair.Value != null).ToDictionary();
        }
        catch (JsonException e)   // a file that merely can't be opened now is not broken, and stays
        {
            var aside = path + ".broken";
            File.Move(path, aside, true);
            Log.Error(
                $"{path}({e.LineNumber + 1}): this is no list of \"name\": \"text\" pairs, so the settings start anew. To get the old ones back, mend {aside} and give it its old name");
            return [];
        }
    }

    public static bool Has(string key)
    {
        lock (gate)
            return values.ContainsKey(key);
    }

    public static string GetText(string key, string fallback = "")
    {
        lock (gate)
            return values.GetValueOrDefault(key, fallback);
    }

    public static int GetInt(string key, int fallback = 0)
        => int.TryParse(GetText(key), NumberStyles.Integer, CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public static float GetFloat(string key, float fallback = 0)
        => float.TryParse(GetText(key), NumberStyles.Float, CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public static void Set(string key, string value)
    {
        lock (gate)
        {
            if (values.TryGetValue(key, out var old) && old == value)
                return;
            values[key] = value;
            changed = true;
        }
    }

    public static void Set(string key, int value) => Set(key, value.ToString(CultureInfo.InvariantCulture));
    public static void Set(string key, float value) => Set(key, value.ToString("R", CultureInfo.InvariantCulture));

    public static void Delete(string key)
    {
        lock (gate)
            changed |= values.Remove(key);
    }

    public static void DeleteAll()
    {
        lock (gate)
        {
            changed |= values.Count > 0;
            values.Clear();
        }
    }

    /// <summary>Writes what has changed. The program does so once a second and at its end.</summary>
    public static void Save()
    {
        lock (gate)
        {
            if (!changed || file == null)
                return;
            changed = false;   // on a full disk the next change tries again, not the next frame
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            AtomicFile.Write(file, JsonSerializer.SerializeToUtf8Bytes(values, oneALine));
        }
    }
}
