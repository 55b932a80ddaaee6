namespace Larkfield;

[UnusedHere]
public interface IShaderEffectModel
{
    bool always { get; }
    int priority { get; }
    bool loop { get; }
    bool endWithSkill { get; }
    bool ignoreFreeze { get; }
}

/// <summary>Settings of a shader effect in the format of older assets. The effects themselves use `CShaderEffectModel`
/// instead.</summary>
[LayoutData]
[UnusedHere]
public class ShaderEffectModel : IShaderEffectModel
{
    public bool always { get; set; }
    public int priority { get; set; }
    public bool loop { get; set; }
    public bool endWithSkill { get; set; } = true;
    public bool ignoreFreeze { get; set; } = true;
}
