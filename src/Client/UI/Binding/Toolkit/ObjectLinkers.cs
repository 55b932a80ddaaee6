using System.Numerics;

namespace Larkfield;

// Refers to an asset by its id. Each type of asset has its own subclass.

[LayoutData]
[UnusedHere]
public class MotiveObjectLinker
{
    public string none = "", GUID = "";
}

[UnusedHere]
public class TemplateLinker : MotiveObjectLinker;
[UnusedHere]
public class SoundGroupLinker : MotiveObjectLinker;
[UnusedHere]
public class AnimationClipLinker : MotiveObjectLinker;
[UnusedHere]
public class CSkillPresetLinker : MotiveObjectLinker;
[UnusedHere]
public class CBattleCameraConfigPresetLinker : MotiveObjectLinker;
[UnusedHere]
public class JobPresetLinker : MotiveObjectLinker;

/// <summary>A reference to a scene. In JSON it is written as the scene's name.</summary>
[LayoutData]
public class SceneName : IVLToJsonMarshaler
{
    public string none = "", sceneGUID = "";

    /// <summary>Always empty in the game. Only the tools know the names of the scenes.</summary>
    public string name => "";

    public void Marshal(VLToJson toJson, TextWriter writer) => writer.Write($"\"{name}\"");
}

/// <summary>A rectangle, stored as the positions of its four sides.</summary>
[UnusedHere]
public struct VLRect(float x, float y, float width, float height)
{
    public float xMax = x + width, xMin = x, yMax = y + height, yMin = y;

    /// <summary>Creates the rectangle from x, y, width and height.</summary>
    public VLRect(Vector4 rect) : this(rect.X, rect.Y, rect.Z, rect.W) { }

    public readonly float width => Math.Abs(xMax - xMin);
    public readonly float height => Math.Abs(yMax - yMin);
}

/// <summary>Marks a field that editing tools show as read-only.</summary>
[AttributeUsage(AttributeTargets.Field)]
[UnusedHere]
public sealed class ReadOnlyAttribute : Attribute;

/// <summary>Marks a field in which editing tools allow several values of an enum to be combined.</summary>
[AttributeUsage(AttributeTargets.Field)]
[UnusedHere]
public sealed class EnumBitMask(Type type) : Attribute
{
    public Type type { get; set; } = type;
}
