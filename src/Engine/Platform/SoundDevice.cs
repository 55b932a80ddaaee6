using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Adds sound to the samples that are heard next, which are 0 at first. Left and right alternate, from -1 to
/// 1. Called on the sound thread, which must not wait.</summary>
public delegate void SoundSource(Span<float> samples);

/// <summary>Plays sound on the speakers. While the machine has none, the source is still called in real time, but nothing
/// is heard until some are connected.</summary>
public sealed unsafe class SoundDevice : IDisposable
{
    public const int Rate = 48000, Channels = 2;

    static readonly TimeSpan SilentPause = TimeSpan.FromMilliseconds(20);   // between two calls of the source in silence

    readonly SoundSource source;
    readonly float[] samples = new float[4096];
    readonly bool hasDriver;
    readonly object gate = new();   // guards the fields below, and the source while it is called in silence
    readonly Timer? silence;
    readonly long silentSince;
    long silentSamples;
    SDL_AudioStream* stream;
    bool isDisposed;

    GCHandle self;
    bool hasFailed;

    /// <summary>Opens the device. `driver` is the name of an SDL audio driver; null leaves the choice to the system.
    /// "disk" writes to a file.</summary>
    public SoundDevice(SoundSource source, string? driver = null)
    {
        this.source = source;
        self = GCHandle.Alloc(this);
        Drivers.Choose(SDL_HINT_AUDIO_DRIVER, driver);
        hasDriver = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        if (hasDriver && Open())
            return;
        Log.Warning($"No sound: {SDL_GetError()}");
        silentSince = Stopwatch.GetTimestamp();
        silence = new(_ => PassInSilence(), null, SilentPause, SilentPause);
        if (hasDriver)
            SDL_AddEventWatch(&OnEvent, GCHandle.ToIntPtr(self));
    }

    // Opens the speakers, unless they are open already. Any thread may call it.
    bool Open()
    {
        lock (gate)
        {
            if (stream != null || isDisposed)
                return true;
            var format = new SDL_AudioSpec { format = SDL_AudioFormat.SDL_AUDIO_F32LE, channels = Channels, freq = Rate };
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, &Fill, GCHandle.ToIntPtr(self));
            if (stream == null)
                return false;
            silence?.Dispose();
            SDL_ResumeAudioStreamDevice(stream);
            return true;
        }
    }

    // SDL calls it for each event, on any thread. New speakers are opened on another, for that may take a while.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool OnEvent(nint device, SDL_Event* e)
    {
        if (e->Type == SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED && !e->adevice.recording)
            Task.Run(((SoundDevice)GCHandle.FromIntPtr(device).Target!).Open);
        return true;
    }

    // Calls the source for the time that has passed, for only so do sounds end.
    void PassInSilence()
    {
        lock (gate)
        {
            var until = (long)(Stopwatch.GetElapsedTime(silentSince).TotalSeconds * Rate * Channels);
            silentSamples = Math.Max(silentSamples, until - Rate * Channels);   // after standby it needn't go through hours
            for (; stream == null && !isDisposed && silentSamples < until; silentSamples += samples.Length)
            {
                Array.Clear(samples);
                CallSource(samples);
            }
        }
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
        if (hasDriver)
            SDL_RemoveEventWatch(&OnEvent, GCHandle.ToIntPtr(self));
        lock (gate)
            isDisposed = true;
        silence?.Dispose();
        SDL_DestroyAudioStream(stream);
        if (hasDriver)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        self.Free();
    }
}
