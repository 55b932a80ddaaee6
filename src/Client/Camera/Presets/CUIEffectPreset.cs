namespace Larkfield;

[LayoutData]
public class CUIAtlasItem
{
    public string SHORTCUT_NAME = "";
    public Atlas? ATLAS;
    public string? SPRITE_NAME;
}

[LayoutData]
public class CUISetTextItem
{
    public string SHORTCUT_NAME = "", TEXT = "";
}

[LayoutData]
public class CUIAnimationItem
{
    public string SHORTCUT_NAME = "", ANIMATION_NAME = "";
}

public class CUIEffectModel : CPresetModel
{
    /// <summary>Only one preset with the same tag can run. A new one replaces it unless its priority is
    /// lower.</summary>
    public string? TAG;
    public int PRIORITY;

    /// <summary>The maximum duration of the changes to the HUD, in seconds. 0 or less means no limit.</summary>
    public float DURATION = 10;

    /// <summary>The HUD objects to show and to hide while the preset lasts, by the names under which the scene knows
    /// them.</summary>
    public string[] OBJECTS = [], INACTIVE_OBJECTS = [];

    // The sprites, texts and animations that the preset sets on HUD objects. When it ends, it doesn't restore the
    // previous ones.
    public CUIAtlasItem[] SET_ATLAS = [];
    public CUISetTextItem[] SET_TEXT = [];
    public CUIAnimationItem[] SET_ANIMATION = [];

    public CUIEffectModel() => LINK_DURATION = true;
}

/// <summary>An effect, started by the server, that changes the HUD while it lasts.</summary>
public class CUIEffectPreset : CSkillPreset<CUIEffectModel>
{
    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
    {
        if (!string.IsNullOrEmpty(model.TAG) && !TakeTag(pri.uiTag2Context(), model.TAG, context) || context.isEnd)
            return;
        if (model.DURATION > 0)
            pri.ExpireContext(context, model.DURATION);
        Switch(pri, model.OBJECTS, true, context);
        Switch(pri, model.INACTIVE_OBJECTS, false, context);

        foreach (var item in model.SET_ATLAS)
        {
            if (Find<Sprite>(pri, item.SHORTCUT_NAME) is not { } sprite)
                continue;
            if (item.ATLAS.Alive())
                sprite.atlas = item.ATLAS;
            if (!string.IsNullOrEmpty(item.SPRITE_NAME))
                sprite.spriteName = Trans(go, item.SPRITE_NAME);
        }
        foreach (var item in model.SET_TEXT)
            Find<Label>(pri, item.SHORTCUT_NAME).OrNull()?.text = Trans(go, item.TEXT);
        foreach (var item in model.SET_ANIMATION)
            Find<ClipPlayer>(pri, item.SHORTCUT_NAME).OrNull()?.Play(Trans(go, item.ANIMATION_NAME));
    }

    static string Trans(IDisplayObject go, string s) => go is ZUnitObject unit ? unit.TranslateText(s) : s;

    static T? Find<T>(IXShortcutProvider pri, string shortcut) where T : Component
        => pri.GetShortCut(shortcut).OrNull()?.GetComponent<T>();

    static void Switch(IXShortcutProvider pri, string[] shortcuts, bool on, IXContext context)
    {
        foreach (var shortcut in shortcuts)
        {
            if (pri.GetShortCut(shortcut).OrNull()?.Object is not { } part)
                continue;
            part.SetActive(on);
            context.onEnd(() => part.OrNull()?.SetActive(!on));
        }
    }

    // Ends the running HUD effect with the same tag, so that this one can take its place. Returns false if the running
    // one has a higher priority.
    bool TakeTag(Dictionary<string, C> holders, string tag, IXContext context)
    {
        if (holders.TryGetValue(tag, out var holder))
        {
            if (holder.priority > model.PRIORITY)
                return false;
            holder.context?.setEnd();
        }
        holders[tag] = new() { context = context, priority = model.PRIORITY };
        context.onEnd(() =>
        {
            if (holders.TryGetValue(tag, out var now) && ReferenceEquals(now.context, context))
                holders.Remove(tag);
        });
        return true;
    }
}
