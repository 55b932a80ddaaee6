using System.Numerics;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Hud;

public sealed class FightHudTests : HudPlayTest
{
    const int GoldenBeast = 2010;
    const string Banner = Root + "Field/BottomRight/Cast/Shown", Cleave = Skills + "Skill1/SkillButton";

    static int Copies(string name) => Shown(Root + "HUD")!.Children.Count(holder => holder.Name == name + "_");

    [Fact]
    public void The_frames_follow_the_hero_and_his_target()
    {
        Enter("meadow:101:5");
        Assert.Equal($"{ServerHero.Hp} / {ServerHero.HpMax}", Read(Status + "Life/Text"));
        Assert.Equal("Face101", Get<Sprite>(Status + "Face/Icon").spriteName);
        var stats = MainDataManager.unitMgr!.GetEquipSetStat(1)!;
        Assert.Equal((ServerHero.HpMax, Hero.GetValueByKeyName("P_ATT")!.value), (stats.HP_MAX, stats.P_ATT));

        var monster = Face(Capling);
        Assert.Equal((monster.Name, $"Lv.{monster.Level}", "100%"),
            (Read(Target + "Name"), Read(Target + "Level"), Read(Target + "Life/Text")));

        Tap(Key.Space);
        PlayUntil(() => monster.Hp < monster.HpMax, "hit");
        Play(0.2);
        Assert.Equal((float)monster.Hp / monster.HpMax, Get<ProgressBar>(Target + "Life").value, 3);
        Assert.Equal(1, Get<ProgressBar>(Target + "Life/Lost").value);
        Assert.Equal(1, Copies("DamageText") + Copies("CriticalText"));
        Picture("hud-hit");

        PlayUntil(() => Copies("HurtText") > 0, "blow of the monster");
        Play(0.25);
        Picture("hud-hurt");
        monster.Lose(monster.Hp, ServerHero);
        Play(1.5);
        Assert.Equal(0, Copies("DamageText") + Copies("CriticalText"));
        Assert.NotEqual("경험치 0.0%", Read(Root + "Field/Experience/Text"));
    }

    [Fact]
    public void A_name_over_a_head_fades_before_it_reaches_the_upper_edge()
    {
        Enter("meadow");
        var plate = Shown(Root + "HUD/PlayerName")!.GetComponent<Panel>()!;
        Assert.Equal(1, plate.alpha);
        Hero.mgoUnit.FindPivot("Pivot_Top")!.LocalPosition += new Vector3(0, 3, 0);
        Play(0.5);   // The camera is still coming closer.
        Assert.Equal(0, plate.alpha);
    }

    [Fact]
    public void Of_two_names_on_each_other_only_the_nearer_shows()
    {
        Enter("meadow");
        var own = Shown(Root + "HUD/PlayerName")!;
        var other = Shown(Root + "HUD/FoeName")!;
        var place = other.GetComponent<OverWorld>()!;
        place.target = own.GetComponent<OverWorld>()!.target;
        place.above = new(0, 0.05f, 0);
        Play(0.5);
        Assert.Equal((Vector3.One, Vector3.Zero), (own.Transform.LocalScale, other.Transform.LocalScale));
        place.above = new(0, 1, 0);
        Play(0.5);
        Assert.Equal(Vector3.One, other.Transform.LocalScale);
    }

    [Fact]
    public void A_companions_health_bar_leaves_his_name_readable()
    {
        const string Companion = "두루";
        Enter("meadow:101:20:1006");
        var unit = ServerHero.Field.Units.OfType<LocalWorld.Battle.MonsterUnit>().Single(unit => unit.Name == Companion);
        unit.Lose(unit.HpMax / 3, null);
        Play(0.5);
        var name = World.FindComponents<Label>().Single(label => label.text == Companion && label.GetComponentAbove<OverWorld>().Alive());
        var bar = World.FindComponents<XUIHeroHPBarFadeOut>().Where(bar => bar.IsActiveAndEnabled)
            .Select(bar => bar.Object.Find("Bar")!.GetComponent<Sprite>()!)
            .MinBy(bar => Vector3.Distance(bar.Transform.Position, name.Transform.Position))!;
        Assert.True(bar.FinalAlpha > 0.9f, "The companion has no bar");
        Assert.InRange(bar.Transform.ToWorld(bar.LocalBounds.Max).Y, float.MinValue, name.Transform.ToWorld(name.TextBounds.Min).Y);
    }

