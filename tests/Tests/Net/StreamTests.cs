using System.IO.Compression;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;

namespace Larkfield.Tests.Net;

public class StreamTests
{
    [Fact]
    public void A_pipe_hands_everything_over_in_order_and_holds_the_writer_up_when_full()
    {
        var pipe = new VLPipeStream();
        var sent = RandomNumberGenerator.GetBytes(3_000_000);
        var written = 0;
        var writing = Task.Run(() =>
        {
            for (int at = 0, n = 1; at < sent.Length; at += n, n = n * 7 % 9973 + 1)
            {
                n = Math.Min(n, sent.Length - at);
                pipe.Write(sent, at, n);
                Volatile.Write(ref written, at + n);
            }
            pipe.Close();
        });
        Thread.Sleep(50);
        Assert.InRange(Volatile.Read(ref written), 0, VLPipeStream.BUF_SIZE);

        var got = new MemoryStream();
        pipe.CopyTo(got, 777);
        Assert.True(writing.Wait(Patience.Limit));
        Assert.Equal(sent, got.ToArray());
        Assert.Equal(0, pipe.Read(new byte[1], 0, 1));
    }

    [Fact]
    public void A_read_ends_where_the_ring_does()
    {
        var pipe = new VLPipeStream();
        var buffer = new byte[VLPipeStream.BUF_SIZE];
        pipe.Write(buffer, 0, 4086);
        Assert.Equal(4086, pipe.Read(null, 0, 4086));
        pipe.Write(buffer, 0, 60);
        Assert.Equal(10, pipe.Read(buffer, 0, 100));
        Assert.Equal(50, pipe.Read(buffer, 0, 100));
    }

    [Fact]
    public void Closing_a_pipe_frees_both_sides()
    {
        var pipe = new VLPipeStream();
        pipe.Write(new byte[VLPipeStream.BUF_SIZE]);
        var writing = Assert.ThrowsAsync<IOException>(() => Task.Run(() => pipe.Write([1])));
        pipe.Close();
        Assert.True(writing.Wait(Patience.Limit));
        Assert.Equal(VLPipeStream.BUF_SIZE, pipe.Read(null, 0, 9999));
        Assert.Equal(0, pipe.Read(null, 0, 1));

        var empty = new VLPipeStream();
        var reading = Task.Run(() => empty.Read(new byte[9], 0, 9));
        Thread.Sleep(20);
        empty.Close();
        Assert.True(reading.Wait(Patience.Limit));
        Assert.Equal(0, reading.Result);
    }

    [Fact]
    public void A_limited_pipe_reads_one_text_and_goes_on_behind_it()
    {
        var pipe = new VLPipeStream();
        pipe.Write(Encoding.UTF8.GetBytes("한글!rest!next"));
        Assert.Equal("한글!", pipe.SetLimit(7).ReadToEnd());
        Assert.Equal(0, pipe.Read(new byte[9], 0, 9));
        pipe.Discard();
        Assert.Equal('r', pipe.SetLimit(5).Read());
        pipe.Discard();
        Assert.Equal("next", pipe.SetLimit(4).ReadToEnd());
    }

    [Fact]
    public void Brotli_both_ways_and_what_ends_it()
    {
        var plain = Encoding.UTF8.GetBytes(string.Concat(Enumerable.Range(0, 20_000).Select(i => $"줄 {i * 7919 % 10007}\n")));
        var packed = new MemoryStream();
        var packer = new BroltiCompressStream(packed, 5, 20, 0);
        packer.Write(plain, 0, 10);
        packer.Write(plain, 10, plain.Length - 10);
        packer.Close();
        packer.Close();
        Assert.True(packed.Length > 4096);
        Assert.Equal(plain, Read(new BrotliStream(new MemoryStream(packed.ToArray()), CompressionMode.Decompress), 4096));

        byte[] more = [.. packed.ToArray(), .. new byte[5000]];
        Assert.Equal(plain, Read(new BroltiDecompressStream(new MemoryStream(more)), 4096));
        Assert.Equal(plain[..3000], Read(new BroltiDecompressStream(new MemoryStream(more)), 1, 3000));

        var cut = Read(new BroltiDecompressStream(new MemoryStream(more[..5000])), 4096);
        Assert.Equal(plain[..cut.Length], cut);
        Assert.InRange(cut.Length, 1000, plain.Length - 1);
        Assert.Empty(Read(new BroltiDecompressStream(new MemoryStream()), 4096));
        Assert.Empty(Read(new BroltiDecompressStream(new MemoryStream([.. Enumerable.Repeat((byte)0xFF, 6000)])), 4096));
    }

    [Fact]
    public void A_limited_view_leaves_its_reader_right_behind_it()
    {
        var reader = new BinaryReader(new MemoryStream([.. Enumerable.Range(0, 200).Select(i => (byte)i)]));
        using (var view = new LimitSizeReadFromBinaryReader(reader, 100))
            Assert.Equal(7, view.Read(new byte[7], 0, 7));
        Assert.Equal(100, reader.ReadByte());
        Assert.Equal(40, Read(new LimitSizeStream(new MemoryStream(new byte[100]), 40), 33).Length);
    }

    static byte[] Read(Stream stream, int atOnce, int most = int.MaxValue)
    {
        var all = new MemoryStream();
        var buffer = new byte[atOnce];
        while (all.Length < most && stream.Read(buffer, 0, atOnce) is > 0 and var n)
            all.Write(buffer, 0, n);
        return all.ToArray();
    }

    [Fact]
    public void A_session_buffer_gives_whole_values_or_waits_for_more()
    {
        var buffer = new SessionBuffer();
        buffer.Write([1, 2]);
        Assert.Equal(SocketError.WouldBlock, Assert.Throws<SocketException>(() => buffer.ReadInt()).SocketErrorCode);
        Assert.Equal(0x0201, buffer.ReadShort());
        Assert.Throws<SocketException>(() => buffer.ReadByte());
        Assert.ThrowsAny<ArgumentException>(() => buffer.Read(-1));
        Assert.ThrowsAny<ArgumentException>(() => buffer.Consume(-1));

        buffer.Write(Encoding.UTF8.GetBytes("{\"Type\":\"QUEST_DONE\"}oops!" + new string('x', 300)));
        Assert.Equal("QUEST_DONE", buffer.ToObject<vw.SessionMessage>(21).Type);
        Assert.ThrowsAny<Exception>(() => buffer.ToObject<vw.SessionMessage>(5));
        Assert.Equal(new string('x', 300), buffer.ReadString(300));
        Assert.Equal(0, buffer.availableBytes);
    }

    [Fact]
    public void A_chunked_body_is_read_to_its_end_and_a_broken_one_never_passes_for_whole()
    {
        var told = new List<bool>();
        HttpResponseStream Body(string text)
            => new(200, [], new ChunkedStream(new MemoryStream(Encoding.ASCII.GetBytes(text)), true), told.Add, null);

        using (var body = Body("5\r\nhello\r\nA\r\n, chunked!\r\n0\r\n\r\n"))
            Assert.Equal("hello, chunked!", new StreamReader(body, leaveOpen: true).ReadToEnd());
        Assert.Equal([true], told);
        foreach (var broken in new[] { "5\r\nhel", "5\r\nhello\r\n", "5;ext=1\r\nhello", "FFFFFFFF\r\nhello" })
        {
            using var body = Body(broken);
            Assert.ThrowsAny<Exception>(() => body.CopyTo(Stream.Null));
        }
        Assert.Equal([true, false, false, false, false], told);
    }
}
