using System.Numerics;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using vq;

namespace Larkfield.Tests.Scene;

/// <summary>Fights against the real server, controlled with mouse and keyboard. Saves screenshots in
/// build/pictures.</summary>
public sealed class PlayedFightTests() : PlayTest(draws: true)
{
    const int Meadow = 1002, Capling = 2001, Mosshorn = 2004;

    readonly List<object> got = [];

    static KBattleScript Field => KBattleScript.s_instance!;
    static ZUnitObject Hero => Field.getCurrentUnitObject()!;

    static ZUnitObject OnScreen(Unit unit) => (ZUnitObject)Field.data.vobjects[unit.Id];

    void Begin(string state)
    {
        KBattleScript.onDispatch = got.Add;
        Enter(state);
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
    }

    static void Picture(string name) => Save("fight-" + name);

    // Places a monster relative to the camera's direction. `toughness` multiplies its health.
    MonsterUnit Place(int kind, float right, float ahead, int toughness = 1)
    {
        var offset = Vector3.Transform(new(right, 0, ahead), Angles.ToRotation(new(0, Field.camCon!.userRotY, 0)));
        var (field, at) = (ServerHero.Field, KBattleScript.StickToGround(ServerHero.Position + offset));
        var usual = field.Content.Monsters[kind];
        var tough = usual with { Stats = [.. usual.Stats] };
        tough.Stats[field.Content.Stat.Hp] = tough.Stats[field.Content.Stat.HpMax] *= toughness;
        var monster = field.Spawns.Place(tough, new(at, 0), camp: 2);
        PlayUntil(() => Field.data.GetDisplayObject(monster.Id) is ZUnitObject { isRealized: true }, "monster");
        return monster;
    }

    void Pick(Unit unit)
    {
        var pixel = Field.mainCamera!.WorldToScreen(OnScreen(unit).FindPivot2("Pivot_Center").position).AsVector2();
        foreach (var kind in (InputKind[])[InputKind.PointerMove, InputKind.PointerDown, InputKind.PointerUp])
            Input.Post(new(kind, pixel));
        PlayUntil(() => Hero.target == OnScreen(unit), "target", seconds: 1);
    }

    // Waits until the client shows the same health as the server, because the client is one step behind.
    void UntilHealthAgrees(Unit foe)
        => PlayUntil(() => foe.Hp == OnScreen(foe).HP!.value && ServerHero.Hp == Hero.HP!.value, "same health", seconds: 1);

    static bool Shows(string template) => Shown(template) != null;

    [Theory, InlineData(101), InlineData(102), InlineData(103)]
    public void Each_hero_picks_a_monster_with_the_mouse_and_uses_every_skill_by_its_key(int hero)
    {
        // Don't let the hero fight back automatically, so that he uses only the skills that the test triggers.
        KeyValueStore.Set(GameOptionController.REVENGE_TO_MONSTER, "OFF");
        Begin($"meadow:{hero}");
        var foe = Place(Mosshorn, 1.5f, 4, toughness: 10);
        Place(Capling, -2, 4, toughness: 30);
        Place(Capling, 3.5f, 5, toughness: 30);
        Pick(foe);

        foreach (var (key, skill) in ((Key, int)[])[(Key.Space, 1), (Key.D1, 2), (Key.D2, 3), (Key.D3, 5)])
        {
            var slot = ServerHero.Slots.Single(slot => slot.Skill.SKILL_IDX == hero * 100 + skill);
            Hold(key, 0.1);
            PlayUntil(() => slot.Uses > 0, $"skill {skill}", seconds: 4);
            Play(skill == 5 ? 0.9 : 0.45);
            Picture($"{hero}-skill{skill}");
            Play(2.5);
        }

        Assert.True(foe.Hp < foe.HpMax);
        UntilHealthAgrees(foe);
        Assert.DoesNotContain(Errors, error => error.StartsWith("key ", StringComparison.Ordinal));
    }

    [Fact]
    public void A_new_player_walks_out_of_the_town_and_the_hero_hunts_alone_until_loot_and_a_level_come()
    {
        Begin("fresh");
        Picture("town");
        var gate = ServerHero.Field.Stage.Npcs.First(npc => npc.Npc is { NPC_TYPE: "PORTAL", STAGE_IDX: Meadow });
        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        PlayUntil(() => KBattleScript.GetLandingStatus() || SteerTo(gate.Spot.Position), "zone move", seconds: 40);
        Input.Post(new(InputKind.KeyUp, Key: Key.W));
        PlayUntil(() => IsInField, "meadow");
        Assert.Equal(Meadow, ServerHero.Field.Stage.Idx);

        Place(Capling, 1, 6);
        while (Field.getNowAttackMode() != PlayerAutoMode.AUTO)
            Click("Buttons/Auto");
        PlayUntil(() => Shows("DamageText"), "damage number");
        PlayUntil(() => Shows("DropGold"), "loot", seconds: 120);
        Play(0.3);
        Picture("loot");
        for (var seconds = 0; MainDataManager.unitMgr!.MAIN_UNIT!.LEVEL == 1; seconds++)
        {
            Assert.True(seconds < 240, "Still no level.");
            World.FindComponents<TutorialItemController>().FirstOrDefault(step => step.newGo.Alive()).OrNull()?.OnClick();
            // keep the hero alive, because he may meet stronger enemies
            ServerHero.Stats[ServerHero.Field.Content.Stat.Hp] = ServerHero.HpMax;
            Play(1);
        }
        Play(0.6);
        Picture("level");
        Assert.True(ServerHero.Kills > 1);
    }