    [Fact]
    public void In_a_fight_news_waits_and_only_the_target_bears_its_name()
    {
        Enter("meadow:101:5");
        var monster = Face(Capling);
        Tap(Key.Space);
        PlayUntil(() => monster.Hp < monster.HpMax, "hit");
        var news = PopupManager.ToastPopup("AchieveDoneStaticToast", 2)!;
        Play(0.5);
        Assert.False(news.ActiveSelf);
        Assert.Single(Shown(Root + "HUD")!.GetComponentsBelow<XUINamedAsTarget>(), name => name.shown!.ActiveInHierarchy);
        foreach (var foe in ServerHero.Field.Units.OfType<LocalWorld.Battle.MonsterUnit>().ToList())
            foe.Lose(foe.Hp, ServerHero);
        PlayUntil(() => news.ActiveSelf, "news");
    }

    // Automatic fighting can go on for hours, so new levels don't wait for its end as other news does.
    [Fact]
    public void In_a_fight_each_new_level_is_told_at_once_and_above_the_foes()
    {
        Enter("meadow:101:5");
        var monster = Face(Capling);
        Tap(Key.Space);
        PlayUntil(() => monster.Hp < monster.HpMax, "hit");
        var news = PopupManager.ToastPopup("AchieveDoneStaticToast", 2)!;
        for (var level = 6; level <= 7; level++)
        {
            Server.Store.Use(tx => LocalWorld.Ledger.Grant(tx.GetPlayer(UserSeq),
                LocalWorld.Goods.Exp(LocalWorld.Experience.Needed(tx.Tables, level - 1)), new("TEST")));
            PlayUntil(() => Shown("LevelUpPopup") != null && Read("LevelUpPopup/Body/Medal/Level") == $"{level}", "level", seconds: 4);
            Assert.False(news.ActiveSelf);
        }
        PopupManager.ToastAlert("마실 물약이 없습니다.", 9f);
        Play(0.6);
        Picture("hud-level-in-fight");
        var band = Get<Sprite>("LevelUpPopup/Body/Band");
        var place = band.GetComponentAbove<UIRoot>()!.Transform.ToLocal(band.Transform.Position).Y;
        Assert.True(place > 200, $"The announcement lies in the middle of the fight, at {place}");
        PlayUntil(() => Shown("LevelUpPopup") == null, "end of the news");
        Play(1);
        Assert.Null(Shown("LevelUpPopup"));
    }

