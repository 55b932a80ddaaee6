using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Screens;

/// <summary>Presses every button that can be reached from a screen, including those in tabs and popups, and finds
/// buttons that do nothing, or do twice what a double click means once. Writes the effect of each button to
/// build/pictures/buttons-*.txt.</summary>
[Takes(seconds: 70)]
public sealed partial class EveryButtonTests : BagPlayTest
{
    // The maximum number of clicks from the screen to a button, for example in a popup over a popup over a tab.
    const int Deepest = 5;

    // A widget that has changed by itself this many times no longer counts when the effect of a click is checked.
    const int Restless = 3;

    // Path patterns of buttons that may do nothing that this test notices when they are clicked, such as those of empty
    // slots.
    static readonly string[] quiet =
    [
        "*/Tabs/*", "*/ModeCard", "*/RetrieveKindSlot", "*/GuildCastleSlot", "*/BookHeldSlot", "*/HeroListSlot*", "*/Branches/*",
        "*/GuildEmblemSlot", "*/SealSlot", "*/ItemSortPopup/*", "*/Frames/*", "*/Purse/*",
        "*/Anvil/*", "*/Ring/Rune*", "*/TradeSocketButton", "*/Bare/Touch", "*/Chips/*", "*/Shop/Revert", "*/TakeAllOff",
        "*/Collection/Mount", "*/Emotions/*", "*/Emotes/*", "*/MiniMap/In", "*/MiniMap/Out", "*/Buttons/Revert", "*/AttackButton",
        "*/SkillButton", "*/UltimateButton", "*/DialogueHero/Touch", "*/BuffIcon", "*/NewQuestManager/*/Conditions/Line*",
        "*/Index/Here",
    ];

    sealed record Target(string Key, SceneObject Object, Vector2 At);