    // Turns the camera along the path, as a player does with the mouse. Always returns false, so that it can be used as
    // a waiting condition.
    static bool SteerTo(Vector3 goal)
    {
        var corners = KBattleScript.MakePath(Hero.displayPosition, goal, 0) ? KBattleScript.s_madePath : [];
        var way = corners.FirstOrDefault(corner => Vector3.Distance(corner, Hero.displayPosition) > 0.6f, goal)
            - Hero.displayPosition;
        Field.camCon!.userRotY = float.RadiansToDegrees(MathF.Atan2(way.X, way.Z));
        Field.camCon.instantSet = true;
        return false;
    }

    [Theory, InlineData(true), InlineData(false)]
    public void Who_steps_out_of_a_red_warning_is_not_hit(bool stepsOut)
    {
        Begin("meadow");
        Hold(Key.W, 1.5);   // move away from the portal
        var beast = Place(Mosshorn, 0.6f, 2.2f, toughness: 100);
        beast.Slots.RemoveAll(slot => slot.Skill.SKILL_IDX != 200402);
        // makes the monster's attacks always hit
        beast.Stats[beast.Field.Content.Names.Number(BattleNames.Stat, "HIT")] = 5000;
        beast.Taunt(ServerHero);
        got.Clear();
        PlayUntil(() => got.Exists(message => message is VMsgOpenAreaClientEffect), "warning");
        Play(0.3);
        Assert.NotEmpty(World.FindComponents<GroundProjector>().FindAll(marker => marker.Object.Path.Contains("Arc")));
        Picture("warning");
        var taken = ServerHero.DamageTaken;
        if (stepsOut)
            Hold(Key.S, 1.2);
        else
            Play(1.25);

        Assert.Equal(stepsOut, ServerHero.DamageTaken == taken);
    }

    [Fact]
    public void A_hero_who_was_steered_away_from_his_revenge_takes_it_up_again()
    {
        Begin("meadow");
        Hold(Key.W, 1.5);   // leave the safe zone
        var foe = Place(Capling, 0, 2, toughness: 100);
        foe.Taunt(ServerHero);
        PlayUntil(() => foe.Hp < foe.HpMax, "revenge", seconds: 10);
        Hold(Key.S, 0.3);
        Play(2);
        var before = foe.Hp;

        PlayUntil(() => foe.Hp < before, "second revenge", seconds: 10);
    }

    [Fact]
    public void While_the_attack_key_is_held_the_hero_keeps_to_the_picked_target()
    {
        Begin("meadow:103");
        Hold(Key.W, 1.5);
        var foe = Place(Capling, 2, 6, toughness: 100);
        foe.Stats[foe.Field.Content.Stat.Speed] = 0;
        Pick(foe);
        Place(Capling, -1, 1, toughness: 100).Taunt(ServerHero);
        Hold(Key.Space, 8);

        Assert.True(ServerHero.DamageTaken > 0);
        Assert.Equal(OnScreen(foe), Hero.target);
    }

    [Fact]
    public void A_fight_goes_on_after_the_link_was_cut()
    {
        Begin("meadow");
        Hold(Key.W, 1.5);   // leave the safe zone
        var foe = Place(Capling, 1, 3, toughness: 60);
        Pick(foe);
        Input.Post(new(InputKind.KeyDown, Key: Key.Space));
        PlayUntil(() => foe.Hp < foe.HpMax, "first blow");
        var (field, hero) = (Field.data, ServerHero);

        Server.Proxy.CutLinks();
        PlayUntil(() => MainDataManager.socketManager!.IsProcessingReconnect, "lost link");
        PlayUntil(() => !MainDataManager.socketManager!.IsProcessingReconnect && FieldInput.IsOpen, "reconnect");
        Input.Post(new(InputKind.KeyUp, Key: Key.Space));
        Play(2);
        var before = foe.Hp;
        Hold(Key.Space, 2);
        Hold(Key.S, 0.5);
        Play(2);

        Assert.True(field == Field.data && hero == ServerHero);
        Assert.True(foe.Hp < before);
        UntilHealthAgrees(foe);
        Assert.InRange(Vector3.Distance(hero.Position, Hero.displayPosition), 0, 0.4f);
    }
}
