namespace Larkfield;

/// <summary>The players who see a preset.</summary>
public enum EffectShowOption
{
    /// <summary>Only the player whose selected unit is the caster.</summary>
    SELECTED,
    SUB_HERO,
    ALWAYS,
}

/// <summary>
/// The base of effects that the server starts on the client: a flash, a shake, a camera move, a marker.
/// - It is called on the asset itself, so fields must not hold the state of one invocation.
/// - Whatever it starts must end with the context that it is given.
/// </summary>
public abstract class CSkillPreset : Component
{
    public abstract EffectShowOption showOption { get; }

    /// <summary>Whether it ends when the server closes the effect.</summary>
    public abstract bool IsLinkDuration { get; }

    /// <summary>Plays the preset. `pri` is the battle scene, `go` the object that the message names.</summary>
    public abstract void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context);
}

/// <summary>The common fields of most presets' models.</summary>
[LayoutData]
public abstract class CPresetModel
{
    public EffectShowOption SHOW_OPTION;
    public bool LINK_DURATION;
}

/// <summary>A preset whose model says who sees it and whether it is linked.</summary>
public abstract class CSkillPreset<TModel> : CSkillPreset where TModel : CPresetModel, new()
{
    public TModel model = new();

    public override EffectShowOption showOption => model.SHOW_OPTION;
    public override bool IsLinkDuration => model.LINK_DURATION;
}
