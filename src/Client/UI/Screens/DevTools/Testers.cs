using System.Globalization;
using System.Numerics;

namespace Larkfield;

/// <summary>A test step that finds an object and saves it under a key for later steps.</summary>
[UnusedHere]
public class ObjectFinder : FindingTester
{
    public int wait_time = 3;
    public string save_object_key = "";

    protected override float WaitTime => wait_time;

    protected override void Try(SceneObject found)
    {
        if (mtc.Alive())
            mtc.SaveObject(save_object_key, found);
        End(true);
    }
}

/// <summary>Finds an object and taps it.</summary>
public class ObjectFindAndClicker : FindingTester
{
    public float wait_time = 1;
    public int click_times = 1;

    protected override float WaitTime => wait_time;

    protected override void Try(SceneObject found)
    {
        ObjectClicker.Click(found, click_times);
        End(true);
    }
}

/// <summary>Taps an object that was saved by an earlier step.</summary>
public class ObjectClicker : UnitTester
{
    public int wait_time = 3, click_times = 1;
    public string save_object_key = "";

    public override void StartTest()
    {
        var found = mtc.OrNull()?.GetSavedObject(save_object_key);
        if (!found.Alive())
        {
            Report(false, "No Saved Object");
            return;
        }
        // If the tap destroys the object, that counts as a success too.
        Click(found, click_times);
        Report(true);
    }

    internal static void Click(SceneObject o, int times)
    {
        for (var i = 0; i < times && o.Alive(); i++)
            o.Send("OnClick");
    }
}

/// <summary>Taps a position on the screen.</summary>
public class PositionClicker : UnitTester
{
    public float wait_time = 1;
    public int click_times = 1;

    /// <summary>The position that this test step taps, in pixels from the lower left corner of the screen.</summary>
    public Vector3 pos;

    public override void StartTest() => CallLater(nameof(Tap), wait_time);

    void Tap()
    {
        if (FindCamera() is not { } camera)
        {
            Report(false, "No Camera");
            return;
        }
        if (!camera.GetComponent<EventCamera>().Alive())
        {
            Report(false, "No UICamera");
            return;
        }
        Pointers.Tap(new(pos.X, pos.Y));
        Report(true);
    }

    internal static Camera? FindCamera() => Camera.All.FirstOrDefault(c => c.Name == "UI Camera");
}

[UnusedHere]
public class TestUtil : UnitTester;

/// <summary>Checks that a label shows the text `compare_str`.</summary>
[UnusedHere]
public class LabelComparer : FindingTester
{
    public float wait_time = 1;
    public string compare_str = "";
    public float x;

    protected override float WaitTime => wait_time;

    protected override void Try(SceneObject found)
    {
        if (found.GetComponent<Label>() is not { } label)
            return;
        if (label.text.Trim() == compare_str.Trim())
        {
            End(true);
            return;
        }
        Log.Error("Label :" + label.text);
        Log.Error("Compare :" + compare_str);
        End(false, "No Same");
    }
}

/// <summary>Checks which sprite an object shows.</summary>
[UnusedHere]
public class ObjectUISpriteChecker : FindingTester
{
    public int wait_time = 3;
    public string sprite_name = "";
    public float x;

    protected override float WaitTime => wait_time;

    protected override void Try(SceneObject found)
    {
        if (found.GetComponent<Sprite>() is not { } sprite)
            End(false, "NO UISprite");
        else if (sprite.spriteName.Trim() == sprite_name.Trim())
            End(true);
        else
            End(false, "Different Sprite Name");
    }
}

/// <summary>Saves a text for later steps: a fixed one, or one that contains the current time.</summary>
public class MakeKey : UnitTester
{
    public int wait_time = 1;
    public string save_str_key = "", fixed_text = "";

    /// <summary>The text to save if `fixed_text` is empty. "{}" is replaced by the current time, for texts that must be
    /// new, such as names.</summary>
    public string rand_text = "";

    public override void StartTest()
    {
        if (fixed_text == "" && rand_text != "")
            fixed_text = rand_text.Replace("{}", Stamp(Clock.Now.DateTime));
        if (fixed_text != "" && mtc.Alive())
            mtc.SaveStringValue(save_str_key, fixed_text);
        Report(fixed_text != "", fixed_text != "" ? "" : "No Text");
    }

    /// <summary>Returns a short text that is different in each minute, for use in new names.</summary>
    internal static string Stamp(DateTime now)
        => now.Month.ToString("X", CultureInfo.InvariantCulture) + now.ToString("ddHHmm", CultureInfo.InvariantCulture);
}

/// <summary>Enters a text into an input field. An earlier test step must have saved the field's object as
/// `save_object_key`.</summary>
[UnusedHere]
public class InputSetter : UnitTester
{
    public int wait_time = 3;
    public string save_object_key = "", fixed_text = "", save_str_key = "";

    public override void StartTest()
    {
        var found = mtc.OrNull()?.GetSavedObject(save_object_key);
        if (!found.Alive() || found.GetComponent<InputField>() is not { } input)
        {
            Report(false, "No UIInput Component");
            return;
        }
        input.value = fixed_text != "" ? fixed_text : save_str_key != "" ? mtc!.GetStringValue(save_str_key) : "";
        Report(input.value != "", input.value != "" ? "" : "No Text");
    }
}
