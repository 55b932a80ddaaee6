using System.Text.RegularExpressions;

namespace Larkfield;

/// <summary>Replaces the letters W, A, S and D in a label by those that the player's keyboard has in their
/// place.</summary>
public partial class WalkingKeys : Component
{
    string text = "";

    protected override void OnCreated() => text = GetComponent<Label>()!.text;

    protected override void OnEnabled()
    {
        Keys.LayoutChanged += Show;
        Show();
    }

    protected override void OnDisabled() => Keys.LayoutChanged -= Show;

    void Show()
        => GetComponent<Label>()!.text = Letter().Replace(text, letter => Keys.LetterInPlaceOf(Enum.Parse<Key>(letter.Value)));

    [GeneratedRegex(@"\b[WASD]\b")]
    private static partial Regex Letter();
}
