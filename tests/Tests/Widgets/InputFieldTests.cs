/*
 * Drives an input field through simulated keys, pointer moves and input method events, and checks
 * its value, its label and its submissions. Most tests call ShowField first, which builds a form
 * with the field under test and a second field to move to, and records submissions in a list.
 * Posted events take effect in a later frame, so a test that posts input itself must step before
 * it reads the result. Text under composition is kept apart from the value until it is committed
 * or the field is left.
 */
using System.Numerics;

namespace Larkfield.Tests.Widgets;

public class InputFieldTests : ScreenTest
{
    /// <summary>
    /// Holds one entry for each submission, in order, so that a test can check the number of
    /// submissions as well as the text.
    /// </summary>
    readonly List<string> submitted = [];

    /// <summary>
    /// The settings are pasted as attributes into the field called Name. Its label is 200 wide and
    /// centred, so the text begins 100 to the left of the centre, which the pointer test relies on.
    /// </summary>
    InputField ShowField(string settings = "")
    {
        Show($"""
            <Layout name="Form">
              <Object name="Name"><Widget width="220" height="40" /><InputField label="Name/Text" defaultText="이름" {settings} />
                <Object name="Text"><Label width="200" height="20" alignment="Left" fontSize="20" /></Object></Object>
              <Object name="Other" at="0 100"><Widget width="100" height="40" /><InputField /></Object>
            </Layout>
            """);
        var field = Get<InputField>("Name");
        // Reads the value through InputField.Current, so this also checks that Current is set
        // while the handlers run.
        field.onSubmit.Add(() => submitted.Add(InputField.Current!.value));
        return field;
    }

    [Fact]
    public void Hangul_is_composed_in_place_and_Enter_waits_for_the_last_syllable()
    {
        var field = ShowField();
        Assert.Equal("이름", Read("Name"));
        Click("Name");
        Assert.Equal("", Read("Name"));
        Compose("ㅎ", "하", "한");
        Assert.Equal(("한", "한"), (field.value, Read("Name")));
        // Text under composition shows in the label at once, but the value must not contain it
        // yet.
        Input.Post(new(InputKind.Composition, Text: "그"));
        Step();
        Assert.Equal(("한", "한그"), (field.value, Read("Name")));
        Type(Key.Enter);   // The last syllable is still being composed, and arrives only after the Enter key.
        Assert.Empty(submitted);
        // The composition ends with an empty text before the finished syllable is typed. The
        // waiting Enter must outlast that moment, or "한" would be submitted without "글".
        Input.Post(new(InputKind.Composition, Text: ""));
        Type("글");
        Assert.Equal(["한글"], submitted);
        Assert.False(field.isSelected);
        Assert.Null(Screen.TextInput);
        // Further frames must not bring the waiting Enter into effect a second time.
        Step(10);
        Assert.Single(submitted);
    }

    [Fact]
    public void Leaving_keeps_the_syllable_that_is_being_composed()
    {
        var field = ShowField();
        Click("Name");
        Type("한");
        Input.Post(new(InputKind.Composition, Text: "글"));
        Step();
        // The click takes the focus while "글" is still being composed. The field must add it to
        // the value before it submits, so the list holds "한글" and not "한".
        Click("Other");
        Assert.Equal(["한글"], submitted);
        // The window reports the end of the Korean input only after the field has lost the focus. That must not change
        // the text.
        Input.Post(new(InputKind.Composition, Text: ""));
        Step();
        Assert.Equal("한글", field.value);
    }

    // The chat selects its field again at each Enter. An input method that started anew would lose the letters typed meanwhile.
    [Fact]
    public void The_input_method_goes_on_in_a_field_entered_again_unless_the_field_has_taken_its_syllable()
    {
        var field = ShowField("submitOnLeave='false'");
        // Selects the field again from within its own submission, so that Enter does not end the
        // input.
        field.onSubmit.Add(() => field.isSelected = true);
        Click("Name");
        var context = Screen.TextInput!.Context;
        Type("한");
        Type(Key.Enter);
        // Enter came with no composition pending, so the input method may go on with the same
        // context.
        Assert.Same(context, Screen.TextInput!.Context);
        Input.Post(new(InputKind.Composition, Text: "글"));
        Step();
        // Leaving takes the pending "글" into the value. If the input method kept its context, it
        // could deliver the same syllable again, so a new context is required.
        field.isSelected = false;
        field.isSelected = true;
        Assert.Equal("글", field.value);   // It has replaced the selected text.
        Assert.NotSame(context, Screen.TextInput!.Context);

        context = Screen.TextInput.Context;
        Click("Other");
        // Either no text input at all or one with another context is accepted here.
        Assert.NotSame(context, Screen.TextInput?.Context);
    }

    [Fact]
    public void Leaving_submits_a_changed_text_once_unless_told_otherwise()
    {
        var field = ShowField();
        Click("Name");
        Type("a");
        Click("Other");
        // The second visit changes nothing, so leaving again must not add another "a" to the list.
        Click("Name");
        Click("Other");
        Assert.Equal(["a"], submitted);
        field.submitOnLeave = false;
        Click("Name");
        Type("b");
        Click("Other");
        Assert.Equal(["a"], submitted);
    }

