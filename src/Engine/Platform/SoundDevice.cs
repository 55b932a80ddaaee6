using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Adds sound to `samples`, which are silent at first and will be played next. Left and right samples
/// alternate and range from -1 to 1. Called on the audio thread, so it must not block.</summary>
public delegate void SoundSource(Span<float> samples);

/// <summary>Plays sound on the speakers. Without speakers, the sounds advance silently.</summary>
public sealed unsafe class SoundDevice : IDisposable
{
    public const int Rate = 48000, Channels = 2;

    // Without speakers, the sounds advance in steps of this length.
    static readonly TimeSpan SilentPause = TimeSpan.FromMilliseconds(20);

    // The time between two attempts to reach a sound server that has ended.
    static readonly TimeSpan ServerPause = TimeSpan.FromSeconds(2);

    readonly SoundSource source;
    readonly float[] samples = new float[4096];
    // Protects the following fields, because several threads use the device.
    readonly object gate = new();
    bool hasDriver;
    Timer? silence;
    long silentSince, silentSamples;
    SDL_AudioStream* stream;
    bool isDisposed;

    GCHandle self;
    bool hasFailed;

    /// <summary>Opens the device. `driver` is the name of an SDL audio driver, such as "disk", which writes to a file.
    /// If it is null, the system chooses one.</summary>
    public SoundDevice(SoundSource source, string? driver = null)
    {
        this.source = source;
        self = GCHandle.Alloc(this);
        Drivers.Choose(SDL_HINT_AUDIO_DRIVER, driver);
        SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_EVENTS);   // `OnEvent` must outlast a restart of the sound.
        hasDriver = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        if (!hasDriver || !Open())
        {
            Log.Warning($"No sound: {SDL_GetError()}");
            BeginSilence();
        }
        SDL_AddEventWatch(&OnEvent, GCHandle.ToIntPtr(self));
    }

    void BeginSilence()
    {
        (silentSince, silentSamples) = (Stopwatch.GetTimestamp(), 0);
        silence = new(_ => PassInSilence(), null, SilentPause, SilentPause);
    }

    // Opens the speakers if they aren't open yet. Can be called from any thread.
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

    // When the sound server has ended, SDL finds no speakers any more, even if there is a new one. Only a restart of its
    // sound connects it again.
    void RestartWithoutSpeakers()
    {
        lock (gate)
        {
            if (stream == null || isDisposed || HasSpeakers())
                return;
            var server = SDL_GetCurrentAudioDriver();
            SDL_DestroyAudioStream(stream);
            stream = null;
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            BeginSilence();
            Connect(server);
        }
    }

    // Tries again until the server is there. SDL mustn't choose another one meanwhile, which could take the speakers.
    void Connect(string? server)
    {
        lock (gate)
        {
            if (isDisposed)
                return;
            Drivers.Choose(SDL_HINT_AUDIO_DRIVER, server);
            hasDriver = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            if (hasDriver)
                Open();
            else
                Task.Delay(ServerPause).ContinueWith(_ => Connect(server), TaskScheduler.Default);
        }
    }

    static bool HasSpeakers()
    {
        int count;
        SDL_free(SDL_GetAudioPlaybackDevices(&count));
        return count > 0;
    }

    // SDL calls this for each event, on any thread. Speakers are opened on another thread, because that can take a while.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool OnEvent(nint device, SDL_Event* e)
    {
        var self = (SoundDevice)GCHandle.FromIntPtr(device).Target!;
        if (e->Type == SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED && !e->adevice.recording)
            Task.Run(self.Open);
        else if (e->Type == SDL_EventType.SDL_EVENT_AUDIO_DEVICE_REMOVED && !e->adevice.recording)
            Task.Run(self.RestartWithoutSpeakers);
        return true;
    }

    // Advances the sounds while there is no audio device, so that they still finish.
    void PassInSilence()
    {
        lock (gate)
        {
            var until = (long)(Stopwatch.GetElapsedTime(silentSince).TotalSeconds * Rate * Channels);
            // If the computer was asleep, the clock may have advanced by hours. Process only the last second of that
            // time.
            silentSamples = Math.Max(silentSamples, until - Rate * Channels);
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

    // Calls the sound source. Its exceptions are caught, because they must not reach SDL's thread.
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
        SDL_RemoveEventWatch(&OnEvent, GCHandle.ToIntPtr(self));
        lock (gate)
            isDisposed = true;
        silence?.Dispose();
        SDL_DestroyAudioStream(stream);
        if (hasDriver)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_EVENTS);
        self.Free();
    }
}