    [Fact]
    public void A_skill_button_goes_dead_counts_down_and_flashes_once()
    {
        Enter("meadow:101:5");
        Assert.Equal("Lv.12", Read(Skills + "Ultimate/Lock/Level"));
        Assert.Null(Shown(Skills + "Skill1/Lock"));
        Face(Capling);

        Click(Cleave);
        Assert.False(Get<Collider>(Cleave).Enabled);
        Assert.Equal((0, ""), (Get<ProgressBar>(Cleave + "/Icon").value, Read(Cleave + "/Left")));
        PlayUntil(() => Read(Cleave + "/Left") == "3.0", "countdown");
        Assert.Equal(0.5, Get<ProgressBar>(Cleave + "/Icon").value, 0.02);
        Assert.Null(Shown(Cleave + "/Ready"));
        Assert.Null(Shown(Banner));

        Tap(Key.D2);
        PlayUntil(() => Shown(Banner) != null, "name of the skill");
        Play(0.3);
        Assert.Equal(ServerHero.Slots.Single(slot => slot.Skill.SKILL_IDX == 10103).Skill.Shown!.SKILL_NAME, Read(Banner + "/Name"));
        Picture("hud-cast");
        PlayUntil(() => Shown(Cleave + "/Ready") != null, "flash");
        Play(0.1);
        Picture("hud-ready");
        Assert.True(Get<Collider>(Cleave).Enabled);
        PlayUntil(() => Shown(Cleave + "/Ready").OrNull()?.GetComponent<Sprite>()!.alpha is null or 0, "end of the flash", 1);

        var button = Shown(Cleave)!;
        Assert.Null(Shown(Cleave + "/Tip"));   // The pointer hasn't moved since the click, so no tooltip must appear.
        Input.Post(new(InputKind.PointerMove, default));
        Play(0.1);
        Input.Post(new(InputKind.PointerMove, EventCamera.ToPixels(button.Transform.Position, button.Layer) + new Vector2(9, 5)));
        Play(0.4);
        Assert.Null(Shown(Cleave + "/Tip"));
        PlayUntil(() => Shown(Cleave + "/Tip") != null, "tip");
        Assert.Equal("노을 가르기", Read(Cleave + "/Tip/Text/Name"));
        Picture("hud-skill-tip");
    }

    [Fact]
    public void Keys_press_only_what_a_finger_could()
    {
        Enter("meadow:102:5");
        var shout = ServerHero.Slots.Single(slot => slot.Skill.SKILL_IDX == 10202);
        PopupManager.showAlertPopup("알림", "앞에 있는 창입니다.");
        Tap(Key.D1);
        PopupManager.close();
        UIOnOffManager.SetByTag("HIDE_ALL", true);
        Play(0.1);
        Tap(Key.D1);
        UIOnOffManager.SetByTag("SHOW_ALL", true);
        Play(0.5);
        Assert.Equal(0, shout.ReadyAt);

        Tap(Key.D1);
        PlayUntil(() => Shown(Status + "Buffs/BuffIcon") != null, "buff");
        Play(2);
        Assert.InRange(Get<ProgressBar>(Status + "Buffs/BuffIcon/Time").value, 0.55, 0.75);
        var icon = Shown(Status + "Buffs/BuffIcon")!;
        Input.Post(new(InputKind.PointerMove, EventCamera.ToPixels(icon.Transform.Position, icon.Layer)));
        Tap(Key.D2);
        Play(0.8);
        Assert.Equal("여기까지", Read(Status + "Buffs/BuffIcon/Tip/Name"));
        Picture("hud-buffs");
    }

    [Fact]
    public void A_press_on_the_targets_face_or_the_tab_key_aims_at_the_next_foe()
    {
        Enter("meadow:101:5");
        var first = Face(Capling);
        Click(Target + "Face");
        PlayUntil(() => ServerHero.Target is { } next && next != first && Hero.target?.getId == next.Id, "next target");
        var second = ServerHero.Target;
        Tap(Key.Tab);
        PlayUntil(() => ServerHero.Target is { } next && next != second && Hero.target?.getId == next.Id, "target after that");
    }

    [Fact]
    public void Where_all_foes_are_far_a_blow_says_so_and_the_tab_key_aims_at_one()
    {
        var monster = StandAwayFromTheOnlyFoe(20);
        Tap(Key.D1);
        PlayUntil(() => IsTold("가까이에 적이 없습니다."), "word");
        PlayUntil(() => !IsTold("가까이에 적이 없습니다."), "end of the word");
        Play(1);
        Tap(Key.Space);
        PlayUntil(() => IsTold("가까이에 적이 없습니다."), "word about the blow");
        Picture("hud-far");
        Assert.Null(ServerHero.Target);
        Tap(Key.Tab);
        PlayUntil(() => Hero.target?.getId == monster.Id, "target");
        Assert.False(IsTold("가까이에 적이 없습니다."));
        Tap(Key.Space);
        PlayUntil(() => monster.Hp < monster.HpMax, "blow");
    }

