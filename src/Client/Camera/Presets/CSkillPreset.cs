namespace Larkfield;

/// <summary>Which players see an effect that the server triggers, such as a flash.</summary>
public enum EffectShowOption
{
    /// <summary>Only the player whose selected hero caused the effect sees it.</summary>
    SELECTED,
    SUB_HERO,
    ALWAYS,
}

/// <summary>The base class of effects that the server triggers on the client, such as a flash or a camera movement. The
/// component is a shared asset, so its fields must not hold the state of one effect. Whatever an effect starts must end
/// with its `context`.</summary>
public abstract class CSkillPreset : Component
{
    public abstract EffectShowOption showOption { get; }

    /// <summary>Whether the effect lasts until the server ends it.</summary>
    public abstract bool IsLinkDuration { get; }

    /// <summary>Plays the preset on `go`, the object that the server's message names. `pri` is the battle
    /// scene.</summary>
    public abstract void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context);
}

/// <summary>Settings of an effect that the server triggers: who sees it, and whether it lasts until the server ends
/// it.</summary>
[LayoutData]
public abstract class CPresetModel
{
    public EffectShowOption SHOW_OPTION;
    public bool LINK_DURATION;
}

/// <summary>Base class of the effects, such as a camera movement, whose settings are stored in `model`.</summary>
public abstract class CSkillPreset<TModel> : CSkillPreset where TModel : CPresetModel, new()
{
    public TModel model = new();

    public override EffectShowOption showOption => model.SHOW_OPTION;
    public override bool IsLinkDuration => model.LINK_DURATION;
}
