namespace Larkfield.Engine;

/// Shows the label on its object letter by letter, each time it is enabled or the text is another.
public sealed class Typewriter : Component
{
    public float charsPerSecond = 30;

    /// Letters that are fading in at one time; 1: they appear at once.
    public float fadeOver = 4;
    public EventList onFinished = new();

    Label? label;
    string text = "";
    float shown;

    /// True from the moment that the label has a new text.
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

    /// From the first letter on.
    public void Restart()
    {
        label = Object.GetComponent<Label>();
        if (!label.Alive())
            return;
        (text, shown, IsTyping) = (label.text, 0, true);
        Show(0);
    }

    /// Shows all of it now.
    public void Finish()
    {
        if (!IsTyping)
            return;
        IsTyping = false;
        Show(float.MaxValue);
        onFinished.Run();
    }

    /// Late: a text that was set in this frame must not be drawn whole first.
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
