using System.Text.Json;
using System.Text.Json.Serialization;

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

    // When to save again what the disk has refused, by `Clock.RealTime`. Infinite if all is saved.
    double retryAt = double.PositiveInfinity;

    [JsonRequired] public string? playerId;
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
        if (folder == null)
            return new();
        var path = Path.Combine(folder, "publisher.json");
        var known = SafeFile.Read(path, Parse, out var damaged, secret: true);
        if (damaged != null)
            DamagedFiles.Report("계정 정보", damaged, isRestored: known != null);
        var state = known ?? new();
        state.file = path;
        return state;
    }

    static PublisherState Parse(string json)
    {
        var state = JsonSerializer.Deserialize<PublisherState>(json, Form) ?? throw new JsonException("It holds no account.");
        // With a damaged key or id, the player could never sign in again.
        if (state.loginKey != null)
            LoginToken.KeyOf(state).Dispose();
        return LoginToken.HasOwnId(state) ? state : throw new JsonException("The player's id doesn't match the key.");
    }

    /// <summary>Returns whether the state is saved. On a full disk, the game goes on without, and `SaveRefused` tries
    /// again.</summary>
    public bool Save()
    {
        if (file == null)
            return true;
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            SafeFile.Write(file, JsonSerializer.SerializeToUtf8Bytes(this, Form), secret: true);
            retryAt = double.PositiveInfinity;
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            if (double.IsInfinity(retryAt))
                Log.Error($"The account can't be saved: {e.Message}");
            retryAt = Clock.RealTime + 1;
            return false;
        }
    }

    /// <summary>Saves what the disk has refused, at most once a second unless `now` is set. Returns false if it still can't be
    /// saved.</summary>
    public bool SaveRefused(bool now = false)
    {
        if (double.IsInfinity(retryAt))
            return true;
        return (now || Clock.RealTime >= retryAt) && Save();
    }
}