    // Who strikes without a pause does so once more when the monster has just fallen.
    [Fact]
    public void A_blow_beside_a_fallen_foe_does_not_say_that_all_are_far()
    {
        const string Word = "가까이에 적이 없습니다.";
        StandAwayFromTheOnlyFoe(20);
        var fallen = ServerHero.Field.Units.OfType<LocalWorld.Battle.MonsterUnit>().First(unit => !unit.IsAlive);
        fallen.Place(ServerHero.Field.Ground.Nearest(ServerHero.Position + new Vector3(2, 0, 0)), 0);
        Play(0.3);
        Tap(Key.Space);
        Play(1);
        Assert.False(IsTold(Word));
        PlayUntil(() => !ServerHero.Field.Units.Contains(fallen), "end of the body");
        Play(0.5);
        Tap(Key.Space);
        PlayUntil(() => IsTold(Word), "word");
    }

    [Fact]
    public void Where_all_foes_are_far_the_automatic_mode_says_why_the_hero_stands_still()
    {
        var monster = StandAwayFromTheOnlyFoe(30);
        KBattleScript.s_instance!.SetAutoAttack(PlayerAutoMode.AUTO, stopTracking: true);
        for (var times = 0; times < 2; times++)
        {
            PlayUntil(() =>
            {
                KillOthers(monster);   // They may have come back.
                return IsTold("적이 가까이 오면 스스로 싸웁니다.");
            }, "reason", 20);
            PlayUntil(() => !IsTold("적이 가까이 오면 스스로 싸웁니다."), "end of the word", 10);
        }
    }

    [Fact]
    public void Who_reads_a_screen_is_told_that_his_hero_is_being_hit()
    {
        Enter("meadow:101:5");
        var foe = Face(Capling);
        Hold(Key.Space, 0.5);
        PlayUntil(() => foe.Target == ServerHero, "fight");
        Assert.False(IsTold(Warning));
        MainSceneItem.LoadScenes("UI_Hero_Skill", true, null, true);
        PlayUntil(() => IsTold(Warning), "warning", 15);
        PressBack();
        PlayUntil(MainSceneItem.IsHome, "field");
    }

    const string Warning = "지금 공격받고 있습니다!";

    LocalWorld.Battle.MonsterUnit StandAwayFromTheOnlyFoe(float metres)
    {
        Enter("meadow:103:5");
        var monster = Nearest(Capling);
        KillOthers(monster);
        // In some directions, trees and walls are in the way.
        Vector3[] ways = [new(0, 0, -metres), new(0, 0, metres), new(-metres, 0, 0), new(metres, 0, 0)];
        ServerHero.Place(ways.Select(way => ServerHero.Field.Ground.Towards(monster.Position, monster.Position + way))
            .MaxBy(spot => Vector3.Distance(spot, monster.Position)), 0);
        Play(1);
        return monster;
    }

    void KillOthers(LocalWorld.Battle.MonsterUnit monster)
    {
        foreach (var other in ServerHero.Field.Units.OfType<LocalWorld.Battle.MonsterUnit>().Where(unit => unit != monster).ToList())
            other.Lose(other.Hp, null);
    }

    static bool IsTold(string text) => World.FindComponents<Label>().Exists(label => label.text == text);

    [Fact]
    public void A_buttons_tip_comes_only_under_the_pointer_and_goes_by_itself()
    {
        const string Potion = Root + "Field/BottomRight/Buttons/Potion";
        Enter("meadow");
        MainDataManager.itemMgr!.Fire("onItemListUpdate");
        Play(0.6);
        Assert.Null(Shown(Potion + "/Tip"));
        Input.Post(new(InputKind.PointerMove, EventCamera.ToPixels(Shown(Potion)!.Transform.Position, Shown(Potion)!.Layer)));
        Play(0.6);
        Assert.Equal("물약 마시기", Read(Potion + "/Tip"));
        Play(3);
        Assert.Null(Shown(Potion + "/Tip"));
    }

