using System.Numerics;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Leads a player from any screen back to the field, until his hero can walk. Presses the back key and buttons
/// such as "Close" or "Ok", and signs in again if he has ended up on the title screen.</summary>
sealed class RoadHome(RandomPlayer player)
{
    static readonly string[] waysOut =
        ["Close", "Cancel", "Ok", "Home", "Back", "No", "Skip", "Agree", "Enter", "Begin", "Take", "Leave", "Wear", "Button"];

    static readonly Key[] directions = [Key.W, Key.D, Key.S, Key.A];

    Vector3? walkedFrom;
    int tries, walks, lastWalk, exits;

    static Vector3? HeroPosition => KBattleScript.getSelectedUnitObject()?.displayPosition;

    public bool HasArrived { get; private set; }

    /// <summary>What lies over the field although no screen or popup is open; null if there is nothing.</summary>
    public string? Cover { get; private set; }

    /// <summary>How often the player has tried to get rid of `Cover`.</summary>
    public int TriesAtCover { get; private set; }

    public void SetOut() => (HasArrived, Cover) = (false, null);

    /// <summary>Performs the next action on the way back to the field, and returns its description. Call it once or
    /// twice a second.</summary>
    public string? Go()
    {
        player.LetGo();
        tries++;
        if (World.FindComponents<PublisherPage>().Any())
            return PressBack();
        if (KBattleScript.s_instance.OrNull()?.isFlying == true && !PopupManager.isPopupOn())
            return null;   // The player can only wait for the landing.
        if (FieldInput.IsOpen && HeroPosition is { } now)
            return Uncover() ?? Walk(now);
        walkedFrom = null;
        if (LoadingController.GetActiveLoadingController() || MainDataManager.IsLoading())
            return null;
        if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy))
            return "reads on" + RandomPlayer.Tap(new(640, 300));
        if (World.Find("ServerScript/Queue") != null)
            return null;   // The player is waiting in the queue, because the world is full.
        var isTitle = !KBattleScript.s_instance.Alive();
        if (isTitle && tries % 2 == 0 && World.Find("UserNameInputPopup") is { } popup && popup.GetComponentBelow<InputField>() is { } name)
        {
            RandomPlayer.Tap(RandomPlayer.CenterOf(name.Object));
            for (var left = name.value.Length; left > 0; left--)
            {
                Input.Post(new(InputKind.KeyDown, Key: Key.Backspace));
                Input.Post(new(InputKind.KeyUp, Key: Key.Backspace));
            }
            foreach (var letter in $"새벽{tries}")
                Input.Post(new(InputKind.Text, Text: letter.ToString()));
            return "a name";
        }
        // Whether this is a screen on which the back key would quit the game.
        var isStart = isTitle || World.LoadedScenes.Any(scene => scene.Name == "03_Scene_Select_Hero");
        if (tries % 3 != 0 && !isStart)
            return PressBack();
        var doors = BoxCollider.All.Select(box => box.Object).Where(o => Array.IndexOf(waysOut, o.Name) >= 0)
            .Select(o => (Object: o, At: RandomPlayer.CenterOf(o))).Where(door => ReferenceEquals(Pointers.ObjectAt(door.At), door.Object))
            .OrderBy(door => Array.IndexOf(waysOut, door.Object.Name)).ToList();
        if (doors.Count == 0)
            return "nothing to click but the middle" + RandomPlayer.Tap(new(640, 360));
        var chosen = isStart ? doors[^1] : doors[exits++ % doors.Count];
        return "way out " + chosen.Object.Path + RandomPlayer.Tap(chosen.At);
    }

    public static string PressBack()
    {
        Input.Post(new(InputKind.KeyDown, Key: Key.Escape));
        Input.Post(new(InputKind.KeyUp, Key: Key.Escape));
        return "back key";
    }

    // If something lies over the field, tries what a player would try: waits, clicks on it and presses the back key.
    string? Uncover()
    {
        (var before, Cover) = (Cover, FieldView.FindCover());
        if (Cover == null)
            return null;
        TriesAtCover = before == Cover ? TriesAtCover + 1 : 1;
        return Cover + (TriesAtCover % 3) switch
        {
            0 => RandomPlayer.Tap(new(640, 360)),
            1 => ", waits",
            _ => ", " + PressBack(),
        };
    }

    // Walks in each direction in turn, because a wall may block some of them. If none helps, leaves the stage: the hero may
    // lie there dead.
    string? Walk(Vector3 now)
    {
        const int TriesBeforeLeaving = 16;
        if (walkedFrom is { } start && Vector3.Distance(start, now) > 0.3f)
        {
            HasArrived = true;
            walkedFrom = null;
            return "has walked";
        }
        if (walkedFrom == null)
            (walkedFrom, lastWalk) = (now, walks + TriesBeforeLeaving);
        if (walks > lastWalk)
        {
            walkedFrom = null;
            return PressBack();
        }
        player.Hold(directions[walks++ / 2 % directions.Length]);
        return null;
    }
}
