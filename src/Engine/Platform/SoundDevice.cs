using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Adds sound to the samples that are heard next, which are 0 at first. Left and right alternate, from -1 to
/// 1. Called on the sound thread, which must not wait.</summary>
public delegate void SoundSource(Span<float> samples);

/// <summary>Plays sound on the speakers. On a machine without any, the source is still called in real time, but nothing
/// is heard.</summary>
public sealed unsafe class SoundDevice : IDisposable
{
    public const int Rate = 48000, Channels = 2;

    readonly SoundSource source;
    readonly float[] samples = new float[4096];
    readonly SDL_AudioStream* stream;
    GCHandle self;
    bool hasFailed;

    /// <summary>`driver` is the name of an SDL audio driver; null leaves the choice to the system. "disk" writes to a
    /// file.</summary>
    public SoundDevice(SoundSource source, string? driver = null)
    {
        this.source = source;
        self = GCHandle.Alloc(this);
        stream = Open(driver);
        if (stream == null)
        {
            Log.Warning($"No sound: {SDL_GetError()}");
            stream = Open("dummy");
        }
        SDL_ResumeAudioStreamDevice(stream);
    }

    SDL_AudioStream* Open(string? driver)
    {
        Drivers.Choose(SDL_HINT_AUDIO_DRIVER, driver);
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
            return null;
        var format = new SDL_AudioSpec { format = SDL_AudioFormat.SDL_AUDIO_F32LE, channels = Channels, freq = Rate };
        var opened = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, &Fill, GCHandle.ToIntPtr(self));
        if (opened == null)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        return opened;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Fill(nint device, SDL_AudioStream* stream, int bytesNeeded, int bytesTotal)
        => ((SoundDevice)GCHandle.FromIntPtr(device).Target!).Fill(stream, bytesNeeded / sizeof(float));

    void Fill(SDL_AudioStream* into, int needed)
    {
        while (needed > 0)
        {
            var next = samples.AsSpan(0, Math.Min(needed, samples.Length));
            next.Clear();
            CallSource(next);
            fixed (float* from = next)
                SDL_PutAudioStreamData(into, (nint)from, next.Length * sizeof(float));
            needed -= next.Length;
        }
    }

    // Calls the source. What it throws must not reach the system's thread. It is called again even then, for only so do
    // sounds end.
    void CallSource(Span<float> next)
    {
        try
        {
            source(next);
        }
        catch (Exception e)
        {
            next.Clear();
            if (!hasFailed)
                Log.Exception(e);
            hasFailed = true;
        }
    }

    public void Dispose()
    {
        SDL_DestroyAudioStream(stream);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        self.Free();
    }
}
