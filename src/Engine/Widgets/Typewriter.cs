namespace Larkfield.Engine;

/// <summary>Shows the text of the label on its object letter by letter. Starts again whenever it is enabled or the text
/// changes.</summary>
public sealed class Typewriter : Component
{
    public float charsPerSecond = 30;

    /// <summary>The number of letters that fade in at the same time. With 1, each letter appears at once.</summary>
    public float fadeOver = 4;
    public EventList onFinished = new();

    Label? label;
    string text = "";
    float shown;

    /// <summary>Whether the text is still being revealed. True as soon as the label's text has changed.</summary>
    public bool IsTyping
    {
        get
        {
            FollowText();
            return field;
        }
        private set;
    }

    void FollowText()
    {
        if (label.Alive() && IsActiveAndEnabled && label.text != text)
            Restart();
    }

    protected override void OnEnabled() => Restart();

    /// <summary>Types the label's text again from the first letter.</summary>
    public void Restart()
    {
        label = Object.GetComponent<Label>();
        if (!label.Alive())
            return;
        (text, shown, IsTyping) = (label.text, 0, true);
        Show(0);
    }

    /// <summary>Shows the whole text immediately.</summary>
    public void Finish()
    {
        if (!IsTyping)
            return;
        IsTyping = false;
        Show(float.MaxValue);
        onFinished.Run();
    }

    /// <summary>Shows the next letters. Runs late in the frame, so that a text that was only just set doesn't appear as
    /// a whole.</summary>
    protected override void OnLateUpdate()
    {
        if (!label.Alive() || !IsTyping)
            return;
        shown += charsPerSecond * Clock.GameDelta;
        if (shown >= label.QuadCount + fadeOver && !label.geometryChanged)
            Finish();
        else
            Show(shown);
    }

    void Show(float quads)
    {
        (label!.ShownQuads, label.FadeOver) = (quads, fadeOver);
        label.MarkChanged();
    }

    protected override void OnDisabled()
    {
        IsTyping = false;
        if (label.Alive())
            Show(float.MaxValue);
    }
}
