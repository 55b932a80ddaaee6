using System.Text.Json;
using System.Text.Json.Nodes;

namespace Larkfield.LocalWorld;

/// <summary>Finds the world in the folder that `--data` names. The game keeps its world in the folder `world` there, but
/// `--world-only` directly in it. Each also opens the other's world, unless it has one of its own.</summary>
public static class WorldFolder
{
    /// <summary>Creates a data folder if there is none. For a link to a disk that isn't mounted, the system would only say that
    /// the file exists.</summary>
    public static void Make(string folder)
    {
        for (var above = Path.GetFullPath(folder); above != null; above = Path.GetDirectoryName(above))
            if (new DirectoryInfo(above) is { Exists: false, LinkTarget: { } target })
                throw new IOException($"{above} leads to {target}, which isn't there now");
        Directory.CreateDirectory(folder);
    }

    /// <summary>Returns the folder of the world that the game opens.</summary>
    public static string OfGame(string data) => Choose(Inner(data), data);

    /// <summary>Returns the folder of the world that `--world-only` opens.</summary>
    public static string OfServer(string data) => Choose(data, Inner(data));

    /// <summary>Returns the game's data folder, also if `data` is the folder `world` in it. The player's account lies there:
    /// with another one, he would have no hero in his own world.</summary>
    public static string OfPlayer(string data)
    {
        var inner = Path.TrimEndingDirectorySeparator(data);
        return Path.GetDirectoryName(inner) is { } outer && Inner(outer) == inner && HasAccount(outer) && !HasAccount(inner)
            ? outer : data;
    }

    /// <summary>Returns the data folder with which the owner of a world plays in it, or null if that is the `usual` one. If he
    /// has a player there with the account of each, the older one counts: he got the other by trying the wrong folder.</summary>
    internal static string? OfOwner(Transaction tx, string world, string usual)
    {
        var data = OfPlayer(world);
        var (own, other) = (FirstPlayer(data), FirstPlayer(usual));
        var isNew = tx.All<Player>().Count() == tx.All<Doll>().Count();
        return isNew || own < other ? data : null;

        long FirstPlayer(string folder)
            => Player.OfAccount(tx, ReadAccount(folder)).Select(player => player.UserSeq).DefaultIfEmpty(long.MaxValue).Min();
    }

    // Returns the name of the account in a data folder, or an empty text.
    static string ReadAccount(string data)
    {
        try
        {
            return (string?)JsonNode.Parse(File.ReadAllText(Path.Combine(data, "publisher", "publisher.json")))?["playerId"] ?? "";
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException or InvalidOperationException)
        {
            return "";
        }
    }

    /// <summary>Returns the folder of another world inside that of a world, or null.</summary>
    internal static string? FindInside(string world) => HasWorld(Inner(world)) ? Inner(world) : null;

    static string Inner(string folder) => Path.Combine(folder, "world");

    static string Choose(string usual, string other) => HasWorld(other) && !HasWorld(usual) ? other : usual;

    static bool HasAccount(string folder) => Directory.Exists(Path.Combine(folder, "publisher"));

    // Who deletes his progress to begin anew, but keeps the key for his friends, still means this world. A folder that can't
    // be read now, as on a disk that isn't mounted, counts as one: opening it says what is wrong, but a new world elsewhere
    // would hide it for good.
    static bool HasWorld(string folder)
    {
        try
        {
            return Directory.GetFiles(folder).Any(file => Path.GetFileName(file) is StoreFile.Name or ProxyKey.FileName);
        }
        catch (DirectoryNotFoundException)
        {
            return new DirectoryInfo(folder).LinkTarget != null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return !File.Exists(folder);
        }
    }
}
