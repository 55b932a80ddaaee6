using System.Buffers;
using System.IO.MemoryMappedFiles;

namespace Larkfield.Engine;

/// <summary>A memory-mapped file. Only pages that were read use memory, and the system can free them again. Stays
/// mapped until the program ends, so its memory never becomes invalid. The file may be replaced by another one, as
/// `AtomicFile` does, but must not be overwritten.</summary>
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
        if (stream.Length is 0 or > int.MaxValue)   // Empty files and files over 2 GB can't be mapped as one block.
            return File.ReadAllBytes(path);
        using var file = MemoryMappedFile.CreateFromFile(stream, null, 0, MemoryMappedFileAccess.Read,
            HandleInheritability.None, leaveOpen: true);
        var view = file.CreateViewAccessor(0, stream.Length, MemoryMappedFileAccess.Read).SafeMemoryMappedViewHandle;
        byte* first = null;
        view.AcquirePointer(ref first);   // The pointer is never released, so the file stays mapped.
        return new MappedFile(first, (int)stream.Length).Memory;
    }

    public override Span<byte> GetSpan() => new(first, length);
    public override MemoryHandle Pin(int elementIndex = 0) => new(first + elementIndex);
    public override void Unpin() { }
    protected override void Dispose(bool disposing) { }
}
