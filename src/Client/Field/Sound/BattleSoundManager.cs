namespace Larkfield;

public enum SoundSetType
{
    /// <summary>For the player's own unit.</summary>
    LOCAL,
    /// <summary>For other units.</summary>
    REMOTE,
    RAID,
    DUAL,
    /// <summary>No set: the table has "Y" here when the model's `REMOTE` set is loaded at the start.</summary>
    PRE_LOADED,
}

/// <summary>Shares each sound set between all units that use it.</summary>
public static class BattleSoundManager
{
    // The models whose `REMOTE` set stays loaded.
    static readonly HashSet<int> pre_load_hash = [];

    internal static readonly Dictionary<string, SoundHandler> handlers = [];

    /// <summary>A counted reference to the model's set. Null if it has none, or a preloaded set serves it.</summary>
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

    // Forgets all sets: they went with the audio root.
    [ResetAt(Moment.Title)]
    static void Forget()
    {
        pre_load_hash.Clear();
        handlers.Clear();
    }
}