    [Fact]
    public void Keys_move_select_cut_and_paste()
    {
        var field = ShowField();
        Click("Name");
        Type("gold and silver");
        // The caret jumps back over "silver", Shift+End selects it again, and the cut leaves "gold
        // and " with its last space.
        Type(Key.Control, Key.Left);
        Type(Key.Shift, Key.End);
        Type(Key.Control, Key.X);
        Assert.Equal(("gold and ", "silver"), (field.value, Screen.Clipboard.Text));
        // Pasting at the start gives "silvergold and " with the caret after the r. Delete removes
        // the g, Right passes the o, and Backspace removes that o, which leaves "silverld and ".
        Type(Key.Home);
        Type(Key.Control, Key.V);
        Type(Key.Delete);
        Type(Key.Right);
        Type(Key.Backspace);
        Assert.Equal("silverld and ", field.value);
        // With everything selected, the typed text replaces the old one. Left then puts the caret
        // between the emoji and the x.
        Type(Key.Control, Key.A);
        Type("😀x");
        Type(Key.Left);
        Type(Key.Backspace);   // Must delete both halves of the surrogate pair.
        Assert.Equal("x", field.value);
        Type(Key.Tab);
        Assert.Same(Get<InputField>("Other"), InputField.Active);
    }

    [Theory]
    [InlineData("characterLimit='3'", "한글이름", "한글이")]
    [InlineData("characterLimit='2'", "a😀", "a")]
    [InlineData("allowed='Digits'", "1,200a", "1200")]
    [InlineData("", "[b]x\n", "[b]x")]
    public void Only_what_is_allowed_gets_in(string settings, string typed, string kept)
    {
        // The limit counts UTF-16 units: "a😀" has three, so with a limit of 2 the emoji is dropped
        // whole instead of being cut in half. In the last case the line break is dropped, while
        // "[b]" stays as plain letters.
        var field = ShowField(settings);
        Click("Name");
        Type(typed);
        Assert.Equal(kept, field.value);
        Assert.Equal(kept, Get<Label>("Name").text);
        // Text set by code passes the same filter as typed text. The value is emptied first, so
        // that the result can't be left over from typing.
        field.value = "";
        field.value = typed;
        Assert.Equal(kept, field.value);
        Assert.Empty(submitted);
    }

    [Fact]
    public void Editing_begins_with_what_the_label_shows()
    {
        var field = ShowField("");
        // Writes to the label behind the field's back. The click must take over "12" with the
        // caret at its end, so that typing 3 gives "123".
        Get<Label>("Name").text = "12";
        Click("Name");
        Type("3");
        Assert.Equal("123", field.value);
    }

    [Fact]
    public void A_long_text_shows_the_part_around_the_caret_and_the_pointer_finds_its_letters()
    {
        var field = ShowField();
        Click("Name");
        Type("0123456789012345678901234");   // Each character is 10 wide, so 20 of them fit.
        // Of the 25 characters, the first five are scrolled out, because the caret stands at the
        // end.
        Assert.Equal("56789012345678901234", Get<Label>("Name").text);
        Type(Key.Home);
        Assert.StartsWith("0123", Get<Label>("Name").text);
        // Wait, because a second click soon after the first would count as a double click and select a word.
        Step(30);
        // The text starts 100 to the left of the centre. An offset of 41 is just past the fourth
        // letter, which ends at 40, so the x goes in between 3 and 4.
        Click(Place("Name/Text") + new Vector2(-100 + 41, 0));
        Type("x");
        Assert.StartsWith("0123x4", field.value);
        Step(30);
        var at = Place("Name/Text") - new Vector2(100, 0);
        // Dragging from 1 to 50 selects the first five letters, "0123x", and the y replaces them.
        Press(at + new Vector2(1, 0));
        Move(at, at + new Vector2(50, 0));
        Release(at + new Vector2(50, 0));
        Type("y");
        Assert.StartsWith("y4", field.value);
    }

    [Fact]
    public void Control_counts_for_a_key_though_it_is_let_go_in_the_same_frame()
    {
        Show("""<Layout name="Field"><Widget width="300" height="40" /><InputField label="Text" /><Object name="Text"><Label width="300" /></Object></Layout>""");
        Click("");
        Screen.Clipboard.Text = "붙임";
        Input.Post(new(InputKind.KeyDown, Key: Key.Control));
        Step();
        // Both events fall into one frame, so the field can't rely on the state of Control at the
        // end of the frame. It must know that Control was down when V came.
        Input.Post(new(InputKind.KeyDown, Key: Key.V));
        Input.Post(new(InputKind.KeyUp, Key: Key.Control));
        Step(2);
        Assert.Equal(("붙임", false), (Read("Text"), Input.IsHeld(Key.Control)));
        // An input method may deliver the key only after the release.
        Input.Post(new(InputKind.KeyDown, Key: Key.V, WithControl: true));
        Step();
        Assert.Equal("붙임붙임", Read("Text"));
    }

    [Fact]
    public void Arrows_move_between_the_lines_of_a_letter()
    {
        Show("""<Layout name="Field"><Widget width="300" height="90" /><InputField label="Text" multiLine="true" /><Object name="Text"><Label width="300" height="90" pivot="TopLeft" /></Object></Layout>""");
        Click("");
        // The caret ends after 라, one letter into the second line. Up keeps that distance and
        // lands after 가. Down from behind the 1 ends after 라, the last letter of its line.
        Type("가나다\n라");
        Type(Key.Up);
        Type("1");
        Type(Key.Down);
        Type("2");
        Assert.Equal("가1나다\n라2", Get<InputField>().value);
    }
}
