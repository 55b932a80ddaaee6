using System.Globalization;
using System.Text.Json;

namespace Larkfield.Engine;

/// <summary>Stores the player's settings in one file. Thread-safe. Saving replaces the whole file, so the old one
/// survives if the program is killed while writing. If it is damaged, the settings of the last start come back. Tests,
/// and a second client on the same machine, use their own folder.</summary>
public static class KeyValueStore
{
    static readonly object gate = new();
    static readonly JsonSerializerOptions oneALine = new() { WriteIndented = true };
    static Dictionary<string, string> values = [];
    static string? file;
    static bool changed, isRefused;

    /// <summary>The folder with the player's files, or null if everything is kept in memory only.</summary>
    [HiddenFromScripts]
    public static string? Folder => Path.GetDirectoryName(file);

    /// <summary>Loads the settings from the file "settings.json" in this folder. With null, they are kept in memory
    /// only.</summary>
    [HiddenFromScripts]
    public static void Open(string? folder)
    {
        lock (gate)
        {
            Save();
            file = folder == null ? null : Path.Combine(folder, "settings.json");
            values = file == null ? [] : SafeFile.Read(file, Parse, out _) ?? [];
            changed = false;
        }
    }

    static Dictionary<string, string> Parse(string json)
        => (JsonSerializer.Deserialize<Dictionary<string, string>>(json) ?? []).Where(pair => pair.Value != null).ToDictionary();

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

    /// <summary>Writes the settings if they have changed. The program calls it once per second and at its end. If the disk
    /// is full, returns false, and the next call tries again.</summary>
    public static bool Save()
    {
        lock (gate)
        {
            if (!changed || file == null)
                return true;
            try
            {
                Directory.CreateDirectory(Path.GetDirectoryName(file)!);
                AtomicFile.Write(file, JsonSerializer.SerializeToUtf8Bytes(values, oneALine));
                changed = isRefused = false;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                if (!isRefused)
                    Log.Warning($"The settings can't be saved now: {e.Message}");
                isRefused = true;
            }
            return !isRefused;
        }
    }
}
