using System.Text.Json;

namespace Larkfield;

/// <summary>The publisher's data about the player on this device, in one file that is replaced as a whole.</summary>
sealed class PublisherState
{
    static readonly JsonSerializerOptions Form = new()
    {
        IncludeFields = true, WriteIndented = true, RespectNullableAnnotations = true
    };

    // The file's path; null keeps the state in memory.
    string? file;

    public string? playerId;
    public bool termsAccepted;

    /// <summary>The private key that signs this device's logins; because of it only its owner can read the
    /// file.</summary>
    public byte[]? loginKey;

    /// <summary>The number of the last login. They only grow.</summary>
    public long lastLogin;

    /// <summary>The secret behind the one lasting token that logins brought once. A device that has it shows worlds by
    /// it which players are its own.</summary>
    public byte[]? deviceKey;

    /// <summary>The day on which the terms were accepted.</summary>
    public string? joined;
    public string? world, characterId;

    /// <summary>This device's account at each channel, by the channel's code.</summary>
    public Dictionary<int, ChannelAccount> channels = [];
    public Dictionary<string, int> allowPush = new() { ["notice"] = 1, ["game"] = 1, ["nightNotice"] = 2 };
    public Dictionary<string, Dictionary<string, int>> worldsAllowPush = [];
    public Dictionary<string, string> tags = [];
    public HashSet<int> unusedPushes = [];
    public List<LocalPush> localPushes = [];
    public int lastPushId;

    /// <summary>Purchases that were paid, and not yet reported as handed over.</summary>
    public List<OpenPurchase> openPurchases = [];

    /// <summary>Pages that the player doesn't want to see again on this day.</summary>
    public Dictionary<int, string> hiddenPages = [];

    public sealed class ChannelAccount
    {
        public string channelId = "";

        /// <summary>The player's id in the game; null before there is one.</summary>
        public string? playerId;
    }

    public sealed class OpenPurchase
    {
        public long transactionId;

        /// <summary>The open purchase as the store's JSON.</summary>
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
                state = JsonSerializer.Deserialize<PublisherState>(File.ReadAllText(path), Form)
                    ?? throw new JsonException("It holds no account.");
            }
            catch (JsonException e)
            {
                var aside = $"{path}.{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}.damaged";
                File.Move(path, aside);
                Log.Error($"{path} can't be read ({e.Message}). It is kept as {aside}; the player has a new account");
                DamagedFiles.Report("계정 정보", aside);
            }
        state.file = path;
        return state;
    }

    public void Save()
    {
        if (file == null)
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        AtomicFile.Write(file, JsonSerializer.SerializeToUtf8Bytes(this, Form), secret: true);
    }
}
