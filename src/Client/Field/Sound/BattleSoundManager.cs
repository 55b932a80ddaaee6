namespace Larkfield;

public enum SoundSetType
{
    /// <summary>The sounds that the player's own unit makes.</summary>
    LOCAL,
    /// <summary>The sounds that a unit makes if it doesn't belong to the player.</summary>
    REMOTE,
    RAID,
    DUAL,
    /// <summary>Not a set of sounds, but the name of the column that tells whether to load a model's sounds at
    /// startup.</summary>
    PRE_LOADED,
}

/// <summary>Loads sound sets, and shares each one between all units that use it.</summary>
public static class BattleSoundManager
{
    // The ids of the models whose `REMOTE` sound sets were loaded at startup and stay loaded.
    static readonly HashSet<int> pre_load_hash = [];

    internal static readonly Dictionary<string, SoundHandler> handlers = [];

    /// <summary>Returns the sound set of a model, which the caller must release after use. Returns null if there is
    /// none, or if it always stays loaded.</summary>
    public static SoundHandler? Load(int modelIdx, SoundSetType type)
    {
        if (type == SoundSetType.REMOTE && pre_load_hash.Contains(modelIdx))
            return null;
        if (GetId(modelIdx, type) is not { Length: > 0 } id)
            return null;
        if (!handlers.TryGetValue(id, out var handler))
            return handlers[id] = new(id);
        handler.AddRef();
        return handler;
    }

    public static string? GetId(int modelIdx, SoundSetType type)
        => UnitMaker.soundConfigs?.GetValueOrDefault(modelIdx)?.GetValueOrDefault((int)type);

    public static void PreloadSound()
    {
        UnitMaker.InitConfig();
        foreach (var model in UnitMaker.soundConfigs?.Keys ?? Enumerable.Empty<int>())
            if (GetId(model, SoundSetType.PRE_LOADED) == "Y" && Load(model, SoundSetType.REMOTE) != null)
                pre_load_hash.Add(model);
    }

    // Clears all references, because the sound sets were destroyed together with the audio root.
    [ResetAt(Moment.Title)]
    static void Forget()
    {
        pre_load_hash.Clear();
        handlers.Clear();
    }
}
