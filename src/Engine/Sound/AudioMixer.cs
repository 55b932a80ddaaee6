namespace Larkfield.Engine;

/// Volumes by name, in decibels: 0 leaves a sound as it is, -80 makes it silent. What plays sounds asks for the factor.
public sealed class AudioMixer(params string[] parameters)
{
    const float Silence = -80;

    readonly Dictionary<string, float> decibels = parameters.ToDictionary(name => name, _ => 0f);

    public float Get(string parameter) => decibels[parameter];
    public void Set(string parameter, float value) => decibels[parameter] = value;

    /// What to multiply samples with.
    public float Factor(string parameter) => decibels[parameter] <= Silence ? 0 : MathF.Pow(10, decibels[parameter] / 20);
}
