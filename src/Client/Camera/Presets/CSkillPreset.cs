namespace Larkfield;

/// Who sees a preset.
public enum EffectShowOption
{
    /// Only the player whose selected unit is the caster.
    SELECTED,
    SUB_HERO,
    ALWAYS,
}

/// What an effect of the server does on the client: a flash, a shake, a camera move, a marker.
/// - It is called on the asset itself, never on a copy, so it keeps nothing of one invocation in its fields.
/// - Whatever it starts must end with the context that it is given.
public abstract class CSkillPreset : Component
{
    public abstract EffectShowOption showOption { get; }

    /// Its context ends when the server closes the effect.
    public abstract bool IsLinkDuration { get; }

    /// `pri` is the battle scene, `go` the object that the message names.
    public abstract void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context);
}

/// What the models of most presets begin with.
[LayoutData]
public abstract class CPresetModel
{
    public EffectShowOption SHOW_OPTION;
    public bool LINK_DURATION;
}

/// A preset whose model says who sees it and whether it is linked.
public abstract class CSkillPreset<TModel> : CSkillPreset where TModel : CPresetModel, new()
{
    public TModel model = new();

    public override EffectShowOption showOption => model.SHOW_OPTION;
    public override bool IsLinkDuration => model.LINK_DURATION;
}
