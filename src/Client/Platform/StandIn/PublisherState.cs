using System.Text.Json;

namespace Larkfield;

/// <summary>What the simulated publisher SDK stores about the player, such as the unfinished purchases. Kept in one
/// file on this device.</summary>
sealed class PublisherState
{
    static readonly JsonSerializerOptions Form = new()
    {
        IncludeFields = true, WriteIndented = true, RespectNullableAnnotations = true
    };

    // The path of the file that stores this state. If null, the state is kept only in memory.
    string? file;

    public string? playerId;
    public bool termsAccepted;

    /// <summary>The private key that signs this device's logins. To protect it, only the file's owner can read the
    /// file.</summary>
    public byte[]? loginKey;

    /// <summary>The number of the last login. Each login has a higher number than the one before.</summary>
    public long lastLogin;

    /// <summary>The secret with which earlier versions of the game signed in. It still proves the player's identity to
    /// worlds that don't know his `loginKey` yet.</summary>
    public byte[]? deviceKey;

    /// <summary>The date on which the player accepted the terms.</summary>
    public string? joined;
    public string? world, characterId;

    /// <summary>This device's account at each login provider, such as Google, by the provider's code.</summary>
    public Dictionary<int, ChannelAccount> channels = [];
    public Dictionary<string, int> allowPush = new() { ["notice"] = 1, ["game"] = 1, ["nightNotice"] = 2 };
    public Dictionary<string, Dictionary<string, int>> worldsAllowPush = [];
    public Dictionary<string, string> tags = [];
    public HashSet<int> unusedPushes = [];
    public List<LocalPush> localPushes = [];
    public int lastPushId;

    /// <summary>Purchases that are paid, but that the game hasn't yet reported as delivered.</summary>
    public List<OpenPurchase> openPurchases = [];

    /// <summary>The publisher's pages that the player has hidden for a day: the page's number, and the date of that
    /// day.</summary>
    public Dictionary<int, string> hiddenPages = [];

    public sealed class ChannelAccount
    {
        public string channelId = "";

        /// <summary>The player's id in the game, or null if the account isn't linked to a player yet.</summary>
        public string? playerId;
    }

    public sealed class OpenPurchase
    {
        public long transactionId;

        /// <summary>The purchase as JSON, as the test store sends it to the game.</summary>
        public string purchase = "";
    }

    public sealed class LocalPush
    {
        public int id, notificationId;
        public DateTime due;
        public string message = "";
    }

    public static PublisherState Read(string? folder)
    {
        var path = folder == null ? null : Path.Combine(folder, "publisher.json");
        var state = new PublisherState();
        if (File.Exists(path))
            try
            {
                state = Parse(path);
            }
            catch (JsonException e)
            {
                state = Restore(path, e.Message);
            }
        state.file = path;
        return state;
    }

    static PublisherState Parse(string path) => JsonSerializer.Deserialize<PublisherState>(File.ReadAllText(path), Form)
        ?? throw new JsonException("It holds no account.");

    static string CopyOf(string path) => $"{path}.copy";

    // Keeps the damaged file under another name, and returns the account from its copy, or a new one.
    static PublisherState Restore(string path, string fault)
    {
        PublisherState? copy = null;
        try
        {
            copy = Parse(CopyOf(path));
        }
        catch (Exception e) when (e is JsonException or IOException)
        {
            Log.Warning($"There is no copy of the account: {e.Message}");
        }
        var aside = $"{path}.{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}.damaged";
        File.Copy(path, aside);
        Log.Error($"{path} can't be read ({fault}). It is kept as {aside}; the player has "
            + (copy == null ? "a new account" : "the account of its copy"));
        DamagedFiles.Report("계정 정보", aside, isRestored: copy != null);
        var state = copy ?? new();
        state.file = path;
        state.Save();
        return state;
    }

    public void Save()
    {
        if (file == null)
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        var content = JsonSerializer.SerializeToUtf8Bytes(this, Form);
        AtomicFile.Write(file, content, secret: true);
        // Without this file, nobody could sign in as the player again.
        AtomicFile.Write(CopyOf(file), content, secret: true);
    }
}
