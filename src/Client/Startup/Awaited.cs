namespace Larkfield;

// What the start calls of features that are being built elsewhere. Each goes when the real one arrives.

public static partial class GraphicOptionSetter
{
    public static void InitializeLevel(string? recommend, bool suppress) => Log.Info($"Graphics for this device: {recommend}");
    public static void ApplyAll() { }
}