    readonly FieldTime time = new();
    readonly Dictionary<string, string[]> ways = [];   // for each button, the buttons to press before it is visible
    readonly Dictionary<string, int> restless = [];
    readonly HashSet<string> pressed = [], faults = [];
    readonly List<string> calls = [];
    StreamWriter? notes;
    string last = "";

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time };
    protected override void OnWorldStep() => time.Advance();

    // Calls that a triple click may send more than once: they only read, or the last one decides.
    [GeneratedRegex(@"^\w+$|_list$|__lua__|totalRank|\.(load|find|search|wait)_|\.set_(?!aw_stone)"
        + @"|\.get_(?!.*(reward|attach|trade_item))|\.cancel_(dungeon|raid|pvp)$|recommend_guild|item_Lock|hide_to_unit"
        + @"|update_equip_set")]
    private static partial Regex Repeatable();

    // --- Finding the buttons on the screen, and what has changed there after a click

    [GeneratedRegex(@"\d+")]
    private static partial Regex Digits();

    [GeneratedRegex("/Normal(Alert|Confirm)Popup")]
    private static partial Regex GeneralDialog();

    // Returns a name that identifies a button. Copies of a button in a list share one name, so that only one of them is
    // tested.
    string KeyOf(SceneObject o)
    {
        var path = Digits().Replace(o.Path, "#");
        return GeneralDialog().IsMatch(path) ? $"{last.Split(" > ")[^1]} > {path}" : path;
    }

    static bool AnswersTouches(Component component) => component is not UIPlayGroupSound
        && MemberTable.Of(component.GetType()) is var members
        && (members.Methods("OnClick").Any() || members.Methods("OnPress").Any());

    List<Target> Buttons()
    {
        var found = new List<Target>();
        foreach (var collider in World.FindComponents<BoxCollider>())
        {
            var o = collider.Object;
            if (!o.ActiveInHierarchy || o.GetComponent<Button>() is { isEnabled: false } || o.GetComponent<ScrollBar>().Alive()
                || o.GetComponent<Toggle>() is { value: true } toggle && (toggle.group != 0 || o.GetComponent<VLTab>().Alive())
                // a text field that is already selected doesn't react to another click
                || o.GetComponent<InputField>().Alive() && ReferenceEquals(Pointers.Selected, o)
                || !o.GetComponents<Component>().Exists(AnswersTouches))
                continue;
            var at = EventCamera.ToPixels(o.Transform.ToWorld(collider.center), o.Layer);
            if (at.X > 0 && at.Y > 0 && at.X < Screen.Width && at.Y < Screen.Height && IsReached(o, at))
                found.Add(new(KeyOf(o), o, at));
        }
        return found;
    }

    static bool IsReached(SceneObject o, Vector2 at) => o.Alive() && ReferenceEquals(Pointers.ObjectAt(at), o);

    // Returns everything that the player can see of the user interface, by the widget's path.
    static Dictionary<string, string> See()
    {
        var seen = new Dictionary<string, string>();
        foreach (var widget in World.FindComponents<Widget>().Where(widget => widget.IsActiveAndEnabled))
            Add(widget, widget switch
            {
                Label label => label.text,
                Sprite sprite => sprite.spriteName,
                TextureWidget picture => $"{RuntimeHelpers.GetHashCode(picture.mainTexture)}",
                _ => "",
            });
        foreach (var toggle in World.FindComponents<Toggle>().Where(toggle => toggle.IsActiveAndEnabled))
            Add(toggle, $"{toggle.value}");
        foreach (var slider in World.FindComponents<Slider>().Where(slider => slider.IsActiveAndEnabled))
            Add(slider, slider.value.ToString("0.00", CultureInfo.InvariantCulture));
        seen["camera"] = $"{World.Find("Main Camera").OrNull()?.Transform.Euler.Y:0}";
        if (Pointers.Selected.OrNull()?.GetComponent<InputField>() is { } field)
            seen["typing"] = field.Object.Path;
        return seen;

        void Add(Component component, string text)
            => seen[component.Object.Path] = $"{seen.GetValueOrDefault(component.Object.Path)}|{text}";
    }

    static List<string> Changes(Dictionary<string, string> before, Dictionary<string, string> after)
        => [.. before.Keys.Union(after.Keys).Where(place => before.GetValueOrDefault(place) != after.GetValueOrDefault(place))];

    static bool IsToast(string path) => path.Contains("Toast", StringComparison.Ordinal);
    static bool IsToastOn => World.FindComponents<Label>().Exists(label => label.IsActiveAndEnabled && IsToast(label.Object.Path));

    // --- Pressing buttons and watching what happens

    // A selected quest leads the hero after the player has had time to read its text, and for four more seconds a click
    // doesn't stop him. Waits for both, because a click would have no effect of its own until then.
    void LetSetOut(DefaultQuestController quest)
    {
        for (var i = 0; i < 60 && quest.Alive() && quest.IsAboutToBegin; i++)
            Play(0.3);
        Play(4);
    }

    // Presses a button and returns its effect: a call to the server, or the first visible change. Returns null if
    // nothing happened. With `hasty`, clicks three times, and finds orders that the server then gets more than once.
    string? Press(Target target, bool hasty = false)
    {
        Input.Post(new(InputKind.PointerMove, target.At));
        Play(0.1);
        for (var i = 0; i < 10 && IsToastOn; i++)
            Play(0.3);
        if (target.Object.OrNull()?.GetComponent<DefaultQuestController>() is { } quest)
            LetSetOut(quest);
        var idle = See();
        Play(0.3);
        if (!IsReached(target.Object, target.At))
            return "gone";
        var before = See();
        var moving = Changes(idle, before);
        foreach (var place in moving)
            restless[place] = restless.GetValueOrDefault(place) + 1;
        lock (calls)
            calls.Clear();
        var logged = LogLines.Count;

        if (hasty)
            ClickHastily(target);
        else
            Click(target);
        string? outcome = null;
        for (var i = 0; i < 7 && outcome == null; i++)
        {
            Play(i == 0 ? 0.05 : 0.2);
            lock (calls)
                outcome = calls.FirstOrDefault();
            // A button shows its toast at once. Later ones tell of the hero's adventures.
            outcome ??= Changes(before, See()).Find(place => IsToast(place)
                ? i == 0 : !moving.Contains(place) && restless.GetValueOrDefault(place) < Restless);
        }
        Play(0.3);
        faults.UnionWith(LogLines.Skip(logged).Where(IsFault).Select(line => $"{target.Key}: {line.Text}"));
        return outcome;
    }

    void Click(Target target)
    {
        Input.Post(new(InputKind.PointerDown, target.At));
        Play(0.05);
        Input.Post(new(InputKind.PointerUp, target.At));
    }

    // Clicks three times: the second click comes before the server's reply to the first one, the third just after it. If the
    // first changes something on the server, the player also gets impatient: he clicks again later, presses the back key and tries
    // the nearest buttons.
    void ClickHastily(Target target)
    {
        // Each piece of a product is bought by a call of its own.
        var pieces = target.Object.GetComponentAbove<ProductCountController>().OrNull()?.Count ?? 1;
        var near = Buttons().Where(other => other.At != target.At).OrderBy(other => Vector2.Distance(other.At, target.At)).Take(2)
            .ToList();
        var reply = new TaskCompletionSource();
        Switches.Next(new() { OnlyCalls = true, Times = int.MaxValue, After = reply.Task });
        (Pointers.GuardsDoubleClicks, IsReplyHeldBack) = (true, true);
        Click(target);
        Play(0.05);
        Click(target);
        Play(0.05);
        if (Changing() is { Length: > 0 } first)
        {
            Play(0.5);   // Sooner, it would be the second half of a double click, which is ignored anyway.
            Click(target);
            Play(0.05);
            Input.Post(new(InputKind.KeyDown, Key: Key.Escape));
            Play(0.05);
            Input.Post(new(InputKind.KeyUp, Key: Key.Escape));
            foreach (var other in near)
            {
                Click(other);
                Play(0.05);
            }
            foreach (var call in Changing()[first.Length..])
                faults.Add($"{target.Key}: an impatient player also sends {call} before the reply to {first[0]}");
        }
        Switches.Clear();
        reply.SetResult();
        IsReplyHeldBack = false;
        Play(0.05);
        Click(target);
        Play(0.3);
        Pointers.GuardsDoubleClicks = false;
        foreach (var (call, count) in Changing().CountBy(call => call))
            if (count > (call == "store.buy_product" ? pieces : 1))
                faults.Add($"{target.Key}: a triple click sends {call} {count} times");
    }

    // The calls since the last press that must not be sent twice.
    string[] Changing()
    {
        lock (calls)
            return [.. calls.Where(call => !Repeatable().IsMatch(call))];
    }

    // Whether a log line reports an exception, a button without a receiver, or a script that calls a missing function.
    static bool IsFault(LogLine line) => line.Level == LogLevel.Exception || line.Level == LogLevel.Error
        && (line.Text.Contains("has nobody for the message", StringComparison.Ordinal)
            || line.Text.Contains(" gi=", StringComparison.Ordinal));

    // Selects another option before trying the button again, because an option that is already selected doesn't react
    // to a press. The buttons that close a window aren't options.
    string? PressAfterNeighbours(Target target)
    {
        foreach (var other in Buttons().Where(other => !ReferenceEquals(other.Object, target.Object)
            && other.Object.Name is not ("Ok" or "Cancel" or "Close")
            && (other.Key == target.Key || ReferenceEquals(other.Object.Parent, target.Object.Parent))).Take(6).ToList())
        {
            if (Press(other) is null or "gone")
                continue;
            if (Buttons().Find(again => again.Key == target.Key && again.At == target.At) is not { } back)
                return null;
            if (Press(back) is { } outcome)
                return $"after {other.Object.Name}: {outcome}";
        }
        return null;
    }

    // --- Opening a screen or popup and pressing all its buttons. `page` is its name

    bool IsOn(string page)
        => page.StartsWith("UI_", StringComparison.Ordinal) ? MainSceneItem.peek_scene() == page : MainSceneItem.sceneStack.Count <= 1;

    static bool IsSignedOut => !MainDataManager.instance.Alive() || World.Find("Patch").Alive() || World.Find("ServerScript").Alive();

    void Open(string page)
    {
        if (IsSignedOut)
        {
            StartProgram();
            ChecksShow = false;
            InstallContent();
            SignInAgain();
        }
        foreach (var sheet in World.FindComponents<PublisherPage>().ToList())
            sheet.Close();
        Play(0.1);
        // stop the hero's automatic walk, because entering another field would close the screen
        KBattleScript.CancelTrack(true);
        PopupManager.close(true);
        PlayUntil(() => IsInField && !MainDataManager.IsLoading(), "field", seconds: 120);
        PlayUntil(() =>
        {
            // A screen that the last click has opened may only appear now. Then close it, too.
            MainSceneItem.UnloadAllUI();
            return IsInField && MainSceneItem.sceneStack.Count <= 1;
        }, "way home");
        Play(0.1);
        last = "";
        if (page.StartsWith("UI_", StringComparison.Ordinal))
        {
            PlayUntil(() =>
            {
                if (LoadingController.GetActiveLoadingController())
                    return false;
                // A hero who was already in a portal enters another field, which closes the screen. Then open it again.
                if (IsInField && MainSceneItem.sceneStack.Count <= 1)
                    MainSceneItem.LoadScenes(page, true, null, true);
                return MainSceneItem.peek_scene() == page && !LoadingController.GetActiveLoadingController();
            }, page);
        }
        else if (page != "")
            PopupManager.showPopup(page);
        Settle();
        Play(0.7);
    }

    // Opens the screen or popup `page` and repeats the clicks that once led to the button `key`. Returns the button, or
    // null if it didn't appear.
    Target? Return(string page, string key, List<string> way)
    {
        Open(page);
        way.Clear();
        foreach (var step in ways[key])
            if (Buttons().Find(target => target.Key == step) is { } known)
            {
                Press(known);
                way.Add(last = step);
            }
        return Buttons().Find(target => target.Key == key);
    }

    void Walk(string page)
    {
        notes!.WriteLine($"== {page}");
        ways.Clear();
        Open(page);
        for (var way = new List<string>(); ;)
        {
            var buttons = !IsSignedOut && way.Count < Deepest && IsOn(page) ? Buttons() : [];
            foreach (var button in buttons)
                ways.TryAdd(button.Key, [.. way]);
            var fresh = buttons.FindAll(button => !pressed.Contains(button.Key));
            var next = fresh.Find(button => button.Object.Name is not ("Back" or "Close" or "Home")) ?? fresh.FirstOrDefault();
            if (next == null)
            {
                if (ways.Keys.FirstOrDefault(key => !pressed.Contains(key)) is not { } far)
                    return;
                pressed.Add(far);
                next = Return(page, far, way);
                if (next == null)
                    continue;
            }
            pressed.Add(next.Key);
            var outcome = Press(next, hasty: true) ?? Press(next) ?? PressAfterNeighbours(next);
            // The press may have failed because the button was covered or about to disappear, so go back and try again.
            if (outcome == null && Return(page, next.Key, way) is { } again)
                outcome = Press(again) ?? PressAfterNeighbours(again);
            notes.WriteLine($"{next.Key}: {outcome ?? "nothing"}");
            if (outcome != null)
                // This click has changed the screen. Add it to the clicks that lead to the buttons found from now on.
                way = [.. ways.GetValueOrDefault(next.Key) ?? [], last = next.Key];
            else if (!quiet.Any(pattern => System.IO.Enumeration.FileSystemName.MatchesSimpleExpression(pattern, next.Key)))
                faults.Add($"{next.Key}: nothing happens");
        }
    }

    [Theory]
    [InlineData("GameMenu", "UI_Hero", "UI_Hero_Skill", "UI_Hero_Talent", "UI_Hero_Seal")]
    [InlineData("UI_Hero_Change", "UI_Hero_Equip", "UI_Hero_Rune", "UI_Post", "UI_Trade", "UI_Compose")]
    [InlineData("UI_Make", "UI_Quest", "UI_Collection", "UI_Store", "UI_StyleShop")]
    [InlineData("UI_Raid", "UI_Challenge2", "UI_PVP2", "UI_Conflict", "UI_Ranking", "UI_GUILD", "UI_GuildSiege")]
    public void Every_button_does_something(params string[] pages)
    {
        Enter("lord");
        ChecksShow = false;   // other tests check the appearance of the screens
        Switches.OnCall = Hear;
        KBattleNetConnect.OnSent = message =>
        {
            if (message is vq.CUnitMsgAttack or vq.CMsgSetAutoMode or vq.CMsgLockOnTarget or vq.CMsgRideSet or vq.CMsgAnimState)
                Hear(message.GetType().Name);
        };
        var folder = Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures")).FullName;
        using (notes = new(Path.Combine(folder, $"buttons-{pages[0]}.txt")) { AutoFlush = true })
            foreach (var page in pages)
                Walk(page);
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    void Hear(string call)
    {
        lock (calls)
            calls.Add(call);
    }
}
