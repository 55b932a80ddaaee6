using System.Reflection;
using Larkfield.Tests.Scene;
using vq;

namespace Larkfield.Tests.Hud;

/// <summary>Base class for tests of HUD widgets. The test itself plays the role of the server.</summary>
public abstract class WidgetTest : SceneTest
{
    protected const string Root = "UI Root (Battle)/", Target = Root + "Field/TopCenter/Target";

    /// <summary>Adds a widget defined by the test to the HUD.</summary>
    protected SceneObject Put(string components, bool active = true)
        => Template($"""<Layout name="Widget">{components}</Layout>""").Instantiate(World.Find(Root + "Field"), active);

    protected static void Set(ZUnitObject unit, string stat, double value)
        => Receive(new VMsgStatChanged { ObjId = unit.getId, StatId = Stat(stat), Value = (long)(value * 1000) });

    protected static void Aim(ZUnitObject unit, ZUnitObject? target)
        => Receive(new VMsgUnitTarget { ObjectId = unit.getId, TargetId = target?.getId ?? 0 });

    protected static MilliSeconds Ms(uint milliseconds) => new() { milliSeconds = milliseconds };

    /// <summary>Enters a field as a hero with these skills. A negative id means a locked skill.</summary>
    protected void EnterWithSkills(params int[] skills)
    {
        Enter();
        Receive([.. skills.Select((skill, slot) => new VMsgSkillInfo
        {
            ObjId = HeroId, SkillIdx = (byte)slot, SkillGIdx = Math.Abs(skill), Opened = skill > 0, ActivateType = 1,
            CoolDown = Ms(4000), Blinks = ["HP * 2 < HP_MAX"],
        })]);
        Receive(new VMsgSetupUI());
    }

    /// <summary>Counts the subscriptions to a unit, its values and its skills.</summary>
    protected static int Subscribers(ZUnitObject unit)
    {
        object?[] sources = [unit, unit.hpRatio, .. unit.zValuesByNo.Values, .. unit.skills?.Values.ToArray() ?? []];
        return sources.Sum(Subscribers);
    }

    protected static int Subscribers(object? source)
        => source?.GetType().GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
            .Sum(field => field.GetValue(source) switch
            {
                Delegate handlers => handlers.GetInvocationList().Length,
                List<XUISkillActivated> handlers => handlers.Count,
                { } list when list.GetType().Name.StartsWith("Listeners") => CountListeners(list),
                _ => 0,
            }) ?? 0;

    static int CountListeners(object list) => list.GetType().GetFields(BindingFlags.Instance | BindingFlags.NonPublic)
        .Select(field => field.GetValue(list)).OfType<Array>().Single().Length;
}
