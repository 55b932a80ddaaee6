namespace Larkfield;

/// <summary>Reads options from the settings file, which a player can edit: a value that is out of range or of the wrong
/// type gives the default.</summary>
public static class StoredOption
{
    public static int Int(string key, int fallback, int least, int most)
        => KeyValueStore.GetInt(key, fallback) is var value && value >= least && value <= most ? value : fallback;

    public static float Float(string key, float fallback, float least, float most)
        => KeyValueStore.GetFloat(key, fallback) is var value && value >= least && value <= most ? value : fallback;

    /// <summary>Reads a stored volume in decibels. The default is 0 dB, which is full volume.</summary>
    public static float Volume(string key) => Float(key, 0, -80, 0);
}
