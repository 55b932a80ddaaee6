namespace Larkfield.Tests.Serialization;

public class MemberTests
{
    public struct Place
    {
        public int X;
        public int Double { readonly get => X * 2; set => X = value / 2; }
    }

    public class Base { public int Level = 1; public string? Name { get; set; } }

    public class Thing : Base
    {
        public static int Count = 3;
        public const string Kind = "thing";
        public new long Level = 2;
        public int Twice => 4;
        public int? Maybe;
        public Place Place;
    }

    [Fact]
    public void Members_are_read_and_written_by_name()
    {
        var thing = new Thing();
        var table = MemberTable.Of(typeof(Thing));
        var level = (FieldMember<long>)table.Find("Level")!;
        level.Ref(thing) += 5;
        Assert.Equal((7, 1), (thing.Level, ((Base)thing).Level));

        var name = (Member<string?>)table.Find("Name")!;
        name.Write(thing, "n");
        Assert.Equal(("n", false), (name.Read(thing), name.IsField));

        table.Find("Maybe")!.Set(thing, 5);
        table.Find("Count")!.Set(null, 4);
        Assert.Equal((5, 4, "thing", 4),
            (thing.Maybe, Thing.Count, table.Find("Kind")!.Get(null), table.Find("Twice")!.Get(thing)));
        Assert.Equal((false, false), (table.Find("Kind")!.CanWrite, table.Find("Twice")!.CanWrite));
        Assert.Throws<InvalidCastException>(() => level.Set(thing, 5));
        Assert.Throws<InvalidCastException>(() => level.Read("no thing"));

        object place = new Place();
        MemberTable.Of(typeof(Place)).Find("Double")!.Set(place, 8);
        Assert.Equal(4, MemberTable.Of(typeof(Place)).Find("X")!.Get(place));
    }

    [Fact]
    public void Presets_pass_over_what_does_not_fit()
    {
        var thing = new Thing();
        var level = ReflectionUtil.GetFieldOrProperty(typeof(Thing), "Level")!;
        level.SetValue(thing, "text");
        level.SetValue(null, 1L);
        ReflectionUtil.GetFieldOrProperty(typeof(Thing), "Twice")!.SetValue(thing, 1);
        Assert.Equal((2L, typeof(long)), (level.GetValue(thing), level.FieldType));
        Assert.Null(ReflectionUtil.GetFieldOrProperty(typeof(Thing), "level"));
    }
}
