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

/// A scene, written as its name alone.
[LayoutData]
public class SceneName : IVLToJsonMarshaler
{
    public string none = "", sceneGUID = "";

    /// Only the tools that fill `sceneGUID` know names.
    public string name => "";

    public void Marshal(VLToJson toJson, TextWriter writer) => writer.Write($"\"{name}\"");
}

/// A rectangle by its sides.
public struct VLRect(float x, float y, float width, float height)
{
    public float xMax = x + width, xMin = x, yMax = y + height, yMin = y;

    /// From x, y, width and height.
    public VLRect(Vector4 rect) : this(rect.X, rect.Y, rect.Z, rect.W) { }

    public readonly float width => Math.Abs(xMax - xMin);
    public readonly float height => Math.Abs(yMax - yMin);
}

/// Tools show the field and don't change it.
[AttributeUsage(AttributeTargets.Field)]
public sealed class ReadOnlyAttribute : Attribute;

/// Tools let choose several values of an enumeration for the field.
[AttributeUsage(AttributeTargets.Field)]
public sealed class EnumBitMask(Type type) : Attribute
{
    public Type type { get; set; } = type;
}
