using System.Globalization;

namespace Larkfield;

/// <summary>Creates a copy of a template as a child of its object.</summary>
[UnusedHere]
public class PrefabLoader : Component
{
    public SceneObject? PREFAB;

    protected override void OnCreated()
    {
        if (PREFAB.Alive())
            PREFAB.Instantiate(Object);
    }
}

/// <summary>Holds the prefab of the obstacle to place at this object.</summary>
[UnusedHere]
public class ObstacleInfo : Component
{
    public SceneObject? OBSTACLE_PREFAB;
}

/// <summary>Sends `Pause` to its parent object at the start and `Play` after `sleepDuration` seconds, and then hides
/// its own object. `showDuration` can hide it earlier.</summary>
[UnusedHere]
public class SceneEventHandler : Component
{
    public float startTime, sleepDuration = 5, showDuration;
    public string SoundKey = "";
    public bool is_played;

    protected override void OnStarted()
    {
        if (sleepDuration > 0)
        {
            TellParent("Pause");
            CallLater(nameof(PlayScene), sleepDuration);
        }
        if (showDuration > 0)
            CallLater(nameof(Hide), showDuration);
    }

    public void PlayScene()
    {
        if (is_played)
            return;
        is_played = true;
        TellParent("Play");
        Hide();
    }

    public void Hide() => Object.SetActive(false);

    void TellParent(string message)
    {
        if (Object.Parent.Alive())
            Object.Parent.Send(message, required: true);
    }
}

/// <summary>Runs commands from animation events: "N:Boss; S:Attack; P:Speed=1.5" selects the object Boss, plays its
/// animation state Attack and sets its animator parameter Speed.</summary>
[UnusedHere]
public class DCAnimEvent : Component
{
    public void Event(string s)
    {
        var target = Object;
        foreach (var command in s.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            if (command.Length < 2 || command[1] != ':')
            {
                Log.Error("Invalid Command " + command);
                continue;
            }
            var argument = command[2..];
            if (command[0] == 'N')
                target = World.Find(argument.Trim()).OrNull() ?? target;
            else if (target.GetComponentBelow<Animator>(includeInactive: true) is not { } animator)
                continue;
            else if (command[0] == 'S')
                animator.Play(argument);
            else if (command[0] == 'P')
                SetParameter(animator, argument);
        }
    }

    static void SetParameter(Animator animator, string argument)
    {
        var equals = argument.IndexOf('=');
        if (equals < 0)
        {
            Log.Info("Trigger " + argument);
            animator.SetTrigger(argument);
            return;
        }
        var (name, value) = (argument[..equals].Trim(), argument[(equals + 1)..].Trim());
        if (value is "true" or "false")
        {
            Log.Info($"BOool {value} {argument}");
            animator.SetBool(name, value == "true");
        }
        else if (float.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out var number))
        {
            Log.Info($"FLOAT {name} {value}");
            animator.SetFloat(name, number);
        }
        else
        {
            Log.Error($"Invalud float value {argument} {value}");
        }
    }

    public void Evnet2(string a) { }
}

/// <summary>Makes each frame take longer, to test the game at low frame rates.</summary>
[UnusedHere]
public class FrameDropTest : Component
{
    public int miliSecond;

    protected override void OnUpdate() => Thread.Sleep(miliSecond);
}