    [Fact]
    public void The_potion_shines_while_a_hurt_hero_could_drink()
    {
        const int Honey = 10001;
        const string Urge = Root + "Field/BottomRight/Buttons/Potion/Urge";
        Enter("meadow");
        Server.Store.Use(tx => LocalWorld.Ledger.Grant(tx.GetPlayer(UserSeq), LocalWorld.Goods.Item(Honey), new("TEST")));
        Play(1);
        Assert.Null(Shown(Urge));
        ServerHero.Lose(ServerHero.HpMax * 4 / 5, null);
        PlayUntil(() => Shown(Urge) != null, "ring");
        Play(0.3);
        Picture("hud-potion");
        Hold(Key.D4, 0.1);
        PlayUntil(() => Shown(Urge) == null, "gulp");
    }

    [Fact]
    public void A_new_level_is_told_and_opens_its_skill()
    {
        Enter("meadow:103:1");
        Assert.NotNull(Shown(Skills + "Skill1/Lock"));
        Server.Store.Use(tx => LocalWorld.Ledger.Grant(tx.GetPlayer(UserSeq),
            LocalWorld.Goods.Exp(LocalWorld.Experience.Needed(tx.Tables, 1) * 3 / 2), new("TEST")));
        PlayUntil(() => Shown("LevelUpPopup") != null, "level");
        Play(0.5);
        Assert.Equal(("2", 2), (Read(Status + "HeroCard/Level"), Hero.GetValueByKeyName("LV")!.value));
        Assert.Null(Shown(Skills + "Skill1/Lock"));
        Picture("hud-level");
        Play(2);
        var hero = MainDataManager.unitMgr!.MAIN_UNIT!;
        Assert.Equal((float)hero.EXP / hero.UNIT_MAX_EXP, Get<ProgressBar>(Root + "Field/Experience/Bar").value, 3);
    }

    [Fact]
    public void The_stage_widgets_show_what_the_server_tells()
    {
        Enter("meadow");
        var (first, field) = (Face(Capling), ServerHero.Field);
        var second = field.Units
            .First(unit => unit != first && KBattleScript.getObjectById(unit.Id) is ZUnitObject { mobIdx: > 0 });
        field.TellAll(new vq.VMsgSetStepCount { WaveCount = 1 });
        field.TellAll(new vq.VMsgStageGoals
        {
            GoalList = new() { [1] = [Goal(0, 5), Goal(1, first.Id), Goal(2, second.Id)] },
        });
        field.TellAll(new vq.VMsgTimer { Tag = "STAGE", Until = 150 });
        field.TellAll(new vq.VMsgBroadcastMessage { code = 2002, values = ["성문", "이"] });
        field.TellAll(new vq.VMsgBroadcastMessage { code = 3001, values = ["보리", "새벽의 검", "을"] });
        ServerHero.Lose(ServerHero.HpMax * 8 / 10, null);
        KBattleScript.s_instance!.uiCache.castings[0].SetCasting(1, "CastingBar", "등불꽃을 따는 중", 2);
        Play(1.2);
        Assert.Equal("2:28", Read(Root + "BattleMode/TopCenter/Timer"));
        var goal = $"{Root}StageQuestInfo/BesideMap/Goals/1GOAL{first.Id}";
        Assert.NotNull(Shown(goal + "/Current"));
        Assert.NotNull(Shown(Root + "Field/Warnings/LowHealth"));
        Picture("hud-stage");

        Click(Root + "BattleMode/TopRight/Menu");
        Assert.False(Pointers.IsInReach(Shown(goal)!));   // The menu lies over it.
        Click(Root + "Field/BottomRight/Buttons/List");
        Click(Root + "Field/BottomRight/Buttons/Auto");
        Play(0.3);
        Picture("hud-menu");
        Click(Root + "BattleMode/TopRight/Fold/MainMenu/MainMenu/Options");
        PlayUntil(() => Shown("OptionPopup") != null, "options");
        PopupManager.close();
        Assert.Null(Shown(Root + "BattleMode/TopRight/Fold"));

        static vq.GoalInfo Goal(byte step, uint id) => new() { Step = step, ObjId = id, RefId = Capling };
    }

