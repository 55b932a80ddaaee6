namespace Larkfield.Tests.Scripts;

/// <summary>Tests scripts on a screen: when they start, when they are called, and which events they receive.</summary>
public sealed class VLLuaTests : ScriptTest
{
    public class NestDataManager : DataManager
    {
        public int[] getEggs() => [3, 5];
        public int getEggs(int nest) => nest;
    }

    // Runs the game for the given number of seconds, in steps of 0.1 s.
    static void Play(double seconds) => Step((int)Math.Round(seconds * 10), 0.1);

    [Theory]
    [InlineData("", 10)]   // If the script's `Update` returns nothing, it is called once per second.
    [InlineData("return 3", 4)]
    [InlineData("return 2.7", 5)]   // 2.7 is rounded down to 2 seconds, so `Update` is called 5 times in 10 seconds.
    // Less than 1 second means the next frame, so `Update` is called in each of the 100 frames.
    [InlineData("return 0.5", 100)]
    [InlineData("return 0", 1)]
    [InlineData("return nil", 1)]
    [InlineData("return 'x'", 1)]
    public void Update_says_when_it_wants_to_be_called_again(string answer, int calls)
    {
        Script("Test",
            $"count = 0 function Update() count = count + 1 gameObject:GetComponent('Label').text = count {answer} end");
        Show("""<Layout name="Screen"><Label text="" /><VLLua script_name="Test" /></Layout>""");
        MainDataManager.RegisterLUAType<Label>();
        Get<VLLua>().LoadScript();
        Play(10);
        Assert.Equal(calls, int.Parse(Read()));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Update_rests_while_the_screen_is_hidden()
    {
        Script("Test", "count = 0 function Update() count = count + 1 return 0.1 end function Count() return count end");
        Show("""<Layout name="Screen"><VLLua script_name="Test" /></Layout>""");
        var lua = Get<VLLua>();
        lua.LoadScript();
        int Count() => (int)lua.script!.Call("Count").Number;
        void Expect(int perFrame)
        {
            Step();
            var before = Count();
            Step(5);
            Assert.Equal(5 * perFrame, Count() - before);
        }
        Expect(1);
        Shown.SetActive(false);
        Expect(0);
        Shown.SetActive(true);
        Shown.SetActive(false);
        Expect(0);
        Shown.SetActive(true);
        Shown.SetActive(false);
        Shown.SetActive(true);
        Expect(1);
        Shown.Destroy();
        Expect(0);
    }

    [Theory]
    [InlineData("None", "")]
    [InlineData("Awake", "Awake OnEnable Start ")]
    [InlineData("OnEnable", "Awake OnEnable Start ")]
    [InlineData("Start", "Awake OnEnable Start ")]
    public void A_script_hears_of_its_object(string action, string heard)
    {
        Script("Test", """
            function Say(what) local label = ObjectLinker:GetGameObject("Out"):GetComponent("Label") label.text = label.text .. what .. " " end
            atLoad = gameObject
            for _, name in ipairs({"Awake", "OnEnable", "Start", "OnDisable", "OnDestroy"}) do _G[name] = function() Say(name) end end
            """);
        MainDataManager.RegisterLUAType<Label>();
        Show($"""
            <Layout name="Screen">
              <Object name="Out"><Label text="" /></Object>
              <Object name="In"><VLLua action="{action}" script_name="Test"><ObjectList><ObjectLinker ObjectName="Out" Object="Out" Enable="true" /></ObjectList></VLLua></Object>
            </Layout>
            """);
        Play(0.2);
        Assert.Equal("", Get<Label>("Out").text);
        Play(0.2);
        Assert.Equal(heard, Get<Label>("Out").text);
        if (heard == "")
            return;
        Find("In").SetActive(false);
        Find("In").SetActive(true);
        Find("In").Destroy();
        Assert.Equal(heard + "OnDisable OnEnable OnDisable OnDestroy ", Get<Label>("Out").text);
    }

    [Fact]
    public void Two_components_share_a_script_but_no_globals()
    {
        Script("Test", "count = 0 function Add(o) count = count + 1 o:GetComponent('Label').text = who .. count end");
        MainDataManager.RegisterLUAType<Label>();
        var one = """<Label text="" /><VLLua script_name="Test" />""";
        Show($"""<Layout name="Screen"><Object name="A">{one}</Object><Object name="B">{one}</Object></Layout>""");
        foreach (var name in new[] { "A", "B" })
        {
            Get<VLLua>(name).setData("who", name);
            Get<VLLua>(name).LoadScript();
            // The stored script changes, but the second object must still use the version that was compiled for the
            // first.
            ChangeBundle("Test", "function Add(o) o:GetComponent('Label').text = 'new' end");
        }
        Get<VLLua>("A").LuaCall("Add", Find("A"));
        Get<VLLua>("A").LuaCall("Add", Find("A"));
        Get<VLLua>("B").LuaCall("Add", Find("B"));
        Assert.Equal(["A2", "B1"], [Read("A"), Read("B")]);

        Get<VLLua>("B").RefreshLuaScript();
        Get<VLLua>("A").LuaCall("Add", Find("A"));
        Get<VLLua>("B").LuaCall("Add", Find("B"));
        Assert.Equal(["A3", "new"], [Read("A"), Read("B")]);
    }

    [Fact]
    public void A_script_can_tell_that_a_linked_object_is_gone()
    {
        Script("Test", "function Lives() return VLLuaUtil.CheckLuaObjectLive2(ObjectLinker:GetGameObject('Out')) end");
        Show("""<Layout name="Screen"><Object name="Out" /><VLLua script_name="Test"><ObjectList><ObjectLinker ObjectName="Out" Object="Out" Enable="true" /></ObjectList></VLLua></Layout>""");
        Get<VLLua>().LoadScript();
        Assert.True(Get<VLLua>().script!.Call("Lives").Boolean);
        Find("Out").Destroy();
        Assert.False(Get<VLLua>().script!.Call("Lives").Boolean);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_screen_lives_on_after_errors_of_its_script()
    {
        Script("Test", """
            function Update() return 1 + nil end
            function Break() local x = nil; x.y = 1 end
            function Hang() while true do end end
            function Work() ObjectLinker:GetGameObject("Unlinked"); gameObject:GetComponent("Label").text = "works" end
            """);
        MainDataManager.RegisterLUAType<Label>();
        Show("""
            <Layout name="Screen"><Label text="" /><VLLua script_name="Test" />
              <Object name="Break" at="0 100"><Sprite spriteName="any" width="80" height="40" /><Button onClick="VLLua.EventListener('Break')" /></Object>
              <Object name="Hang" at="0 200"><Sprite spriteName="any" width="80" height="40" /><Button onClick="VLLua.EventListener('Hang')" /></Object>
              <Object name="Gone" at="0 -100"><Sprite spriteName="any" width="80" height="40" /><Button onClick="VLLua.EventListener('Gone')" /></Object>
              <Object name="Work" at="0 -200"><Sprite spriteName="any" width="80" height="40" /><VLLuaCaller /><Button onClick="VLLuaCaller.LuaCall('Work', #Work)" /></Object>
            </Layout>
            """);
        Get<VLLua>().LoadScript();
        Step(3);
        foreach (var name in new[] { "Break", "Hang", "Gone", "Work" })
            Click(name);
        Assert.Equal("works", Read());
        Assert.Equal(
        [
            "LuaException: Test:1: attempt to perform arithmetic on a nil value",
            "LuaException: Test:2: attempt to index a nil value",
            "LuaException: Test:3: it ran too long or needed too much memory, and was stopped",
            "No LUA Function[Gone] Screen", "Test", "No Linked GameObject",
        ], Errors);
        Assert.True(World.Find("Unlinked").Alive());
    }

    [Theory]
    [InlineData("syntax = = 1", "LuaException: Test:1: unexpected symbol")]
    [InlineData("error('top')", "LuaException: Test:1: top")]
    [InlineData("function Start() error('start') end", "LuaException: Test:1: start")]
    public void A_failed_load_is_logged(string text, string error)
    {
        var lua = Run(text);
        Assert.Equal("Exception : Test  FROM Screen", Errors.First());
        Assert.StartsWith(error, Errors.Last());
        Assert.False(lua.script_loaded);
        Script("Test", "");
        lua.RefreshLuaScript();
        Assert.True(lua.script_loaded);
    }

    [Fact]
    public void Managers_answer_a_function_of_the_script()
    {
        var lua = Run("""
            function Start()
              DataManager:CallGetDataMananger("NestDataManager", "getEggs", "Show")
              DataManager:CallGetDataMananger("NestDataManager", "getBirds", "Show")
              DataManager:CallGetDataMananger("FoxDataManager", "getEggs", "Show")
            end
            function Show(text) eggs = json.parse(text) end
            function Second() return eggs[2] end
            """);
        Assert.Equal(["No DataManager : NestDataManager", "No DataManager : NestDataManager",
            "No DataManager : FoxDataManager"], Errors);
        MainDataManager.DataManagers["NestDataManager"] = new NestDataManager();
        lua.RefreshLuaScript();
        MainDataManager.DataManagers.Clear();
        Assert.Equal(["No Method : getBirds", "No DataManager : FoxDataManager"], Errors.Skip(3));
        Assert.Equal(5, lua.script!.Call("Second").Number);
    }

    [Fact]
    public void Each_way_to_the_server_brings_its_answer_or_nothing()
    {
        using var server = new ServerLink();
        server.Switches.Next(new() { Method = "gone__lua__", ErrorCode = 7 });
        var lua = Run("""
            heard = ""
            function Start()
              DataManager:SendLuaCall("gone", "{}", "Failed")
              DataManager:SendCall("old", "{}", "Heard")
              DataManager:SendCall("old", "{}", "")
            end
            function Heard(text) heard = heard .. "old " .. text end
            function Failed(text) heard = heard .. "gone " .. tostring(text) DataManager:SendLuaCall("unheard", "{}", "Missing") end
            function Tell() return heard end
            """);
        StepUntil(() => lua.script!.Call("Tell").String.Length > 10);
        Assert.Equal("gone nilold {}", lua.script!.Call("Tell").String);
        StepUntil(() => Errors.Contains("No Callback LUA API []"));
        Assert.DoesNotContain(LogLines, l => l.Level == LogLevel.Exception);
    }
}
