using System.Security.Cryptography;
using System.Text;

namespace Larkfield.Engine;

/// <summary>Thrown if a bundle can't be used. The message tells how to fix it.</summary>
public sealed class BundleException(string message, Exception? inner = null) : Exception(message, inner);

/// <summary>A file in a bundle: its path, the name of its `AssetKind`, and its content.</summary>
public readonly record struct BundledFile(string Path, string Kind, ReadOnlyMemory<byte> Content);

/// <summary>The file format of bundles: an index with the dependencies and each file's path, kind and length, followed
/// by the files. The output is deterministic.</summary>
public static class BundleFile
{
    static ReadOnlySpan<byte> Mark => "LFB1"u8;

    /// <summary>Returns the SHA-256 hash that is used as a file's name in the content folder.</summary>
    public static string HashOf(ReadOnlySpan<byte> content) => Convert.ToHexStringLower(SHA256.HashData(content));

    public static byte[] Write(IReadOnlyCollection<string> dependencies, IReadOnlyCollection<BundledFile> files)
    {
        var index = new MemoryStream();
        var writer = new BinaryWriter(index, Encoding.UTF8);
        writer.Write(Mark);
        writer.Write(dependencies.Count);
        foreach (var name in dependencies)
            writer.Write(name);
        writer.Write(files.Count);
        foreach (var file in files)
        {
            writer.Write(file.Path);
            writer.Write(file.Kind);
            writer.Write(file.Content.Length);
        }
        var bundle = new byte[index.Length + files.Sum(file => (long)file.Content.Length)];
        index.GetBuffer().AsSpan(0, (int)index.Length).CopyTo(bundle);
        var start = (int)index.Length;
        foreach (var file in files)
        {
            file.Content.CopyTo(bundle.AsMemory(start));
            start += file.Content.Length;
        }
        return bundle;
    }

    /// <summary>Reads a bundle. `name` is the file's name for the message if it is damaged.</summary>
    public static unsafe (string[] Dependencies, BundledFile[] Files) Read(ReadOnlyMemory<byte> bundle,
        string name = "This")
    {
        try
        {
            if (!bundle.Span.StartsWith(Mark))
                throw new InvalidDataException("it doesn't begin like one");
            using var pin = bundle.Pin();
            using var stream = new UnmanagedMemoryStream((byte*)pin.Pointer, bundle.Length) { Position = Mark.Length };
            var reader = new BinaryReader(stream, Encoding.UTF8);
            var dependencies = new string[ReadCount(reader)];
            for (var i = 0; i < dependencies.Length; i++)
                dependencies[i] = reader.ReadString();
            var files = new (string Path, string Kind, int Length)[ReadCount(reader)];
            for (var i = 0; i < files.Length; i++)
                files[i] = (reader.ReadString(), reader.ReadString(), reader.ReadInt32());
            if (files.Any(f => f.Length < 0) || files.Sum(f => (long)f.Length) != bundle.Length - stream.Position)
                throw new InvalidDataException("its length differs from its index");
            var start = (int)stream.Position;
            var result = new BundledFile[files.Length];
            for (var i = 0; i < files.Length; i++)
            {
                var (path, kind, length) = files[i];
                result[i] = new(path, kind, bundle.Slice(start, length));
                start += length;
            }
            return (dependencies, result);
        }
        catch (Exception e) when (e is IOException or InvalidDataException or FormatException or ArgumentException)
        {
            throw new BundleException(
                $"{name} is no bundle, or it is damaged: {e.Message}. "
                + "Delete the file and start again: it is fetched or built anew.", e);
        }
    }

    // Reads the number of entries that follow. Each entry has at least one byte, so a number larger than the rest of
    // the file means that the file is damaged. Checked here, before memory is allocated.
    static int ReadCount(BinaryReader reader)
    {
        var count = reader.ReadInt32();
        return count >= 0 && count <= reader.BaseStream.Length - reader.BaseStream.Position
            ? count : throw new InvalidDataException("its index makes no sense");
    }
}
