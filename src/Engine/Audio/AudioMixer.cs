using System.Globalization;
using System.Xml.Linq;

namespace Larkfield.Engine;

/// <summary>The mixer buses that sounds are routed through. Each bus has a named volume in decibels: 0 leaves sounds
/// unchanged, -80 is silence. A snapshot changes all buses over a period of time, in addition to these volumes:
/// <code><![CDATA[
///     <Mixer>
///       <Bus name="Music" volume="BGMvol" />
///       <Snapshot name="Flying"><Bus name="Music" decibels="-6" lowPass="900" /></Snapshot>
///     </Mixer>
/// ]]></code>
///</summary>
public sealed class AudioMixer : EngineObject
{
    const float Silence = -80;   // decibels
    // The cut-off frequency in hertz from which on a low-pass filter has no audible effect.
    const float NoFilter = 20000;

    /// <summary>The mixer for all sounds. If null, sounds are played unchanged.</summary>
    public static AudioMixer? Default { get; set; }

    readonly List<Bus> buses = [];
    readonly List<Snapshot> snapshots = [];
    double duration, passed;

    sealed class Bus(string name, string parameter)
    {
        public readonly string Name = name, Parameter = parameter;
        public float Volume;
        public Setting Now = Setting.Plain, From = Setting.Plain, To = Setting.Plain;
    }

    readonly record struct Setting(float Decibels, float LowPass)
    {
        public static readonly Setting Plain = new(0, NoFilter);
    }

    /// <summary>The volume and filter of each audio bus in one state of the game, such as "Flying". Buses that aren't
    /// listed get 0 decibels and no filter.</summary>
    public sealed class Snapshot
    {
        readonly AudioMixer mixer;
        readonly Dictionary<string, Setting> settings;

        internal Snapshot(AudioMixer mixer, XElement element)
        {
            this.mixer = mixer;
            Name = Text(element, "name");
            settings = element.Elements("Bus").ToDictionary(b => Text(b, "name"),
                b => new Setting(Number(b, "decibels", 0), Number(b, "lowPass", NoFilter)));
            if (settings.Keys.FirstOrDefault(b => !mixer.buses.Exists(o => o.Name == b)) is { } unknown)
                throw new InvalidDataException($"The snapshot {Name} names the bus {unknown}, which the mixer lacks");
        }

        public string Name { get; }

        public void TransitionTo(float seconds)
        {
            foreach (var bus in mixer.buses)
                (bus.From, bus.To) = (bus.Now, settings.GetValueOrDefault(bus.Name, Setting.Plain));
            (mixer.duration, mixer.passed) = (seconds, 0);
            mixer.Step(0);
        }
    }

    public static AudioMixer Read(string name, string text)
    {
        var root = XElement.Parse(text);
        var mixer = new AudioMixer { Name = name };
        foreach (var bus in root.Elements("Bus"))
            mixer.buses.Add(new(Text(bus, "name"), Text(bus, "volume")) { Volume = Number(bus, "decibels", 0) });
        foreach (var snapshot in root.Elements("Snapshot"))
            mixer.snapshots.Add(new(mixer, snapshot));
        return mixer;
    }

    static string Text(XElement element, string attribute)
        => (string?)element.Attribute(attribute)
            ?? throw new InvalidDataException($"A <{element.Name}> of a mixer needs its {attribute}");

    static float Number(XElement element, string attribute, float otherwise)
        => (string?)element.Attribute(attribute) is { } text ? float.Parse(text, CultureInfo.InvariantCulture) : otherwise;

    /// <summary>Returns the named volume in decibels.</summary>
    public float Get(string parameter) => Find(parameter).Volume;
    public void Set(string parameter, float decibels) => Find(parameter).Volume = decibels;

    Bus Find(string parameter) => buses.Find(b => b.Parameter == parameter)
        ?? throw new ArgumentException(
            $"The mixer has no volume {parameter}; it has {string.Join(", ", buses.Select(b => b.Parameter))}");

    public Snapshot? FindSnapshot(string name) => snapshots.Find(s => s.Name == name);

    internal void Step(float seconds)
    {
        if (passed > duration)
            return;
        passed += seconds;
        var fraction = duration > 0 ? (float)Math.Min(1, passed / duration) : 1;
        foreach (var bus in buses)
            bus.Now = new(float.Lerp(bus.From.Decibels, bus.To.Decibels, fraction),
                // Interpolate frequencies by ratio, because that is how pitch is heard.
                bus.From.LowPass * MathF.Pow(bus.To.LowPass / bus.From.LowPass, fraction));
    }

    /// <summary>Returns how a bus changes samples: the volume factor, and the coefficient of the low-pass filter, where
    /// 1 means no filter.</summary>
    internal (float Factor, float Damping) Effect(string bus)
    {
        foreach (var b in buses)
            if (b.Name == bus)
                return (b.Volume <= Silence ? 0 : MathF.Pow(10, (b.Volume + b.Now.Decibels) / 20),
                    b.Now.LowPass >= NoFilter ? 1 : 1 - MathF.Exp(-2 * MathF.PI * b.Now.LowPass / SoundDevice.Rate));
        return (1, 1);
    }
}
