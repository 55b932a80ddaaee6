using System.Collections;
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Reflection;
using System.Text;
using System.Text.RegularExpressions;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;
using Larkfield.Tests.Hud;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.RandomPlay;

/// <summary>Base class for tests that play at random. Collects all faults of a run, such as logged errors, locks that
/// are never released and a field that stays covered, each with the actions before it.</summary>
public abstract partial class RandomPlayTest : HudPlayTest
{
    const double MostRealSeconds = 25;
    const int ActsTold = 50;

    readonly List<string> acts = [];
    readonly Dictionary<string, string> faults = [];
    readonly HashSet<string> shownTwice = [];
    readonly ConcurrentQueue<(LogLine Line, string Where)> errors = [];
    // The calls sent since the last action, each with the step of the test. Equal calls in the same step are a fault,
    // because the first one can't have been answered yet.
    readonly ConcurrentQueue<(string Call, int Step)> calls = [];
    string state = "";
    int seed, step;
    bool isWireStuck;
    RoadHome road = null!;

    private protected FieldTime Time { get; } = new();
    private protected RandomPlayer Player { get; private set; } = null!;
    protected int FaultCount => faults.Count;

    protected override WorldOptions Change(WorldOptions options) => options with { Time = Time, HasTownsfolk = true };

    protected override void OnWorldStep()
    {
        Time.Advance();
        step++;
        IsWireDisturbed |= IsSessionOver;
    }

    /// <summary>Returns the seeds to play, from an environment variable such as "1..20"; by default, only 1.</summary>
    protected static IEnumerable<int> Seeds(string variable)
    {
        var seeds = (Environment.GetEnvironmentVariable(variable) ?? "1").Split("..").Select(int.Parse).ToArray();
        return Enumerable.Range(seeds[0], seeds[^1] - seeds[0] + 1);
    }

    /// <summary>Starts the game in a starting state. `seed` determines what the player does.</summary>
    protected void Begin(string state, int seed)
    {
        (this.state, this.seed) = (state, seed);
        ChecksShow = false;   // Disables the base class's checks of the screen, because this test does its own.
        Log.Written += Listen;
        Switches.OnArguments = (name, arguments) => calls.Enqueue((name + arguments, IsWireDisturbed ? 0 : step));
        Player = new RandomPlayer(seed);
        road = new RoadHome(Player);
        StartAs(state);
        StopTime();
        // Starting the game has advanced only the client's clock, so set it to the server's time again.
        TimerUtil.setServerTime(Server.Clock.Now.ToUnixTimeSeconds());
    }

    protected void AssertNoFaults() => Assert.True(faults.Count == 0,
        $"{state}, seed {seed}:\n\n" + string.Join("\n\n", faults.Select(f => $"@@ {f.Key}\n{f.Value}")));

    protected void Kill()
    {
        if (Server.Battles.HeroOf(UserSeq) is { IsLoading: false } hero)
            hero.Lose(hero.Hp, null);
    }

    // Whether the player's session has ended. Its last calls may then never be answered.
    static bool IsSessionOver => MainDataManager.socketManager == null || !KBattleScript.s_instance.Alive();

    protected void PlayOn(double seconds, bool isDisturbed)
    {
        IsWireDisturbed = isDisturbed || isWireStuck || IsSessionOver;
        // The player may have changed to another game world on the title screen, where he has another id.
        UserSeq = Session.vsession?.userInfo?.USER_SEQ ?? UserSeq;
        if (!IsInField)
            Thread.Sleep(5);   // Loading takes real time, not game time.
        var start = Stopwatch.GetTimestamp();
        Play(seconds);
        if (IsWireDisturbed || Stopwatch.GetElapsedTime(start).TotalSeconds < MostRealSeconds)
            return;
        // Report a missing reply only once, not again at each further step.
        isWireStuck = true;
        Blame("Something sent gets no answer", $"{DescribeWire()}. {Describe()}");
    }

    public override void Dispose()
    {
        Log.Written -= Listen;
        base.Dispose();
    }

    protected void Tell(string act)
    {
        if (calls.ToArray() is [_, ..] sent)
        {
            calls.Clear();
            acts.Add("  calls " + string.Join(", ", sent.Select(one => one.Call)));
            foreach (var twice in sent.Where(one => !Asks().IsMatch(one.Call)).GroupBy(one => one).Where(same => same.Count() > 1))
                Blame($"{twice.Key.Call} is sent {twice.Count()} times at once", "");
        }
        // Waiting for the loading screen isn't an action of the player, so leave it out of the report.
        if (!act.Contains("LoadingPopup", StringComparison.Ordinal))
            acts.Add($"{Clock.RealTime:0.0} {act}");
        if (acts.Count > ActsTold)
            acts.RemoveRange(0, acts.Count - ActsTold);
    }

