/*
 * Plays fights in an `Arena` and checks what a cut scene holds back. A test sends `begin`, lets
 * the arena's time run with `Play` or `PlayUntil`, and compares health and damage with the values
 * it expects for a hero who takes no part. The scene lasts until `end` is sent, so a test in which
 * the fight goes on sends that first.
 */
using System.Numerics;
using Larkfield.LocalWorld.Battle;
using vq;

namespace Larkfield.Tests.Battle;

/// <summary>Tests that a player's hero takes no part in fights while the player watches a cut scene.</summary>
public class WatchedSceneTests
{
    const int Capling = 2001, Horned = 2012, Strike = 10101, BossQuest = 1002, BossStep = 4;

    /// <summary>
    /// Only the flag differs: `IsScene = true` starts a scene, and the default value false ends it.
    /// </summary>
    static readonly CMsgCutScene begin = new() { IsScene = true }, end = new();

    [Fact]
    public void Alone_the_whole_fight_waits_and_goes_on_where_it_stopped()
    {
        var arena = new Arena();
        var seat = arena.Join(level: 3);
        var foe = arena.Add(Capling, 2);
        seat.Track(foe);
        arena.PlayUntil(() => foe.Hp < foe.HpMax && seat.Hero.Hp < seat.Hero.HpMax, 20);
        seat.Say(begin);
        arena.Play(0.5);   // The server may still report once that a unit has regained health.
        var before = (foe.Hp, foe.Position, seat.Hero.DamageTaken, seat.Hero.DamageDealt);
        // A skill used during the scene must not count either, or `DamageDealt` would differ
        // below.
        seat.Tap(seat.Hero.Slots[0].Skill.SKILL_IDX);
        arena.Play(20);
        Assert.Equal(before, (foe.Hp, foe.Position, seat.Hero.DamageTaken, seat.Hero.DamageDealt));
        seat.Say(end);
        arena.PlayUntil(() => !foe.IsAlive, 30);   // the interrupted fight continues
    }

    // A manipulated client could claim to be watching cut scenes almost all the time.
    [Fact]
    public void Scenes_one_after_another_neither_heal_nor_free_the_hero()
    {
        const int stun = 17002;
        var arena = new Arena();
        var hero = arena.Join(level: 12).Hero;
        var foe = arena.Add(Horned, 2);
        hero.Lose(hero.HpMax - 100, foe);
        hero.Suffer(foe, 0, null);
        var before = hero.Hp;
        hero.AddBuff(arena.Field.Content.Buffs[stun], foe, 0, 5000);
        // The foe's stun outlasts the time outside the scenes, about 1 second of breaks and 10
        // seconds at the end, so its blows don't disturb the health that is compared.
        foe.AddBuff(arena.Field.Content.Buffs[stun], hero, 0, 60_000);
        hero.Consume(Strike, 0, coolTime: 10);
        for (var i = 0; i < 20; i++)
        {
            hero.Obey(begin);
            // Stops 50 ms before a full ten seconds, so each break ends on the full ten seconds.
            // The 20 breaks add up to only 1 second, although about 200 seconds go by.
            do
                arena.Play(0.05);
            while (arena.Field.Now % 10_000 != 9950);
            hero.Obey(end);
            arena.Play(0.05);
        }
        // The hero heals only in the short breaks between the scenes, so he gains at most 10 health.
        Assert.InRange(hero.Hp, before, before + 10);
        // Of the hero's 5 seconds of stun, only the second of breaks has passed, so it must still
        // hold. The 10 seconds played next use up the rest.
        Assert.Equal((true, true, false), (hero.IsInBattle, hero.HasBuff(stun), hero.MayDrink));
        arena.Play(10);
        Assert.Equal((false, true), (hero.HasBuff(stun), hero.MayDrink));
    }

    [Fact]
    public void Among_others_only_the_hero_is_taken_out_of_it()
    {
        var arena = new Arena();
        var watcher = arena.Join(level: 12);
        var other = arena.Join(level: 12, at: new Vector3(1, 0, 1));
        var foe = arena.Add(Capling, 2);
        watcher.Track(foe);
        arena.PlayUntil(() => watcher.Hero.DamageDealt > 0, 20);
        watcher.Say(begin);
        var (dealt, taken) = (watcher.Hero.DamageDealt, watcher.Hero.DamageTaken);
        other.Track(foe);
        arena.PlayUntil(() => !foe.IsAlive, 30);
        Assert.Equal((dealt, taken), (watcher.Hero.DamageDealt, watcher.Hero.DamageTaken));
    }

    [Fact]
    public void In_a_channel_the_boss_of_ones_own_quest_waits_too()
    {
        var arena = new Arena(Arena.Meadow);
        var content = arena.Field.Content;
        var spot = arena.Field.Stage.SpotOf("OldStones");
        var sheet = HeroSheet.Plain(content, 5000, "길손", Arena.Haram, 6);
        var watcher = arena.Join(sheet with { QuestSteps = [(BossQuest, BossStep)] }, spot);
        var other = arena.Join(HeroSheet.Plain(content, 5001, "이웃", Arena.Haram, 20), spot);
        watcher.Say(begin);
        var row = arena.Field.Spawns.All.Single(spawn => spawn.Kind.Row.MOB_IDX == Horned);
        arena.PlayUntil(() => row.Unit != null);
        other.Track(row.Unit!);
        // The second hero attacks for 15 seconds, yet the boss must keep its full health, because
        // it belongs to a quest step of the watcher.
        arena.Play(15);
        Assert.Equal((row.Unit!.HpMax, 0), (row.Unit.Hp, watcher.Hero.DamageTaken));
        watcher.Say(end);
        arena.PlayUntil(() => watcher.Hero.DamageTaken > 0, 20);
    }
}
