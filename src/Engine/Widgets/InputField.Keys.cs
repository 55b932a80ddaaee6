using System.Numerics;

namespace Larkfield.Engine;

// Handles keys, input methods and the pointer, and displays the caret.
public sealed partial class InputField
{
    const float BlinkTime = 0.53f;

    readonly List<Vector3> caretQuad = [], selectionQuads = [];
    TextMarks? caretMark, selectionMark;
    double blinkFrom;
    // The frame in which Tab selected this field. Keys typed in that frame belong to the previous field.
    int enteredByTab = -1;

    protected override void OnUpdate()
    {
        if (!isEditing || enteredByTab == Clock.Frame)
            return;
        var typed = Input.Typed;
        for (var i = 0; i < typed.Count && isEditing; i++)
            Take(typed[i]);
        if (!isEditing)
            return;
        if (submitWhenComposed && composition.Length == 0 && ++framesSinceComposed > 2)
            SubmitAndLeave();   // The input method has delivered all its text by now.
        if (caretMark.Alive())
            caretMark.alpha = (int)((Clock.RealTime - blinkFrom) / BlinkTime) % 2 == 0 ? 1 : 0;
    }

    void Take(InputEvent e)
    {
        switch (e.Kind)
        {
            case InputKind.Composition:
                if (composition.Length == 0 && !string.IsNullOrEmpty(e.Text) && caret != anchor)
                    Insert("");
                composition = e.Text ?? "";
                Show();
                break;
            case InputKind.Text:
                composition = "";
                Insert(e.Text ?? "");
                if (submitWhenComposed)
                    SubmitAndLeave();
                break;
            case InputKind.KeyDown:
                TakeKey(e.Key, e.WithShift || Input.IsHeld(Key.Shift), e.WithControl || Input.IsHeld(Key.Control));
                break;
        }
    }

    void TakeKey(Key key, bool isShift, bool isControl)
    {
        if (composition.Length > 0)
        {
            // The key belongs to the input method, which is still composing a character. Only remember Enter, to submit
            // the text afterwards.
            (submitWhenComposed, framesSinceComposed) = (submitWhenComposed || key == Key.Enter && !multiLine, 0);
            return;
        }
        switch (key)
        {
            case Key.Enter when multiLine && !isControl: Insert("\n"); break;
            case Key.Enter: SubmitAndLeave(); break;
            case Key.Backspace: Delete(isControl ? WordStart(caret) : Step(caret, -1)); break;
            case Key.Delete: Delete(isControl ? WordEnd(caret) : Step(caret, 1)); break;
            case Key.Left when caret != anchor && !isShift: MoveCaret(Math.Min(caret, anchor), false); break;
            case Key.Right when caret != anchor && !isShift: MoveCaret(Math.Max(caret, anchor), false); break;
            case Key.Left: MoveCaret(isControl ? WordStart(caret) : Step(caret, -1), isShift); break;
            case Key.Right: MoveCaret(isControl ? WordEnd(caret) : Step(caret, 1), isShift); break;
            case Key.Up or Key.Down when multiLine && label.Alive():
                MoveCaret(IndexOnNextLine(key == Key.Up ? 1 : -1), isShift); break;
            case Key.Home: MoveCaret(0, isShift); break;
            case Key.End: MoveCaret(text.Length, isShift); break;
            case Key.Tab: SelectNext(); break;
            case Key.A when isControl: Select(0, text.Length); break;
            case Key.C when isControl: Copy(); break;
            case Key.X when isControl: Copy(); Insert(""); break;
            case Key.V when isControl: Insert(Screen.Clipboard.Text); break;
        }
    }

    void SubmitAndLeave()
    {
        submitWhenComposed = false;
        Input.Take(Key.Enter);   // Consume the key, so that it doesn't also press the dialog's OK button.
        lastSubmitted = text;   // Remember the text, so that leaving the field doesn't submit it a second time.
        Pointers.Select(null);
        Submit();
    }

    // Returns the next caret index in a direction. Skips the position between the two halves of a surrogate pair.
    int Step(int from, int direction)
    {
        var to = Math.Clamp(from + direction, 0, text.Length);
        return to > 0 && to < text.Length && char.IsLowSurrogate(text[to]) ? to + direction : to;
    }

    // Returns the character index on the line above or below, at the caret's horizontal position.
    int IndexOnNextLine(int up)
    {
        if (caretQuad.Count < 4)
            return caret;
        var point = (caretQuad[0] + caretQuad[2]) * 0.5f + new Vector3(0, up * (label!.fontSize + label.spacingY), 0);
        return Math.Min(text.Length, label.GetIndexAt(label.Transform.ToWorld(point)));
    }

