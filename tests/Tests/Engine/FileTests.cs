namespace Larkfield.Tests.Engine;

public class FileTests
{
    // Two programs that share a folder may write the same file at the same time.
    [Fact]
    public void Many_can_write_the_same_file_at_once()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        var path = Path.Combine(folder, "file");
        var content = new byte[100_000];
        Parallel.For(0, 50, _ => AtomicFile.Write(path, content));
        Assert.Equal([path], Directory.GetFiles(folder));
        Assert.Equal(content, File.ReadAllBytes(path));
        Directory.Delete(folder, recursive: true);
    }
}