    // Takes the player back to the field. Reports a fault and returns false if he isn't there after 240 seconds of game
    // time. Time spent on loading doesn't count.
    protected bool GoHome()
    {
        const double MostSeconds = 240, MostSecondsCovered = 30, MostSecondsOfWaiting = 20;
        road.SetOut();
        for (var seconds = 0.0; !road.HasArrived; seconds += 0.5)
        {
            if (seconds > MostSeconds)
            {
                Blame("There is no way back to the field", Describe());
                return false;
            }
            if (road.Cover is { } cover && road.TriesAtCover > 2 * MostSecondsCovered)
            {
                Blame($"{cover} for good", Describe());
                return false;
            }
            if (road.Go() is { } act)
                Tell(act);
            PlayOn(0.5, isDisturbed: false);
            Look();
        }
        for (var seconds = 0.0; (IsWaiting || FindLocks().Any()) && seconds < MostSecondsOfWaiting; seconds += 0.5)
            PlayOn(0.5, isDisturbed: false);
        if (IsWaiting)
            Blame("The player waits for nothing", Describe());
        foreach (var held in FindLocks())
            Blame($"{held} is never released", Describe());
        var late = Server.Clock.Now - TimerUtil.getServerDateTime().ToUniversalTime();
        if (Math.Abs(late.TotalMinutes) > 1)
            Blame("The game's clock is wrong", $"It is {late} late.");
        return true;
    }

    /// <summary>Reports a fault if the player in the field sees something else. First lets him answer what has opened since he
    /// has come home, such as the result of a fight.</summary>
    protected void CheckView()
    {
        const int MostSeconds = 10;
        for (var seconds = 0; FieldView.IsHidden(); seconds++)
        {
            if (seconds == MostSeconds / 2 && !GoHome())
                return;
            if (seconds == MostSeconds)
            {
                Blame("The field can't be seen", Describe());
                return;
            }
            PlayOn(1, isDisturbed: false);
        }
    }

    // Returns the client's locks that are still set. They would make it ignore further requests.
    static IEnumerable<string> FindLocks()
    {
        if (KBattleScript.IsHoldLoading())
            yield return "The hold on moves";
        const BindingFlags Any = BindingFlags.Public | BindingFlags.NonPublic;
        foreach (var manager in typeof(MainDataManager).GetFields(BindingFlags.Static | Any)
            .Select(field => field.GetValue(null)).OfType<DataManager>())
            foreach (var field in manager.GetType().GetFields(BindingFlags.Instance | Any))
                if (BusyFlag().IsMatch(field.Name) && field.GetValue(manager) is true or ICollection { Count: > 0 })
                    yield return $"{manager.GetType().Name}.{field.Name}";
    }

    [GeneratedRegex("(?i)doing|selling|billing|catchingUp|isReceived|isEntering|runningForges|^open(Joins|Requests)"
        + "|accepting|Waiters")]
    private static partial Regex BusyFlag();

    static bool IsWaiting => MainDataManager.IsLoading() || PopupManager.IsActiveLoadingPopup()
        || LoadingIndicatorController.s_instance.OrNull()?.IsActive() == true;

    string DescribeWire()
    {
        var (battle, socket) = (KBattleNetConnect.Newest, MainDataManager.socketManager);
        return $"{Session.vsession?.OpenCalls} open calls; the battle's server, the bytes to it and from it, as the world has them: "
            + $"{Server.Battles.TrafficOf(UserSeq)}, and the client: {MainDataManager.BattleServerId}, {battle?.BytesSent}, "
            + $"{battle?.BytesDecoded}; connected {socket?.isConnected()}, reconnecting {socket?.IsProcessingReconnect}, "
            + $"{socket?.GetFromClientToServerPacketCount()} bytes unacknowledged";
    }

    static string Describe() => $"Scenes: {string.Join(", ", World.LoadedScenes.Select(s => s.Name))}; "
        + $"stack: {string.Join(", ", MainSceneItem.sceneStack)}; popups: {string.Join(", ", PopupManager.list.Select(p => p.Name))}; "
        + $"loading {LoadingController.GetActiveLoadingController()}, waits {MainDataManager.IsLoading()}, "
        + $"cover {PopupManager.IsActiveLoadingPopup()}, open {FieldInput.IsOpen}, calls {Session.vsession?.OpenCalls}, "
        + $"tag {UIOnOffManager.getCurrentTag()}; "
        + string.Join(" | ", World.FindComponents<Label>().Where(l => l.text.Length > 1).Take(60)
            .Select(l => l.text.ReplaceLineEndings(" ")));

    // --- Detecting faults

