using MoonSharp.Interpreter;

namespace Larkfield.Tests.Scripts;

/// <summary>Tests what scripts can do to the game, and what they must not be able to do.</summary>
public sealed class LuaScriptTests : ScriptTest
{
    [Theory]
    [InlineData("while true do end")]
    [InlineData("while true do pcall(function() while true do end end) end")]
    [InlineData("table.sort({3, 2, 1}, function() while true do end end)")]
    [InlineData("string.gsub('abc', '.', function() while true do end end)")]
    [InlineData("local s = 'x' while true do s = s .. s end")]
    [InlineData("local t = {} while true do t[#t + 1] = ('x'):rep(1000000) end")]
    [InlineData("return ('x'):rep(2000000000)")]
    [InlineData("return ('x'):rep(100000):gsub('.', ('y'):rep(100000))")]
    [InlineData("local t = {} for i = 1, 10000 do t[i] = ('x'):rep(100000) end return table.concat(t)")]
    [InlineData("function deeper() return 1 + deeper() end deeper()")]
    [InlineData("local function sort() table.sort({2, 1}, sort) return true end sort()")]
    [InlineData("local t = {} t.t = t return json.serialize(t)")]
    [InlineData("local t = {1} for i = 1, 60 do t = {t, t} end return json.serialize(t)")]
    [InlineData("return unpack({}, 1, 1000000000)")]
    [InlineData("return table.unpack({}, -1000000000)")]
    [InlineData("return (''):rep(2000000000, '')")]
    [InlineData("return json.parse(('['):rep(1000000))")]
    public void A_script_that_would_hold_up_the_game_is_stopped_and_can_be_called_again(string code)
    {
        var script = Make($"count = 0 function Bad() count = count + 1 {code} end function Good() return count end");
        var before = Environment.CpuUsage.TotalTime;
        OnSmallStack(CallThreeTimes);
        // Measure the computing time, because on a busy machine the scripts may wait long for a processor.
        Assert.InRange(Environment.CpuUsage.TotalTime - before, TimeSpan.Zero, TimeSpan.FromSeconds(10));

        void CallThreeTimes()
        {
            for (var i = 1; i <= 3; i++)
            {
                Assert.StartsWith("Test", Assert.Throws<LuaException>(() => script.Call("Bad")).Message);
                Assert.Equal(i, script.Call("Good").Number);
            }
        }
    }

    // As when a script's button shows a page whose script shows another one.
    [Theory]
    [InlineData("Game:Call('Next')")]
    [InlineData("table.sort({2, 1}, function(a, b) if a < b then Game:Call('Next') end return a < b end)")]
    public void Scripts_can_call_each_other_through_the_game_but_not_without_end(string call)
    {
        var script = Make($"function Begin(most) count, last = 0, most Next() return count end "
            + $"function Next() count = count + 1 if count < last then {call} end end function Count() return count end");
        script["Game"] = script;
        OnSmallStack(() =>
        {
            Assert.Equal(20, script.Call("Begin", 20).Number);
            Assert.Throws<LuaException>(() => script.Call("Begin", 1_000_000));
            Assert.InRange(script.Call("Count").Number, 20, 1000);
        });
    }

    [Fact]
    public void Scripts_can_handle_their_errors()
    {
        var script = Make("""
            local function Tell(e) for i = 1, 20 do e = e .. '!' end return e end
            function Fail() return select(2, xpcall(error, Tell, 'no', 0)) end
            function Go() return select(2, xpcall(function(x) return x .. 'es' end, Tell, 'y')) end
            function FailTwice() return select(2, xpcall(error, error, 'twice')) end
            """);
        Assert.Equal(("no" + new string('!', 20), "yes"), (script.Call("Fail").String, script.Call("Go").String));
        Assert.EndsWith("twice", script.Call("FailTwice").String);
    }

    [Fact]
    public void Functions_that_sort_and_replace_can_be_nested()
    {
        var script = Make("""
            function Nest()
              local reached = 0
              pcall(string.gsub, 'abc', '.', function()
                pcall(string.gsub, 'abc', '.', function()
                  pcall(table.sort, {3, 2, 1}, function(a, b)
                    pcall(string.gsub, 'a', '.', function() reached = reached + 1 end)
                    return a < b
                  end)
                end)
              end)
              return reached
            end
            """);
        Assert.InRange(script.Call("Nest").Number, 9 * 2, 9 * 9);
    }

    // Has two thirds of the stack of the main thread on Windows. Until the interpreter's code is optimized, as it always is in
    // the game, an exception needs only half as much.
    static void OnSmallStack(Action act)
    {
        Exception? fault = null;
        var thread = new Thread(() => fault = Record.Exception(act), maxStackSize: 1 << 20);
        thread.Start();
        thread.Join();
        Assert.Null(fault);
    }

    [Fact]
    public void Files_processes_and_foreign_code_are_out_of_reach()
    {
        var script = Make("""
            function Find(path)
              local at = _G
              for name in path:gmatch("[^.]+") do at = at and at[name] end
              return at == nil
            end
            function Open() KeyValueStore.Open("/tmp") end
            """);
        Assert.All(["io", "os.execute", "os.remove", "os.getenv", "load", "loadstring", "loadfile", "dofile", "require",
            "debug", "dynamic", "coroutine", "string.dump"],
            path => Assert.True(script.Call("Find", path).Boolean, path));
        Assert.False(script.Call("Find", "os.time").Boolean);
        script.Call("Open");
        Assert.Equal("XXX KeyValueStore Open 1 gi=1 String", Assert.Single(Errors));
    }

    [Fact]
    public void Only_texts_of_the_untouched_bundle_run()
    {
        // The game must refuse compiled code, although the Lua library accepts it in place of a text.
        var compiled = new Script();
        compiled.DoString("dumped = string.dump(function() return 1 end)");
        Assert.Throws<LuaException>(() => Make((string)compiled.Globals["dumped"]));

        Script("Test", "x = 1");
        var file = Publish();
        var bytes = File.ReadAllBytes(file);
        bytes[^1] = (byte)'2';
        File.WriteAllBytes(file, bytes);
        Assert.Throws<LuaException>(() => VLLuaUtil.GetLuaScript("Test", ""));
        Assert.False(File.Exists(file));
    }

    [Fact]
    public void An_error_tells_its_script_and_line()
    {
        var script = Make("function Check(x)\n  local y = {}\n  return y.count.x\nend");
        Assert.StartsWith("Test:3: attempt to index a nil value",
            Assert.Throws<LuaException>(() => script.Call("Check", 1)).Message);
        Assert.StartsWith("Test:2: unexpected symbol", Assert.Throws<LuaException>(() => Make("x = 1\ny = = 2")).Message);
        Assert.Equal("Test: there is no function Gone", Assert.Throws<LuaException>(() => script.Call("Gone")).Message);
    }

    [Fact]
    public void Json_goes_both_ways()
    {
        var script = Make("function Turn(text) return json.serialize(json.parse(text)) end");
        const string text = """{"이름":"종달새","list":[1,2.5,[true,"a\"b"]],"inner":{"x":-1}}""";
        Assert.Equal(text, script.Call("Turn", text).String);
    }
}
