namespace Larkfield;

/// <summary>Writes what a download brings to a file as it comes, so that large ones need no memory.</summary>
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
