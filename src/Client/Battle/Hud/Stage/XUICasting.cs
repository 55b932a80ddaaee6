namespace Larkfield;

/// <summary>One visual style of the casting bar, an object below `XUICasting`.</summary>
[LayoutData]
public class CastingTemplate
{
    public string templateName = "";
    public SceneObject? template;

    /// <summary>How long the text at the end of a cast stays visible, in seconds.</summary>
    public float DONE_DURATION = 0.5f;
}

/// <summary>The progress bar of a timed cast. When full, it stays visible until the server ends the cast.</summary>
public class XUICasting : XUIRoot
{
    public CastingTemplate[]? templates;

    CastingTemplate? shown;
    List<XUICastingProgress> progress = [];
    List<XUICastingText> texts = [];
    uint currentId;
    bool isDone;
    double start, end;

    protected override void OnCreated() => ShowOnly(shown);

    public void SetCasting(uint id, string templateName, string? text, float duration)
    {
        ShowOnly(Array.Find(templates ?? [], item => item.templateName == templateName && item.template.Alive()));
        if (shown == null)
            return;
        progress = shown.template!.GetComponentsBelow<XUICastingProgress>(includeInactive: true);
        texts = shown.template.GetComponentsBelow<XUICastingText>(includeInactive: true);
        currentId = id;
        Begin(text, duration, isClosing: false);
        Fill(0);
    }

    public void Done(uint id, string? doneText)
    {
        if (IsCurrent(id))
            Begin(doneText, shown!.DONE_DURATION, isClosing: true);
    }

    public void Cancel(uint id, string? cancelText)
    {
        if (IsCurrent(id))
            Fill(0);
        Done(id, cancelText);
    }

    /// <summary>Hides the bar. This is needed when the field ends during a cast, because the server then sends no end
    /// of the cast.</summary>
    public override void Clear() => ShowOnly(null);

    bool IsCurrent(uint id) => id == currentId && shown?.template.Alive() == true;

    void ShowOnly(CastingTemplate? one)
    {
        shown = one;
        foreach (var item in templates ?? [])
            Show(item.template, item == one);
    }

    void Begin(string? text, float seconds, bool isClosing)
    {
        foreach (var label in texts)
            label.text = text ?? "";
        (start, end, isDone) = (Clock.GameTime, Clock.GameTime + seconds, isClosing);
        Enabled = true;
    }

    void Fill(float share)
    {
        foreach (var bar in progress)
            bar.value = share;
    }

    protected override void OnUpdate()
    {
        var isOver = shown == null || Clock.GameTime >= end;
        if (!isDone)
            Fill(isOver ? 1 : (float)((Clock.GameTime - start) / (end - start)));
        else if (isOver)
            ShowOnly(null);
        Enabled = !isOver;
    }
}

/// <summary>Fills the bar on this object with the progress of the cast.</summary>
public class XUICastingProgress : XUIRoot
{
    /// <summary>Whether the bar empties during the cast instead of filling.</summary>
    public bool reverse;

    public float value
    {
        get => GetComponent<ProgressBar>().OrNull()?.value ?? 0;
        set => ShowShare(reverse ? 1 - value : value);
    }
}

/// <summary>Shows the text of the casting bar in the label on this object.</summary>
public class XUICastingText : XUIRoot
{
    public string text
    {
        get => GetComponent<Label>().OrNull()?.text ?? "";
        set => ShowText(value);
    }
}