    [Fact]
    public void Announcements_leave_the_countdown_and_the_goals_in_view()
    {
        Enter("meadow:101:5");
        var field = ServerHero.Field;
        field.TellAll(new vq.VMsgStageGoals { GoalList = new() { [1] = [new() { ObjId = Face(Capling).Id, RefId = Capling }] } });
        field.TellAll(new vq.VMsgTimer { Tag = "STAGE", Until = 150 });
        Play(1);
        Tell("LevelUpPopup", MainDataManager.unitMgr!.MAIN_UNIT!);
        Tell("QuestEndToast", MainDataManager.questMgr!.getAllOpenQuestList()[0]);
        Tell("AchieveDoneToast", MainDataManager.questMgr!.getUserAchievement(28001)!);
        Tell("AchieveDoneStaticToast", null);
        PopupManager.ToastEquipAlert(1500, 1000);
        PlayUntil(() => Shown("EquipScoreToast") != null, "power");
        Play(0.5);
        Assert.Empty(ShowCheck.FindAll());
        Picture("hud-news-EquipScoreToast");

        void Tell(string name, object? about)
        {
            var toast = PopupManager.ToastPopup(name, 2)!;
            if (about != null)
                toast.GetComponent<DataMapper>()!.setData(about);
            PlayUntil(() => Shown(name) != null, name);
            Play(0.6);
            Picture("hud-news-" + name);
            Assert.Empty(ShowCheck.FindAll());
            PlayUntil(() => !toast.Alive(), "end of " + name);
        }
    }

    [Fact]
    public void A_message_and_an_announcement_stand_one_below_the_other()
    {
        Enter("meadow:101:5");
        var first = PopupManager.ToastAlert("마실 물약이 없습니다.", 9f)!;
        PopupManager.ToastPopup("AchieveDoneStaticToast", 9);
        PlayUntil(() => Shown("AchieveDoneStaticToast") != null, "announcement");
        Play(0.5);
        Assert.True(Edges(first).Top <= Edges(Shown("AchieveDoneStaticToast")!).Bottom, "The announcement covers the message");
        Picture("hud-news-and-message");
        PlayUntil(() => Shown("AchieveDoneStaticToast") != null, "announcement");
        var second = PopupManager.ToastAlert("저장했습니다.", 9f)!;
        Play(0.3);
        Assert.True(Edges(second).Top <= Edges(Shown("AchieveDoneStaticToast")!).Bottom, "The message covers the announcement");
        Assert.False(first.Alive(), "The older message lies below the announcement");

        static (float Bottom, float Top) Edges(SceneObject toast)
        {
            var grounds = toast.GetComponentsBelow<Sprite>().ToList();
            return (grounds.Min(ground => ground.Transform.ToWorld(ground.LocalBounds.Min).Y),
                grounds.Max(ground => ground.Transform.ToWorld(ground.LocalBounds.Max).Y));
        }
    }

    [Fact]
    public void A_far_goal_shows_its_distance_and_can_be_given_up()
    {
        const string Tracking = Root + "Field/BottomCenter/Tracking";
        Enter("meadow");
        Assert.True(TraceUtil.BeginTraceMob(1002, [GoldenBeast], false, false, false));
        Play(0.5);
        Assert.Matches(@" \d\dm$", Read(Tracking + "/Distance"));
        Assert.NotNull(Shown(Tracking + "/Warp"));
        Picture("hud-tracking");
        Click(Tracking + "/Distance/Ground/Stop");
        Play(0.2);
        Assert.True(Shown(Tracking) == null && !KBattleScript.s_instance!.IsAutoTracking());
    }

