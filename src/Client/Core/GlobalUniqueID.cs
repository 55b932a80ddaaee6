using System.Globalization;

namespace Larkfield;

/// <summary>A developer tool that gets the numeric ids of text keys from a lookup server. It blocks the calling thread,
/// so screens should not use it.</summary>
[UnusedHere]
public static class GlobalUniqueID
{
    static readonly Dictionary<string, long> gu_map = [];
    static readonly HttpClient client = new() { Timeout = TimeSpan.FromSeconds(10) };

    /// <summary>The address of the server that returns the numeric id of a job, an item or other game data for its
    /// name, such as "http://localhost:8080".</summary>
    public static string? ServerAddress { get => field ?? KeyValueStore.GetText("GUID_SERVER_ADDR"); set; }

    /// <summary>Returns the numeric id of a job, an item or other game data by its name (`key`), or 0 if the list
    /// loaded from the server doesn't contain the name.</summary>
    public static long GetGUIDNonUpdate(string key)
    {
        key = key.Trim();
        return key != "" && Find(key, out var id) ? id : 0;
    }

    /// <summary>Returns the numeric id of a job, an item or other game data by its name (`key`). If the loaded list
    /// doesn't contain the name, asks the server, and returns -1 if the server doesn't know it either.</summary>
    public static long GetGUIDX(string key)
    {
        key = key.Trim();
        if (key == "") return 0;
        if (Find(key, out var id)) return id;
        id = QueryGUID(key);
        if (id != -1) gu_map[key.ToLowerInvariant()] = id;
        return id;
    }

    public static void GetAllGUID()
    {
        Log.Info("Processing get all table datas");
        if (Request("/gu/getall") is not { } body) return;
        foreach (var row in VLJson.ToObject<Dictionary<string, string>[]>(body))
            gu_map.Add(row["GUKEY"].ToLowerInvariant(), long.Parse(row["GUIDX"], CultureInfo.InvariantCulture));
    }

    public static long QueryGUID(string key)
    {
        Log.Info("Query GUID key : " + key);
        if (Request("/gu/query?type=ttoi&q=" + Uri.EscapeDataString(key)) is not { } body) return -1;
        if (double.TryParse(body, CultureInfo.InvariantCulture, out var id)) return (long)id;
        Log.Error(body);
        return -1;
    }

    static bool Find(string key, out long id)
    {
        if (gu_map.Count == 0) GetAllGUID();
        return gu_map.TryGetValue(key.ToLowerInvariant(), out id);
    }

    static string? Request(string path)
    {
        if (string.IsNullOrEmpty(ServerAddress)) return null;
        try
        {
            using var response = client.Send(new(HttpMethod.Get, ServerAddress + path));
            using var body = new StreamReader(response.Content.ReadAsStream());
            return body.ReadToEnd();
        }
        catch (Exception e) when (e is HttpRequestException or TaskCanceledException or IOException)
        {
            Log.Error($"The id lookup server did not answer: {e.Message}");
            return null;
        }
    }
}
