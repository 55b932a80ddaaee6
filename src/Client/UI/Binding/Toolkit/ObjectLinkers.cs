using System.Numerics;

namespace Larkfield;

// References to assets by their numbers, as presets keep them. The class tells the kind of asset.

[LayoutData]
public class MotiveObjectLinker
{
    public string none = "", GUID = "";
}

public class TemplateLinker : MotiveObjectLinker;
public class SoundGroupLinker : MotiveObjectLinker;
public class AnimationClipLinker : MotiveObjectLinker;
public class CSkillPresetLinker : MotiveObjectLinker;
public class CBattleCameraConfigPresetLinker : MotiveObjectLinker;
public class JobPresetLinker : MotiveObjectLinker;

/// <summary>A scene, written as its name alone.</summary>
[LayoutData]
public class SceneName : IVLToJsonMarshaler
{
    public string none = "", sceneGUID = "";

    /// <summary>Always empty; names are only known to the tools that fill `sceneGUID`.</summary>
    public string name => "";

    public void Marshal(VLToJson toJson, TextWriter writer) => writer.Write($"\"{name}\"");
}

/// <summary>A rectangle by its sides.</summary>
public struct VLRect(float x, float y, float width, float height)
{
    public float xMax = x + width, xMin = x, yMax = y + height, yMin = y;

    /// <summary>Creates it from x, y, width and height.</summary>
    public VLRect(Vector4 rect) : this(rect.X, rect.Y, rect.Z, rect.W) { }

    public readonly float width => Math.Abs(xMax - xMin);
    public readonly float height => Math.Abs(yMax - yMin);
}

/// <summary>Marks a field that tools show and don't change.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ReadOnlyAttribute : Attribute;

/// <summary>Lets tools choose several values of an enumeration for the field.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class EnumBitMask(Type type) : Attribute
{
    public Type type { get; set; } = type;
}
