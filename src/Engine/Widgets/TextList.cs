namespace Larkfield.Engine;

/// <summary>Shows the last lines of a growing text in a label of fixed size. The mouse wheel scrolls back to older
/// lines.</summary>
public sealed class TextList : Control, IKeepsDrags
{
    public Label? label;

    /// <summary>The maximum number of paragraphs to store. Older ones are removed.</summary>
    public int maxParagraphs = 100;

    readonly Queue<string> paragraphs = new();
    readonly List<string> lines = [];
    int back, brokenFor = -1;

    public void Add(string paragraph)
    {
        paragraphs.Enqueue(paragraph);
        while (paragraphs.Count > maxParagraphs)
            paragraphs.Dequeue();
        Show(changed: true);
    }

    public void Clear()
    {
        paragraphs.Clear();
        back = 0;
        Show(changed: true);
    }

    protected override void OnEnabled() => Show(changed: false);

    void OnScroll(float turns)
    {
        back += (int)MathF.Round(turns * 3);
        Show(changed: false);
    }

    void Show(bool changed)
    {
        if (!label.Alive())
            return;
        if (changed || brokenFor != label.width)
        {
            brokenFor = label.width;
            lines.Clear();
            foreach (var paragraph in paragraphs)
                lines.AddRange(label.BreakLines(paragraph));
        }
        var room = Math.Max(1, (int)((label.height + label.spacingY) / (label.fontSize + label.spacingY)));
        back = Math.Clamp(back, 0, Math.Max(0, lines.Count - room));
        var end = lines.Count - back;
        label.text = string.Join('\n', lines.GetRange(Math.Max(0, end - room), Math.Min(room, end)));
    }
}
