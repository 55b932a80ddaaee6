using System.Numerics;

namespace Larkfield;

/// <summary>The data needed to animate the shader properties of an object.</summary>
public interface IXShaderConfig
{
    CShaderEffectModel model { get; }

    /// <summary>Identifies the animation. A new animation with the same name replaces the one that the object is
    /// playing.</summary>
    string shaderName { get; }
    IXShaderFactory[] factories { get; }
}

public interface IXShaderWorkProperty
{
    int priority { get; }
    bool loop { get; }
}

[LayoutData]
public class CShaderEffectModel : IXShaderWorkProperty
{
    /// <summary>Which players see the effect.</summary>
    public EffectShowOption ALWAYS;

    /// <summary>This effect replaces a running one with the same `shaderName` only if its priority is at least as
    /// high.</summary>
    public int PRIORITY;
    public bool LOOP, LINK_DURATION = true;
    public string? ENABLE_KEYWORD;

    public int priority => PRIORITY;
    public bool loop => LOOP;
}

/// <summary>A keyframe: the property moves from the previous keyframe's value to this one's in `duration`
/// seconds.</summary>
[LayoutData]
public class ShaderEffectItem
{
    public float duration;
}

/// <summary>A preset that animates shader properties of the object's renderers.</summary>
public abstract class CSkillEffectPreset : CSkillPreset
{
    public override EffectShowOption showOption => GetShaderConfig().model.ALWAYS;
    public override bool IsLinkDuration => GetShaderConfig().model.LINK_DURATION;

    public abstract IXShaderConfig GetShaderConfig();

    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
        => go.XApplyShaderWork(GetShaderConfig(), context);
}

/// <summary>Base class of shader effects with settings of the type `TModel`. The `factories` of their animations are
/// created on first use and shared by all invocations.</summary>
public abstract class CSkillEffectPreset<TModel> : CSkillEffectPreset, IXShaderConfig
    where TModel : CShaderEffectModel, new()
{
    public TModel model = new();

    IXShaderFactory[]? _factories;

    CShaderEffectModel IXShaderConfig.model => model;
    public abstract string shaderName { get; }
    public IXShaderFactory[] factories => _factories ??= MakeFactories();

    public override IXShaderConfig GetShaderConfig() => this;

    protected abstract IXShaderFactory[] MakeFactories();
}

public class CShaderColorEffectItem : ShaderEffectItem
{
    public Vector4 color;
}

public class CShaderColorEffectModel : CShaderEffectModel
{
    public string NAME = "";
    public CShaderColorEffectItem[] ITEMS = [];
}

public class CShaderColorEffectPreset : CSkillEffectPreset<CShaderColorEffectModel>
{
    public override string shaderName => model.NAME;

    protected override IXShaderFactory[] MakeFactories()
        => [new XShaderColorFactory<CShaderColorEffectItem>(model.NAME, model.ITEMS, item => item.color)];
}

public class CShaderFloatEffectItem : ShaderEffectItem
{
    public float Float;
}

public class CShaderFloatEffectModel : CShaderEffectModel
{
    public string NAME = "";
    public CShaderFloatEffectItem[] ITEMS = [];
}

public class CShaderFloatEffectPreset : CSkillEffectPreset<CShaderFloatEffectModel>
{
    public override string shaderName => model.NAME;

    protected override IXShaderFactory[] MakeFactories()
        => [new XShaderFloatFactory<CShaderFloatEffectItem>(model.NAME, model.ITEMS, item => item.Float)];
}

public class CShaderOutlineEffectItem : ShaderEffectItem
{
    public Vector4 color;
    public float border;
}

public class CShaderOutlineEffectModel : CShaderEffectModel
{
    public CShaderOutlineEffectItem[] items = [];
}

public class CShaderOutlineEffectPreset : CSkillEffectPreset<CShaderOutlineEffectModel>
{
    public override string shaderName => "@outline";

    protected override IXShaderFactory[] MakeFactories() =>
    [
        new XShaderColorFactory<CShaderOutlineEffectItem>("_OutlineColor", model.items, item => item.color),
        new XShaderFloatFactory<CShaderOutlineEffectItem>("_OutlineBorder", model.items, item => item.border),
    ];
}

public class CShaderRimEffectItem : ShaderEffectItem
{
    public Vector4 color;
    public float power;
}

public class CShaderRimEffectModel : CShaderEffectModel
{
    public CShaderRimEffectItem[] items = [];
}

public class CShaderRimEffectPreset : CSkillEffectPreset<CShaderRimEffectModel>
{
    public override string shaderName => "@rim";

    protected override IXShaderFactory[] MakeFactories() =>
    [
        new XShaderColorFactory<CShaderRimEffectItem>("_RimColor", model.items, item => item.color),
        new XShaderFloatFactory<CShaderRimEffectItem>("_RimPower", model.items, item => item.power),
    ];
}
