namespace Larkfield.Tests.Scripts;

/// <summary>Tests how scripts access the game's objects.</summary>
public sealed class DescriptorTests : ScriptTest
{
    public class Bird
    {
        public int feathers = 7;
        public float wing = 0.5f;
        public string? Song { get; set; } = "라라";
        public Bird? mate;
        public Bird? Nest => throw new InvalidOperationException("no nest");
        public SceneObject? place;
        public static int Born = 3;
        public List<string> friends = ["참새", "제비"];

        public string Sing(int times) => $"int {times}";
        public string Sing(string text) => $"text {text}";
        public string Fly(string to, int height = 9) => $"{to} {height}";
        public int Ask(string query, params object[] args) => args.Length;
        public void Fall() => throw new InvalidOperationException("too heavy");
        public static string Kind(bool wild) => wild ? "wild" : "tame";
        public override string ToString() => "a bird";
    }

    public class Lark : Bird;

    readonly Bird bird = new() { mate = new() { feathers = 8 } };

    string Ask(string expression)
    {
        var script = Make($"function Ask() return tostring({expression}) end");
        script["bird"] = bird;
        script["lark"] = new Lark();
        script["Bird"] = typeof(Bird);
        return script.Call("Ask").String;
    }

    [Theory]
    [InlineData("bird.feathers + bird.wing", "7.5")]
    [InlineData("bird.Song", "라라")]
    [InlineData("bird.mate.feathers", "8")]
    [InlineData("bird.mate == bird.mate", "true")]
    [InlineData("bird.mate.mate", "nil")]
    [InlineData("Bird.Born", "3")]
    [InlineData("bird.friends[2]", "제비")]
    [InlineData("bird", "a bird")]
    [InlineData("bird:Sing(3)", "int 3")]
    [InlineData("bird.Sing(3)", "int 3")]   // Calling a method with "." instead of ":" also works, unlike in plain Lua.
    [InlineData("bird:Sing('3')", "text 3")]   // '3' is a text, so the overload for texts must be called.
    [InlineData("bird:Fly('산')", "산 9")]
    [InlineData("bird:Fly('산', 4)", "산 4")]
    [InlineData("Bird.Kind(true)", "wild")]
    [InlineData("Bird.__new().feathers", "7")]
    [InlineData("Vector3.__new(1, 2, 3).Y", "2")]
    public void Members_are_found_by_name_and_arguments(string expression, string expected)
    {
        Assert.Equal(expected, Ask(expression));
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("bird:Gone()", "XXX Bird Gone 1 gi=0 Void")]
    [InlineData("bird:Sing(nil)", "XXX Bird Sing 2 gi=1 Nil")]
    // `Ask` takes a database query. Scripts must not be able to run any.
    [InlineData("bird:Ask('VACUUM')", "XXX Bird Ask 2 gi=1 String")]
    [InlineData("bird:Fall()", "EE = Bird Fall 0 False a bird")]
    public void A_failed_call_is_logged_and_gives_nothing(string expression, string log)
    {
        Ask($"{expression} == nil and '' or ''");
        Assert.Equal(log, Errors.First());
    }

    [Theory]
    [InlineData("bird.Nest", "Bird.Nest: no nest")]
    [InlineData("bird[1]", "access field")]
    public void A_failed_read_is_an_error_of_the_script(string expression, string message)
        => Assert.Contains(message, Assert.Throws<LuaException>(() => Ask(expression)).Message);

    [Fact]
    public void Writing_changes_the_object()
    {
        var script = Make("""
            function Write(bird)
              bird.feathers = 2.9
              bird.wing = 3
              bird.Song = 12
              bird.mate = nil
              bird.place = gameObject
              gameObject:setActive(false)
              local at = gameObject.Transform.LocalPosition
              at.X = 5
              gameObject.Transform.LocalPosition = at
            end
            function Fail(bird) bird.Fly = 1 end
            """);
        var o = new SceneObject("Nest");
        script["gameObject"] = o;
        MainDataManager.RegisterLUAType<Transform>();
        MainDataManager.RegisterLUAType<System.Numerics.Vector3>();
        script.Call("Write", bird);
        Assert.Equal((2, 3f, "12", null, o), (bird.feathers, bird.wing, bird.Song, bird.mate, bird.place));
        Assert.False(o.ActiveSelf);
        Assert.Equal(5, o.Transform.LocalPosition.X);
        Assert.Throws<LuaException>(() => script.Call("Fail", bird));
    }

    [Fact]
    public void The_hub_is_registered_once()
    {
        MainDataManager.SetUserData();
        var first = MainDataManager.SimpleLUADes.Find(typeof(MainDataManager));
        MainDataManager.SetUserData();
        Assert.NotNull(first);
        Assert.Same(first, MainDataManager.SimpleLUADes.Find(typeof(MainDataManager)));
    }

    [Fact]
    public void A_descriptor_stands_for_its_very_class()
    {
        var descriptor = new MainDataManager.SimpleLUADes(typeof(Bird));
        Assert.True(descriptor.IsTypeCompatible(typeof(Bird), bird));
        Assert.False(descriptor.IsTypeCompatible(typeof(Lark), new Lark()));
        Assert.Equal("null", descriptor.AsString(null));
    }
}