    int WordStart(int from)
    {
        while (from > 0 && char.IsWhiteSpace(text[from - 1]))
            from--;
        while (from > 0 && !char.IsWhiteSpace(text[from - 1]))
            from--;
        return from;
    }

    int WordEnd(int from)
    {
        while (from < text.Length && char.IsWhiteSpace(text[from]))
            from++;
        while (from < text.Length && !char.IsWhiteSpace(text[from]))
            from++;
        return from;
    }

    void Delete(int upTo)
    {
        if (caret == anchor)
            anchor = upTo;
        Insert("");
    }

    void MoveCaret(int to, bool extend) => Select(extend ? anchor : to, to);

    void Select(int from, int to)
    {
        (anchor, caret) = (from, to);
        Show();
    }

    void Copy()
    {
        if (!isPassword && caret != anchor)
            Screen.Clipboard.Text = text[Math.Min(caret, anchor)..Math.Max(caret, anchor)];
    }

    // Selects the next visible field for the Tab key, in the order of the object tree.
    void SelectNext()
    {
        var fields = all.Where(f => ReferenceEquals(f.Object.Root, Object.Root)).ToList();
        fields.Sort(static (a, b) => TreeOrder.Compare(a.Object, b.Object));
        var next = fields[(fields.IndexOf(this) + 1) % fields.Count];
        next.enteredByTab = Clock.Frame;
        next.isSelected = true;
    }

    void OnPress(bool isDown)
    {
        if (allowed == Characters.Digits && enteredAt == Clock.Frame)
            // This click has just selected the whole number, so that typing replaces it. So don't move the caret.
            return;
        if (isDown && isEditing && composition.Length == 0)
            MoveCaret(PointedIndex, Input.IsHeld(Key.Shift));
    }

    void OnDrag()
    {
        if (isEditing && composition.Length == 0)
            Select(anchor, PointedIndex);
    }

    void OnDoubleClick()
    {
        if (isEditing)
            Select(WordStart(Math.Min(caret + 1, text.Length)), WordEnd(caret));
    }

    int PointedIndex
        => label.Alive() && text.Length > 0
            ? Math.Clamp(first + label.GetIndexAt(Pointers.WorldPosition), 0, text.Length) : 0;

    // Shows the caret, the selection, and the underline of text that an input method is composing.
    void ShowMarks()
    {
        if (!caretMark.Alive())
        {
            selectionMark = TextMarks.Make(label!, "Selection");
            caretMark = TextMarks.Make(label!, "Caret");
            caretMark.color = caretColor;
        }
        blinkFrom = Clock.RealTime;
        var end = caret + composition.Length - first;
        label!.GetMarks((composition.Length > 0 ? caret : anchor) - first, end, caretQuad, selectionQuads);
        if (composition.Length > 0)
            Flatten(selectionQuads);
        selectionMark!.color = composition.Length > 0 ? caretColor : selectionColor;
        caretMark.Set(caretQuad);
        selectionMark.Set(caret == anchor && composition.Length == 0 ? [] : selectionQuads);
        TellInputMethod();
    }

    // Turns the selection rectangles into underlines.
    static void Flatten(List<Vector3> quads)
    {
        for (var i = 0; i + 3 < quads.Count; i += 4)
            (quads[i + 1], quads[i + 2]) = (quads[i] + new Vector3(0, 2, 0), quads[i + 3] + new Vector3(0, 2, 0));
    }

    void TellInputMethod()
    {
        if (caretQuad.Count < 4)
            return;
        var a = EventCamera.ToPixels(label!.Transform.ToWorld(caretQuad[0]), Object.Layer);
        var b = EventCamera.ToPixels(label.Transform.ToWorld(caretQuad[2]), Object.Layer);
        var area = new TextInputArea(a, b - a, inputContext);
        if (Screen.TextInput != area)
            Screen.TextInput = area;
    }

    void RemoveMarks()
    {
        if (!caretMark.Alive())
            return;
        caretMark.Object.Destroy();
        selectionMark!.Object.Destroy();
    }
}

/// <summary>Draws plain quads for the caret and the selection of a label's text.</summary>
sealed class TextMarks : Widget
{
    readonly List<Vector3> corners = [];

    public static TextMarks Make(Label label, string name)
    {
        var marks = new SceneObject(name, label.Object).AddComponent<TextMarks>();
        marks.depth = label.depth;
        return marks;
    }

    public void Set(List<Vector3> quads)
    {
        corners.Clear();
        corners.AddRange(quads);
        MarkChanged();
    }

    internal override void BuildGeometry()
    {
        for (var i = 0; i + 3 < corners.Count; i += 4)
            AddQuad(new(corners[i].X, corners[i].Y), new(corners[i + 2].X, corners[i + 2].Y), default, default, VertexColor);
    }
}
