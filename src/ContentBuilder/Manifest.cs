using System.IO.Compression;
using System.Text.Json;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Writes the content files that the game downloads, named by the hashes of their contents. Also creates the
/// manifest that lists them.</summary>
sealed class Manifest(string folder)
{
    static readonly JsonSerializerOptions JsonOptions = new()
    {
        IncludeFields = true, IgnoreReadOnlyProperties = true, WriteIndented = true,
        Encoder = System.Text.Encodings.Web.JavaScriptEncoder.UnsafeRelaxedJsonEscaping
    };

    readonly List<ResourceAssetBundleInfo> bundles = [];
    readonly List<ResourceStreamFileInfo> streams = [];
    readonly HashSet<string> needed = [];
    readonly List<(string Path, byte[] Content)> missing = [];

    public int Written { get; private set; }

    public void AddBundle(string name, byte[] content, string[] needs)
        => bundles.Add(new()
        {
            name = name,
            hash = AddHashed(content, ""),
            size = content.Length,
            dependenciesInfos = [.. needs.Select(n => new ResourceAssetBundleDependencyInfo { name = n })],
        });

    public void AddStreamFile(BundledFile file)
    {
        var extension = Path.GetExtension(file.Path);
        streams.Add(new()
        {
            name = Path.GetFileName(file.Path),
            hash = AddHashed(file.Content.ToArray(), extension),
            ext = extension,
            size = file.Content.Length,
        });
    }

    string AddHashed(byte[] content, string extension)
    {
        var hash = BundleFile.HashOf(content);
        var path = Path.Combine(folder, hash + extension);
        needed.Add(path + ".pack");
        if (File.Exists(path))
            AddFile(path, content);
        else if (needed.Add(path))
            missing.Add((path, content));
        return hash;
    }

    /// <summary>Compresses and writes the files that don't exist in the folder yet, in parallel.</summary>
    public void WriteMissing()
    {
        Directory.CreateDirectory(folder);
        Parallel.ForEach(missing.OrderByDescending(file => file.Content.Length), file =>
        {
            // Write the compressed copy first. If the build stops in between, the main file is still missing, so both
            // are written again.
            Pack(file.Content, file.Path + ".pack");
            AtomicFile.Write(file.Path, file.Content);
        });
        Written += missing.Count;
        missing.Clear();
    }

    // Writes a compressed copy of a file if that is at least a tenth smaller. Otherwise, the game downloads the
    // uncompressed file, as it does with most pictures and sounds.
    static void Pack(byte[] content, string path)
    {
        var packed = new MemoryStream();
        using (var brotli = new BrotliStream(packed, CompressionLevel.Optimal, leaveOpen: true))
            brotli.Write(content);
        if (packed.Length < content.Length * 0.9)
            AtomicFile.Write(path, packed.ToArray());
    }

    public void AddFile(string path, byte[] content)
    {
        needed.Add(path);
        if (File.Exists(path) && File.ReadAllBytes(path).AsSpan().SequenceEqual(content))
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        AtomicFile.Write(path, content);
        Written++;
    }

    /// <summary>Deletes all files in these folders that the manifest doesn't need, such as those of earlier
    /// builds.</summary>
    public void DropOthers(params string[] folders)
    {
        foreach (var path in folders.Select(name => Path.Combine(Path.GetDirectoryName(folder)!, name)))
            if (Directory.Exists(path))
                foreach (var file in Directory.GetFiles(path))
                    if (!needed.Contains(file))
                        File.Delete(file);
    }

    /// <summary>Returns the manifest as JSON. The file "intro" has its own field, because the game shows it while it
    /// downloads the other files.</summary>
    public override string ToString()
    {
        var intro = streams.Find(s => Path.GetFileNameWithoutExtension(s.name) == "intro");
        return JsonSerializer.Serialize(new ResourcePackagesInfo
        {
            baseurl = "",
            introFileInfo = intro,
            filesInfos = [.. bundles],
            streamFileInfos = [.. streams.Where(s => s != intro)],
        }, JsonOptions);
    }
}
