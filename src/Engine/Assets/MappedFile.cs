using System.Buffers;
using System.IO.MemoryMappedFiles;

namespace Larkfield.Engine;

/// <summary>A file as memory: only what is read of it takes any, and the system takes that back when it runs short. It
/// stays mapped until the program ends, as bundles stay open, so nothing that reads it can outlive it. The file may be
/// replaced meanwhile, as `AtomicFile` does it, but never be written to.</summary>
sealed unsafe class MappedFile : MemoryManager<byte>
{
    readonly byte* first;
    readonly int length;

    MappedFile(byte* first, int length)
    {
        this.first = first;
        this.length = length;
    }

    public static ReadOnlyMemory<byte> Open(string path)
    {
        using var stream = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);
        if (stream.Length is 0 or > int.MaxValue)   // neither can be mapped as one piece
            return File.ReadAllBytes(path);
        using var file = MemoryMappedFile.CreateFromFile(stream, null, 0, MemoryMappedFileAccess.Read,
            HandleInheritability.None, leaveOpen: true);
        var view = file.CreateViewAccessor(0, stream.Length, MemoryMappedFileAccess.Read).SafeMemoryMappedViewHandle;
        byte* first = null;
        view.AcquirePointer(ref first);   // never given back: this keeps it mapped
        return new MappedFile(first, (int)stream.Length).Memory;
    }

    public override Span<byte> GetSpan() => new(first, length);
    public override MemoryHandle Pin(int elementIndex = 0) => new(first + elementIndex);
    public override void Unpin() { }
    protected override void Dispose(bool disposing) { }
}
