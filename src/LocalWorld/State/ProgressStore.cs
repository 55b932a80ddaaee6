using System.Text.Json;

namespace Larkfield.LocalWorld;

/// Keeps the world's progress in one file. Any thread may use it, one at a time; what changed is on the disk before the
/// client hears of it.
public sealed class ProgressStore : IDisposable
{
    static readonly JsonSerializerOptions Format = new() { WriteIndented = true, Encoder = Json.Wire.Encoder };

    readonly Lock gate = new();
    readonly FileStream claim;
    readonly string file;
    readonly Progress progress;
    byte[] saved = [];
    bool isClosed;

    internal ProgressStore(string folder)
    {
        file = Path.Combine(folder, "progress.json");
        // Two worlds on one folder would overwrite each other's players.
        claim = new(Path.Combine(folder, "progress.lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        progress = Load();
    }

    public void Use(Action<Progress> change) => Use(progress =>
    {
        change(progress);
        return true;
    });

    /// Changes hold even when `use` throws, as far as it came.
    public T Use<T>(Func<Progress, T> use)
    {
        lock (gate)
        {
            ObjectDisposedException.ThrowIf(isClosed, this);   // another world may have the file by now
            try
            {
                return use(progress);
            }
            finally
            {
                Save();
            }
        }
    }

    public void Dispose()
    {
        lock (gate)
            isClosed = true;
        claim.Dispose();
    }

    void Save()
    {
        var text = JsonSerializer.SerializeToUtf8Bytes(progress, Format);
        if (text.AsSpan().SequenceEqual(saved))
            return;
        AtomicFile.Write(file, text);
        saved = text;
    }

    Progress Load()
    {
        if (!File.Exists(file))
            return new();
        try
        {
            saved = File.ReadAllBytes(file);
            return JsonSerializer.Deserialize<Progress>(saved, Format) ?? throw new JsonException("The file is empty.");
        }
        catch (JsonException e)
        {
            var aside = $"{file}.{DateTime.UtcNow:yyyyMMdd-HHmmss}.unreadable";
            File.Move(file, aside);
            Log.Error($"The players' progress can't be read ({e.Message}) and starts anew. The old file is kept as {aside}.");
            saved = [];
            return new();
        }
    }
}
