namespace Larkfield.Engine;

/// <summary>Shows the label on its object letter by letter, each time it is enabled or the text changes.</summary>
public sealed class Typewriter : Component
{
    public float charsPerSecond = 30;

    /// <summary>How many letters fade in at a time; 1: each appears at once.</summary>
    public float fadeOver = 4;
    public EventList onFinished = new();

    Label? label;
    string text = "";
    float shown;

    /// <summary>Whether the text is being written. True from the moment that the label has a new one.</summary>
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

    /// <summary>Starts again with the first letter.</summary>
    public void Restart()
    {
        label = Object.GetComponent<Label>();
        if (!label.Alive())
            return;
        (text, shown, IsTyping) = (label.text, 0, true);
        Show(0);
    }

    /// <summary>Shows all of it now.</summary>
    public void Finish()
    {
        if (!IsTyping)
            return;
        IsTyping = false;
        Show(float.MaxValue);
        onFinished.Run();
    }

    /// <summary>Writes in the late update, so that a text set in this frame isn't first drawn whole.</summary>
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
