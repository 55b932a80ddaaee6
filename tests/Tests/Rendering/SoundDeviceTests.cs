using System.Runtime.InteropServices;
using Larkfield.Tests.Engine;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Tests.Rendering;

public class SoundDeviceTests : EngineTest
{
    int asked;

    void Count(Span<float> samples)
    {
        foreach (ref var sample in samples)
            sample = asked++ % 1000 / 1000f;
    }

    void PlayUntil(int samples, string driver)
    {
        using var device = new SoundDevice(Count, driver);
        Patience.Until(() => Volatile.Read(ref asked) > samples, "The source was not asked");
    }

    [Fact]
    public void What_the_source_fills_in_is_heard()
    {
        var file = Path.GetTempFileName();
        SDL_SetHint(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, file);
        PlayUntil(20_000, "disk");
        var heard = MemoryMarshal.Cast<byte, float>(File.ReadAllBytes(file)).ToArray();
        File.Delete(file);
        // Skip the silence at the start of the device's output.
        Assert.Equal(Enumerable.Range(1, 10_000).Select(i => i % 1000 / 1000f), heard.SkipWhile(s => s == 0).Take(10_000));
    }

    [Fact]
    public void A_source_that_fails_is_asked_again()
    {
        var times = 0;
        using var device = new SoundDevice(_ =>
        {
            if (Interlocked.Increment(ref times) < 3)
                throw new InvalidDataException("broken on purpose");
        }, "none");
        Patience.Until(() => Volatile.Read(ref times) > 5, "The source was not asked again");
        Assert.Single(LogLines, line => line.Text.Contains("broken on purpose"));
    }

    [Fact]
    public void Without_loudspeakers_time_goes_on()
    {
        PlayUntil(5000, "none");
        Assert.Contains(LogLines, l => l.Text.StartsWith("No sound", StringComparison.Ordinal));
    }

    [Fact]
    public void Loudspeakers_are_heard_as_soon_as_they_are_connected()
    {
        var folder = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName());
        var file = Path.Combine(folder, "heard");
        SDL_SetHint(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, file);
        using (var device = new SoundDevice(Count, "disk"))
        {
            Patience.Until(() => Volatile.Read(ref asked) > 5000, "The source was not asked in silence");
            Directory.CreateDirectory(folder);
            var added = new SDL_Event { adevice = new() { type = SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED } };
            unsafe
            {
                SDL_PushEvent(&added);
            }
            Patience.Until(() => File.Exists(file) && new FileInfo(file).Length > 10_000, "Nothing is heard");
        }
        Directory.Delete(folder, recursive: true);
    }
}
