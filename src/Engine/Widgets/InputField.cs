using System.Numerics;
using System.Text;

namespace Larkfield.Engine;

/// <summary>A text field. Supports input methods, which compose a Korean syllable from several key presses.</summary>
public sealed partial class InputField : Control, IKeepsDrags
{
    public enum Characters { Any, Digits, LettersAndDigits }

    static readonly List<InputField> all = [];

    public Label? label;

    /// <summary>The hint shown while the field is empty.</summary>
    public string defaultText = "";

    /// <summary>The maximum length of typed text in UTF-16 units. 0 means no limit.</summary>
    public int characterLimit;
    public Characters allowed;
    public bool isPassword, multiLine;

    /// <summary>Whether leaving the field after a change submits the text, like Enter. Set it to false where a click
    /// elsewhere must not send the text.</summary>
    public bool submitOnLeave = true;
    public Vector4 caretColor = new(0.95f, 0.91f, 0.85f, 1), selectionColor = new(0.89f, 0.69f, 0.29f, 0.35f);

    /// <summary>Raised when the player presses Enter, or stops editing this input field after changing its
    /// text.</summary>
    public EventList onSubmit = new();

    /// <summary>Raised when the player changes the text.</summary>
    public EventList onChange = new();

    [Kept] string text = "";
    string shown = "", composition = "", lastSubmitted = "";
    // `caret` and `anchor` are the ends of the selection; typing and keys move `caret`. `first` is the first visible
    // character.
    int caret, anchor, first;
    bool isEditing, submitWhenComposed;
    // Stays the same when the field is left and entered again in one frame, as the chat does at each Enter: letters typed
    // quickly would be lost or shuffled if the input method started anew.
    object inputContext = new();
    int framesSinceComposed, enteredAt;

    /// <summary>The field whose events are currently being raised.</summary>
    public static InputField? Current { get; private set; }

    /// <summary>The field that has the keyboard focus.</summary>
    public static InputField? Active => all.Find(f => f.isEditing);

    /// <summary>The text. Setting it doesn't raise any event.</summary>
    public string value
    {
        get => text;
        set
        {
            text = Filter(value ?? "", characterLimit);
            caret = anchor = text.Length;
            composition = "";
            lastSubmitted = text;
            Show();
        }
    }

    /// <summary>Whether the player has typed anything. Also true for a syllable that an input method is still composing, which
    /// isn't part of `value` yet.</summary>
    public bool HasText => text.Length > 0 || composition.Length > 0;

    public bool isSelected
    {
        get => isEditing;
        set
        {
            if (isEditing != value)
                Pointers.Select(value ? Object : null);
        }
    }

    protected override void OnEnabled()
    {
        all.Add(this);
        if (!label.Alive())
            return;
        label.markup = false;   // Show typed square brackets as they are, not as markup.
        label.overflow = Overflow.Clamp;
        label.maxLines = multiLine ? 0 : 1;
        if (text.Length > 0 || label.text.Length == 0)
            Show();
    }

    protected override void OnDisabled()
    {
        all.Remove(this);
        if (!isEditing)
            return;
        submitWhenComposed = false;
        StopEditing();
        if (ReferenceEquals(Pointers.Selected, Object))
            Pointers.Select(null);
    }

    void OnSelect(bool isSelected)
    {
        if (isSelected && IsActiveAndEnabled && !isEditing)
            StartEditing();
        else if (!isSelected && isEditing)
            Leave();
    }

    void StartEditing()
    {
        isEditing = true;
        enteredAt = Clock.Frame;
        if (label.Alive() && label.text != shown && label.text != defaultText)
            text = Filter(label.text, characterLimit);
        lastSubmitted = text;
        (caret, anchor, composition, submitWhenComposed) = (text.Length, 0, "", false);
        Show();
    }

    void StopEditing()
    {
        isEditing = false;
        TakeComposition();
        (first, anchor) = (0, caret);
        Screen.TextInput = null;
        RemoveMarks();
        Show();
    }

    void Leave()
    {
        if (TakeComposition() is { Length: > 0 } last)
            Insert(last);
        var isChanged = text != lastSubmitted;
        StopEditing();
        if (submitOnLeave && isChanged)
            Submit();
    }

    // Returns the text that was being composed, and makes the input method forget it, so that it doesn't deliver it as well.
    string TakeComposition()
    {
        var last = composition;
        composition = "";
        if (last.Length > 0)
            inputContext = new();
        return last;
    }

    /// <summary>Submits the text, as if Enter had been pressed.</summary>
    public void Submit()
    {
        lastSubmitted = text;
        Run(onSubmit);
    }

    void Run(EventList events)
    {
        var before = Current;
        Current = this;
        events.Run();
        Current = before;
    }

    string Filter(string from, int limit)
    {
        var result = new StringBuilder(from.Length);
        foreach (var rune in from.EnumerateRunes())
        {
            var isAllowed = allowed switch
            {
                Characters.Digits => rune.Value is >= '0' and <= '9',
                Characters.LettersAndDigits => Rune.IsLetterOrDigit(rune),
                _ => !Rune.IsControl(rune) || rune.Value == '\n' && multiLine,
            };
            if (!isAllowed)
                continue;
            if (limit > 0 && result.Length + rune.Utf16SequenceLength > limit)
                break;
            result.Append(rune.ToString());
        }
        return result.ToString();
    }

    // Replaces the selection with the typed text, up to the character limit.
    void Insert(string typed)
    {
        var (from, to) = (Math.Min(caret, anchor), Math.Max(caret, anchor));
        var room = characterLimit > 0 ? characterLimit - (text.Length - (to - from)) : 0;
        typed = characterLimit > 0 && room <= 0 ? "" : Filter(typed, room);
        var before = text;
        text = string.Concat(text.AsSpan(0, from), typed, text.AsSpan(to));
        caret = anchor = from + typed.Length;
        Show();
        if (text != before)
            Run(onChange);
    }

    // The text as displayed: masked for passwords, and with the text that is being composed.
    string Composed
    {
        get
        {
            var all = isPassword ? new string('•', text.Length) : text;
            return composition.Length == 0 ? all : all.Insert(Math.Min(caret, all.Length), composition);
        }
    }

    void Show()
    {
        if (!label.Alive())
            return;
        var all = Composed;
        if (!multiLine && isEditing && label.HasOwnWidth)
            ScrollToCaret(all);
        var isEmpty = all.Length == 0 && !isEditing;
        shown = isEmpty ? defaultText : all[Math.Min(first, all.Length)..];
        label.text = shown;
        label.Tint = isEmpty ? new(1, 1, 1, 0.5f) : Vector4.One;
        if (isEditing)
            ShowMarks();
    }

    // Scrolls a text that is too long, so that the caret is visible.
    void ScrollToCaret(string all)
    {
        var end = caret + composition.Length;
        first = Math.Clamp(first, 0, Math.Min(end, all.Length));
        while (first < end && label!.MeasureWidth(all[first..end]) > label.width)
            first++;
        while (first > 0 && label!.MeasureWidth(all[(first - 1)..]) <= label.width)
            first--;
    }
}
