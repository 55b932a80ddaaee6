using System.Buffers;
using System.IO.MemoryMappedFiles;

namespace Larkfield.Engine;

/// <summary>A memory-mapped file: only the pages that were read take memory, and the system can free them again. It
/// stays mapped until the program ends, as bundles stay open, so no reader can outlive it. The file may be replaced
/// meanwhile, as `AtomicFile` does, but never be written to.</summary>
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
        if (stream.Length is 0 or > int.MaxValue)   // these can't be mapped as a whole
            return File.ReadAllBytes(path);
        using var file = MemoryMappedFile.CreateFromFile(stream, null, 0, MemoryMappedFileAccess.Read,
            HandleInheritability.None, leaveOpen: true);
        var view = file.CreateViewAccessor(0, stream.Length, MemoryMappedFileAccess.Read).SafeMemoryMappedViewHandle;
        byte* first = null;
        view.AcquirePointer(ref first);   // never released, so the file stays mapped
        return new MappedFile(first, (int)stream.Length).Memory;
    }

    public override Span<byte> GetSpan() => new(first, length);
    public override MemoryHandle Pin(int elementIndex = 0) => new(first + elementIndex);
    public override void Unpin() { }
    protected override void Dispose(bool disposing) { }
}
