namespace Larkfield;

/// <summary>Writes downloaded data to a file as it arrives, so that large files aren't held in memory.</summary>
[UnusedHere]
public sealed class VLDownloadHandlerScript(byte[] buffer, string path, object? patchScript) : IDisposable
{
    readonly FileStream fileStream = new(path, FileMode.Create, FileAccess.Write);

    public byte[] Buffer => buffer;
    public object? PatchScript => patchScript;

    public bool ReceiveData(byte[]? data, int dataLength)
    {
        if (data == null || dataLength < 1)
            return false;
        fileStream.Write(data, 0, dataLength);
        return true;
    }

    public void CompleteContent() => fileStream.Dispose();
    public void Dispose() => CompleteContent();
}
