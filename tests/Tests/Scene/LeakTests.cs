using System.Runtime.CompilerServices;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;
using vq;

namespace Larkfield.Tests.Scene;

public sealed class LeakTests : PlayTest
{
    const int Town = 1001, Meadow = 1002;
    const uint Effect = 900_000;
    const long Megabyte = 1 << 20;

    static KBattleScript Field => KBattleScript.s_instance!;

    long Memory()
    {
        Assert.DoesNotContain(LogLines, line => line.Level == LogLevel.Exception);
        LogLines.Clear();
        return GC.GetTotalMemory(forceFullCollection: true);
    }

    void MoveTo(int stage)
    {
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(UserSeq);
            player.PushZone(player.Admit(stage));
        });
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage && !KBattleScript.IsHoldLoading(), "field");
    }

    // Visits the meadow and returns a weak reference to its data. This is a separate method, because a local variable
    // of the test could keep that data in memory.
    [MethodImpl(MethodImplOptions.NoInlining)]
    WeakReference VisitMeadow()
    {
        MoveTo(Meadow);
        var visited = new WeakReference(Field.data);
        // use a skill, so that the hero leaves the field while the skill's effect is still visible and its cooldown is
        // running
        Hold(Key.D2, 0.3);
        MoveTo(Town);
        return visited;
    }

    [Fact]
    public void Fifty_changes_of_field_leave_objects_listeners_threads_and_memory_as_they_were()
    {
        Enter();
        MoveTo(Town);
        VisitMeadow();
        Play(3);
        LetNewsPass();
        var (census, modules) = (Census.Take(), Field.ModuleCount);

        List<WeakReference> visited = [];
        List<long> memory = [Memory()];
        for (var round = 0; round < 5; round++)
        {
            visited.AddRange(Enumerable.Range(0, 5).Select(_ => VisitMeadow()));
            memory.Add(Memory());
        }
        Play(3);
        LetNewsPass();

        Census.AssertSame(census);
        Assert.InRange(Field.ModuleCount, 0, modules);   // Fewer if a skill was still recharging before.
        // The memory may grow once, when a shared buffer is enlarged. The pool of buffers may also free one of some megabytes and
        // rent it again, in turns. So look at the growth in two rounds, and ignore the largest values.
        var growth = memory.Zip(memory.Skip(2), (before, after) => after - before).Order();
        Assert.InRange(growth.ElementAt(1), long.MinValue, Megabyte / 4);
        Assert.InRange(visited.Count(field => field.IsAlive), 0, 1);
        Patience.StepUntil(() => Census.Threads("Battle reader") == 1);
    }

    // Starts and ends `count` visual effects on the hero, one after another. Goes through all effects of the game's
    // tables in turn.
    static void OpenAndClose(int count)
    {
        var hero = Field.getCurrentUnitObject()!;
        var ids = Enumerable.Range(1, BattleProvider.Current!.MapPrefab2.Length).Select(id => (ushort)id);
        var messages = ids.SelectMany(id => WaysToOpen(id, hero)).ToList();
        Assert.True(messages.Count > 50);
        for (var i = 0; i < count; i++)
        {
            Field.Dispatch(messages[i % messages.Count]);
            Step(1, 0.02);
            Field.Dispatch(new VMsgCloseEffect { EffectId = Effect });
        }
        Step(100, 0.04);
    }

    static object[] WaysToOpen(ushort asset, ZUnitObject hero)
    {
        var (unit, point) = (hero.getId, new GPoint(hero.displayPosition));
        if (KBattleScript.GetTemplate(asset) is not { } template
            // Leave out long effects. The server never ends them, so they would still run at the end of the test.
            || template.GetComponent<CEffectPreset>() is { model.DURATION: > 3 })
            return [];
        if (template.GetComponent<CSkillAreaEffectPreset>().Alive())
            return [new VMsgOpenAreaClientEffect { EffectId = Effect, CasterId = unit, Prefab = asset, Radius = 2000 }];
        if (template.GetComponent<CSkillPreset>().Alive())
            return [new VMsgOpenClientEffect { EffectId = Effect, CasterId = unit, ObjId = unit, Prefab = asset }];
        if (!template.GetComponentBelow<MeshRenderer>(includeInactive: true).Alive())
            return [];
        return
        [
            new VMsgOpenEffect { EffectId = Effect, CasterId = unit, ObjId = unit, Prefab = asset },
            new VMsgOpenEffect { EffectId = Effect, CasterId = unit, ObjId = unit, Prefab = asset, Independent = true },
            new VMsgOpenStaticEffect { EffectId = Effect, Prefab = asset, Point = point },
        ];
    }

    // Waits until the server's announcements have disappeared. Otherwise, the test would count their objects.
    static void LetNewsPass()
    {
        while (World.FindComponent<ToastAlertMsg>().Alive())
            Step(10, 0.04);
    }

    [Fact]
    public void A_thousand_effects_leave_objects_listeners_contexts_and_memory_as_they_were()
    {
        Enter();
        MoveTo(Town);
        OpenAndClose(300);   // The first effects fill the object pool, which must not count as a leak.
        LetNewsPass();
        (int, int, int, int) Contexts() => (((XContext)Field.data.fieldContext).ChildCount,
            Field.getCurrentUnitObject()!.ChildCount, Field.data.effects2.Count, Field.ModuleCount);
        var (census, contexts, memory) = (Census.Take(), Contexts(), Memory());

        OpenAndClose(1000);
        LetNewsPass();

        Census.AssertSame(census);
        Assert.Equal(contexts, Contexts());
        Assert.InRange(Memory() - memory, long.MinValue, Megabyte / 2);
    }
}