    [Fact]
    public void Numbers_stand_one_above_the_other_and_below_the_foes_bar()
    {
        Enter("meadow");
        var monster = Face(Capling, aside: 2);
        monster.Lose(1, ServerHero);
        Play(1);
        ShowNumber("DamageText", OnClient(monster));
        Play(0.5);
        ShowNumber("DamageText", OnClient(monster));
        Play(0.1);
        var numbers = Numbers();
        var bar = World.FindComponents<XUIHeroHPBarFadeOut>().ConvertAll(bar => PlaceOf(bar.Object.Find("Bar")!.GetComponent<Sprite>()!))
            .MinBy(bar => Vector3.Distance(bar, numbers[0]));
        Assert.Equal(2, numbers.Count);
        Assert.True(numbers[0].Y - numbers[1].Y > 24, $"The numbers are at {numbers[0]} and {numbers[1]}");
        Assert.True(bar.Y - numbers[0].Y > 12, $"The bar is at {bar}, the number at {numbers[0]}");

        // a blow and a burn, and the blows of two attackers
        foreach (var (template, victim) in ((string, ZUnitObject)[])[("DamageText", OnClient(monster)), ("HurtText", Hero)])
        {
            Play(1);
            ShowNumber(template, victim);
            ShowNumber(template, victim);
            Play(0.1);
            numbers = Numbers();
            Assert.True(numbers[0].Y - numbers[1].Y > 10, $"The numbers are at {numbers[0]} and {numbers[1]}");
        }

        for (var i = 0; i < 20; i++)
            ShowNumber("HurtText", Hero);
        Play(0.1);
        Assert.True(Numbers().Min(number => number.Y) > -250, "A number is nearly out of the picture");

        static List<Vector3> Numbers()
            => World.FindComponents<TextUp>().ConvertAll(text => PlaceOf(text.GetComponentBelow<Label>()!));

        static Vector3 PlaceOf(Widget widget) => widget.GetComponentAbove<UIRoot>()!.Transform.ToLocal(widget.Transform.Position);
    }

    static void ShowNumber(string template, ZUnitObject unit)
    {
        var numbers = new NormalBattlePrefabMgr(VLAssetManager.Load<SceneObject>(VLAssetManager.RES, template)!, false);
        unit.Insert3At(KBattleScript.s_instance!.broot, "Pivot/Center", numbers, false)
            .SetOnCreate(number => number.GetComponentBelow<Label>()!.text = "184");
    }

    // Gives the HUD the data of a match, without starting a real one.
    [Fact]
    public void A_match_shows_its_camps_and_companions_and_every_kind_of_number()
    {
        Enter("meadow");
        var foe = OnClient(Face(Capling, aside: 2));
        var scene = KBattleScript.s_instance!;
        var field = ServerHero.Field;
        field.Enter(ServerHero.Sheet with { UserSeq = 99, Name = "보리" },
            new(new(ServerHero.Position + new System.Numerics.Vector3(-2, 0, 2), 0), ServerHero.Camp), null);
        Play(1);
        Assert.Null(Shown(Root + "BattleMode/TopLeft/Party/Shown"));

        Get<DataMapper>(Root + "BattleMode").setData(new rk.Stage { STAGE_TYPE = "PVP", FIELD_TYPE = "ID" });
        scene.data.campBoss[1] = scene.data.campBoss[2] = foe;
        scene.onCampUpdate();
        field.TellAll(new vq.VMsgTimer { Tag = "STAGE", Until = 150 });
        ShowNumber("CriticalText", foe);
        ShowNumber("HealText", Hero);
        ShowNumber("HurtText", Hero);
        Play(0.25);
        Assert.Equal(("보리", "블루팀"),
            (Read(Root + "BattleMode/TopLeft/Party/Shown/List/HERO0/Name"),
                Read(Root + "BattleMode/TopCenter/Camps/Shown/Blue/Name")));
        Picture("hud-match");
    }

    [Fact]
    public void The_town_has_the_same_controls()
    {
        Enter("fresh");
        Play(3);
        Assert.NotNull(Shown("UI Root (Town)/Field/BottomRight/SkillButtonLayer/Button_Skill_Normal/AttackButton"));
        Picture("hud-town");
    }
}
