using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.StaticData;

/// <summary>Tests downloads from a server that sends exactly the bytes that a test specifies, including invalid
/// replies.</summary>
public sealed class TransferTests : EngineTest
{
    // The downloaded file. Even compressed, it is larger than several download buffers.
    static readonly byte[] Content = new Random(1).GetItems<byte>([1, 2, 3, 4, 5, 6, 7, 8], 900_000), Packed = Pack(Content);

    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("larkfield-transfer-");
    readonly TimeSpan patience = VLPluginManager.Patience;

    public override void Dispose()
    {
        VLPluginManager.Patience = patience;
        listener.Dispose();
        folder.Delete(recursive: true);
        base.Dispose();
    }

    static byte[] Pack(byte[] bytes)
    {
        var packed = new byte[bytes.Length];
        Assert.True(BrotliEncoder.TryCompress(bytes, packed, out var length, quality: 1, window: 22));
        return packed[..length];
    }

    // Answers one request. With `stays`, the server waits until the client closes the connection.
    string Serve(byte[] body, int status = 200, int missing = 0, bool stays = false)
    {
        listener.Start();
        NetCommon.StartThread("Test server", () =>
        {
            using var link = listener.AcceptTcpClient();
            var request = new StreamReader(link.GetStream());
            while (request.ReadLine() is { Length: > 0 }) { }
            link.Client.Send(Encoding.ASCII.GetBytes(
                $"HTTP/1.1 {status} -\r\nConnection: close\r\nContent-Length: {body.Length + missing}\r\n\r\n"));
            link.Client.Send(body, SocketFlags.None, out _);
            if (stays)
                link.Client.Receive(new byte[1], SocketFlags.None, out _);
        });
        return $"http://{listener.LocalEndpoint}/file";
    }

    [Theory]
    [InlineData("whole", VLPluginManager.OK)]
    [InlineData("packed copy breaks off", VLPluginManager.DAMAGED)]
    [InlineData("not packed", VLPluginManager.DAMAGED)]
    [InlineData("link breaks", VLPluginManager.NO_ANSWER)]
    [InlineData("stalls", VLPluginManager.TIMED_OUT)]
    [InlineData("forbidden", 10403)]
    [InlineData("not there", 10404)]
    [InlineData("no address", VLPluginManager.NO_ANSWER)]
    public void A_file_is_there_when_all_of_it_has_come(string what, int result)
    {
        if (what == "stalls")
            VLPluginManager.Patience = TimeSpan.FromSeconds(0.3);
        var url = what switch
        {
            "whole" => Serve(Packed),
            "packed copy breaks off" => Serve(Packed[..^100]),
            "not packed" => Serve([.. Enumerable.Repeat((byte)0xFF, 100)]),
            "link breaks" => Serve(Packed[..^100], missing: 100),
            "stalls" => Serve(Packed[..^100], missing: 100, stays: true),
            "forbidden" => Serve([], 403),
            "not there" => Serve([], 404),
            _ => "file",
        };
        var (file, hash, progress) = (Path.Combine(folder.FullName, "file"), new byte[32], 0L);
        Assert.Equal(result, VLPluginManager.download_brotli(url, file, hash, ref progress));
        Assert.Equal(result == VLPluginManager.OK ? [file] : [], Directory.GetFiles(folder.FullName));
        if (result != VLPluginManager.OK)
            return;
        Assert.Equal(Content, File.ReadAllBytes(file));
        Assert.Equal(SHA256.HashData(Content), hash);
        Assert.Equal(Content.Length, progress);
    }

    [Theory]
    [InlineData(3, true, VLPluginManager.OK)]
    [InlineData(0, false, VLPluginManager.OK)]
    [InlineData((64 << 20) + 1, false, VLPluginManager.TOO_LARGE)]
    public void Memory_takes_what_is_neither_empty_nor_endless(int length, bool isTaken, int result)
        => Assert.Equal((isTaken ? length : null, result),
            (VLPluginManager.downloadToMemory(Serve(new byte[length]), out var code)?.Length, code));

    [Fact]
    public void Addresses()
    {
        Assert.Equal("http://login.http.test:81/info/prelogin", UrlManager.GetURLPreLogin("login.http.test:81"));
        Assert.Equal("https://login.test/info/getuserseq", UrlManager.GetURLGetUserSeq("https://login.test"));
        Assert.Matches(@"/conf/android/release/1\.2\.3/server_info\.conf\?\d+$",
            UrlManager.GetURLServiceInfoConf("release", "android", "1.2.3"));
    }
}
