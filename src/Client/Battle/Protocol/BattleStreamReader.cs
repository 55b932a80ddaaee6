namespace Larkfield;

/// <summary>Decodes the battle server's byte stream into messages. Code 0 starts a Brotli-compressed block of further
/// messages. In a damaged block, only the rest of that block is lost. Other unreadable data, or a block over the
/// limits, ends the reading.</summary>
sealed class BattleStreamReader(Action<object?> deliver)
{
    /// <summary>The limits for a compressed block, including the blocks inside it. They are high because one message
    /// may contain a whole database file.</summary>
    internal const int MostDepth = 8, MostBlockBytes = 32 << 20, MostBlockMessages = 100_000;

    sealed class LimitException(string message) : Exception(message);

    int lastCode = -1, blockBytes, blockMessages;
    bool unknownCodeLogged;
    long bytesDecoded;

    /// <summary>How many bytes of the stream have been decoded and their messages delivered.</summary>
    public long BytesDecoded => Volatile.Read(ref bytesDecoded);

    /// <summary>Reads until the stream ends or contains invalid data, then closes it.</summary>
    public void Run(Stream stream)
    {
        try
        {
            var counted = new CountedStream(stream, count => Volatile.Write(ref bytesDecoded, bytesDecoded + count));
            ReadItems(counted, depth: 0);
        }
        catch (Exception e)
        {
            Log.Error($"The battle stream can't be read after code {lastCode}: {e.Message}");
        }
        finally
        {
            stream.Close();
        }
    }

    void ReadItems(Stream source, int depth)
    {
        var stream = new BufferedStream(source);
        var reader = new BinaryReader(stream);
        for (int code; (code = stream.ReadByte()) >= 0;)
        {
            lastCode = code;
            if (depth > 0 && ++blockMessages > MostBlockMessages)
                throw new LimitException("A block holds too many messages.");
            if (code == 0)
                ReadBlock(reader, depth + 1);
            else
                deliver(vq.ServerPacket.Decode(reader, (byte)code) ?? Unknown(code));
        }
    }

    object? Unknown(int code)
    {
        if (!unknownCodeLogged)
            Log.Error($"The battle server sent the unknown code {code}; what follows may be misread.");
        unknownCodeLogged = true;
        return null;
    }

    void ReadBlock(BinaryReader reader, int depth)
    {
        var size = reader.ReadInt32();
        if (size is < 0 or > MostBlockBytes)
            throw new LimitException($"A block of {size} bytes is not possible.");
        if (depth > MostDepth)
            throw new LimitException("Blocks are nested too deeply.");
        if (depth == 1)
            blockBytes = blockMessages = 0;

        var packed = new LimitSizeReadFromBinaryReader(reader, size);
        using var plain = new BroltiDecompressStream(packed);
        try
        {
            ReadItems(new CountedStream(plain, CountBlockBytes), depth);
        }
        catch (Exception e) when (e is not LimitException)
        {
            Log.Error($"A block of the battle stream is damaged after code {lastCode}: {e.Message}");
        }
        // Skips the rest of the block. After a `LimitException` this line isn't reached, because the rest could be
        // huge.
        packed.Close();
    }

    void CountBlockBytes(int count)
    {
        if ((blockBytes += count) > MostBlockBytes)
            throw new LimitException("A block unpacks to too many bytes.");
    }

    // Passes on another stream's bytes and counts them, so that a limit can be enforced.
    sealed class CountedStream(Stream inner, Action<int> used) : OneWayStream
    {
        int last;

        public override bool CanRead => true;

        public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

        public override int Read(Span<byte> buffer)
        {
            used(last);
            return last = inner.Read(buffer);
        }
    }
}