    protected void Look()
    {
        while (errors.TryDequeue(out var error))
            Blame(error.Line.Text + "\n" + Head(error.Where), error.Where);
        foreach (var popups in PopupManager.list.Where(p => p.Alive() && p.ActiveInHierarchy && IsInTheWay(p))
            .GroupBy(p => p.Name + ": " + p.GetComponent<NormalAlertMsg>().OrNull()?.MsgLabel.OrNull()?.text))
            if (popups.Count() > 1)
                Blame($"{popups.Count()} times {popups.Key} at once", "");
        var nowShown = new HashSet<string>();
        foreach (var label in World.FindComponents<Label>().Where(IsRead))
            if (ReadBy(label) is var text && BadText().IsMatch(text) && !Losses().IsMatch(label.Object.Path)
                && nowShown.Add(label.Object.Path + text) && shownTwice.Contains(label.Object.Path + text))
                Blame($"{label.Object.Path} shows \"{text}\"", "");
        shownTwice.Clear();
        shownTwice.UnionWith(nowShown);
    }

    // Popups such as the choice of gear at each new level of a battlefield may be open several times.
    static bool IsInTheWay(SceneObject popup) => popup.GetComponent<PopupConfig>() is not { isColliderOn: false };

    static bool IsRead(Label label)
        => label.IsActiveAndEnabled && label.FinalAlpha > 0.5f && !label.GetComponentAbove<InputField>().Alive();

    static string ReadBy(Label label) => label.markup ? WeftText.StripSymbols(label.ShownText) : label.ShownText;

    /// <summary>Whether what the test does explains this logged error.</summary>
    protected virtual bool IsExpected(string error) => false;

    void Listen(LogLine line)
    {
        if (line.Text.Contains(Trouble.OnPurpose, StringComparison.Ordinal)
            || IsWireDisturbed && line.Text.StartsWith(nameof(JsonEofError), StringComparison.Ordinal))
            return;   // Expected: the player ended the session while a reply was arriving.
        if (line.Text == "MAIN_UNIT is null" && World.LoadedScenes.Any(scene => scene.Name == "03_Scene_Select_Hero"))
            // Not a fault: the game always logs this error when a new player tries on costumes before choosing a hero.
            return;
        if (line.Level == LogLevel.Exception || line.Level == LogLevel.Error && !Usual().IsMatch(line.Text) && !IsExpected(line.Text))
            errors.Enqueue((line, line.Stack ?? Environment.StackTrace));
    }

    // Returns the first three lines of a stack trace that belong to the game's own code.
    static string Head(string stack)
        => string.Join('\n', stack.Split('\n').Where(line => line.Contains("Larkfield") && !line.Contains("Log")).Take(3));

    protected void Blame(string fault, string more)
    {
        if (faults.ContainsKey(fault) || faults.Count > 40)
            return;
        var name = $"random-{state}-{seed}-{faults.Count}";
        faults[fault] = new StringBuilder().AppendLine(more).AppendLine($"See {name}.png and .txt. Before:").AppendJoin("\n  ", acts)
            .ToString();
        Picture(name);
        File.WriteAllLines(Path.Combine(BuiltContent.Root, "build", "pictures", $"start-{name}.txt"),
            LogLines.TakeLast(400).Select(line => $"{line.Level}: {line.Stack ?? line.Text}"));
    }

    [GeneratedRegex(@"^(-[\d,]*[1-9]$|[A-Z]+(_[A-Z0-9]+)+$)|\[[0-9a-fA-F]{6}\]|\[-\]|\{\d+[^}]*\}|\bNaN\b|\bnull\b")]
    private static partial Regex BadText();

    // Calls that do no harm when they are sent twice.
    [GeneratedRegex(@"^\w+\.(get|load|check|search|is|select|ready)|_(list|info)\b|^store\.buy_product|update_equip_set|skill_level_up|set_game_option|recommend_guild|apply_skill_lv|follow_user|item_Lock"
        + @"|talent_reset|push_status|direct_\w+|_hold_")]
    private static partial Regex Asks();

    // The names of objects whose texts aren't checked with `BadText`: chat messages, and the toast about a change of
    // battle power.
    [GeneratedRegex("EquipScoreToast|MSG_")]
    private static partial Regex Losses();

    // Expected errors: messages that are logged as errors but are harmless, and those caused by the simulated network
    // faults.
    [GeneratedRegex("""
        ^(MainScene2?\ |\#\#LoadScene|LoadPatchScene|Awake\ |SCENE\ CHANGED!|Fire\ on|ResourceDataMapper\ -|ResetGrid|ZoneMoved!
        |\#\#\ Scene\ Change|doAfter\ :\ |.*PASS\ NEXT|SCENE\ NAME\ :|SELECT\ \*|Can't\ Find\ Temp|[\d\ -]+$
        |\[ConnectFailed\]|\[DecodeSYNFAILED\]|MainDataManager\ not\ ready|Reconnect\ Error!|oops\ \#|VirtualTCP|NO_CH|XXX\ MATCH|Can't\ Sweep|No\ Matching\ Info|ErrorCode\ \d|getTryCount|\[checkServerInfoError\]|\[EnterField\]\ Duplicate|\[SocketManager.Reconnected\]
        |mainUnit\ is\ dead\.\ /\ this\ function|The\ server\ doesn't\ answer|The\ (channels|resources)\ can't\ be\ loaded)
        """, RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex Usual();
}
