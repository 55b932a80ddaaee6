namespace Larkfield.LocalWorld;

/// <summary>Finds the world in the folder that `--data` names. The game keeps its world in the folder `world` there, but
/// `--world-only` directly in it. Each also opens the other's world, unless it has one of its own.</summary>
public static class WorldFolder
{
    /// <summary>Returns the folder of the world that the game opens.</summary>
    public static string OfGame(string data) => Choose(Inner(data), data);

    /// <summary>Returns the folder of the world that `--world-only` opens.</summary>
    public static string OfServer(string data) => Choose(data, Inner(data));

    /// <summary>Returns the folder of another world inside that of a world, or null.</summary>
    internal static string? FindInside(string world) => HasWorld(Inner(world)) ? Inner(world) : null;

    static string Inner(string folder) => Path.Combine(folder, "world");

    static string Choose(string usual, string other) => HasWorld(other) && !HasWorld(usual) ? other : usual;

    // Who deletes his progress to begin anew, but keeps the key for his friends, still means this world.
    static bool HasWorld(string folder)
        => File.Exists(Path.Combine(folder, StoreFile.Name)) || File.Exists(Path.Combine(folder, ProxyKey.FileName));
}
