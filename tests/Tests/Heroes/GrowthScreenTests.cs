using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests upgrading talents, skills, the awakening stone and seals on their screens, and the effect in battle.
/// Screenshots go to build/pictures.</summary>
public sealed class GrowthScreenTests() : PlayTest(draws: true)
{
    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    void Open(string scene, string first)
    {
        MainSceneItem.LoadScenes(scene, true, null, true);
        PlayUntil(() => Shown(first) != null, scene);
        Play(0.6);
    }

    // Waits until the object is visible, clicks it, and waits for the animation.
    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Play(0.3);
    }

    long InFight(string stat) => ServerHero.Sheet.Stats[ServerHero.Field.Content.Names.Find(BattleNames.Stat, stat)!.Value];

    // All slots of the list have the same name, so rename the wanted one temporarily to click it.
    void TapTalent(int talent)
    {
        const string Tiers = "UI Root (HeroTalent)/Tiers";
        var tier = Shown(Tiers)!.GetComponentsBelow<DataMapper>().Find(slot => slot.Name == $"Talent_{talent}")!.Object.Parent!.Parent!;
        tier.Name = "Wanted";
        Tap($"{Tiers}/Wanted/Talents/Talent_{talent}");
        tier.Name = "TalentTier";
    }

    // Checks that the client and the battle server have calculated the same stats.
    void AssertStatsAgree()
    {
        var stats = Heroes.GetEquipSetStat(Heroes.getMainUnit().EQUIP_SETTING_IDX)!;
        foreach (var name in (string[])["P_ATT", "M_ATT", "P_DEF", "M_DEF", "CRI", "CRI_DMG", "ATT_SPEED", "DODGE", "HP_REGEN"])
            Assert.Equal((name, (long)stats.getVal(name)), (name, InFight(name)));
        Assert.Equal(stats.HP_MAX, InFight("HP_MAX"));
    }

    static int Power => Heroes.getMainUnit().BATTLE_POWER;

    // Returns the skill's damage in the battle, in percent of the hero's attack, as in the skill's description.
    float InFight(int skill) => ServerHero.Slots.Find(slot => slot.Skill.SKILL_IDX == skill)!.Values.X;

    bool IsOpen(int skill) => ServerHero.Slots.Find(slot => slot.Skill.SKILL_IDX == skill)!.IsOpen;

    // Waits until no request has blocked the screen for several frames.
    void Settle()
    {
        var quiet = 0;
        PlayUntil(() => (quiet = MainDataManager.IsLoading() ? 0 : quiet + 1) > 6, "The end of the requests");
    }

    // Restarts the client and signs in.
    void ComeBack()
    {
        StartProgram();
        InstallContent();
        Server.Battles.IsSteppedByHand = false;
        QuickStart.Begin(null, null);
        Until(() => !QuickStart.IsRunning, "game");
        Server.Battles.IsSteppedByHand = true;
        // Returns only after the battle server's thread has finished the step that it may have begun.
        Server.Battles.Inspect(() => 0);
        PlayUntil(() => IsInField, "field");
    }

    const string Ok = "NormalConfirmPopup/Body/Window/Ok", Cancel = "NormalConfirmPopup/Body/Window/Cancel",
        Notice = "NormalAlertPopup/Body/Window/Ok";

    [Fact]
    public void A_talent_counts_when_it_is_saved()
    {
        const string Root = "UI Root (HeroTalent)/", Take = Root + "Talent/Free/Open/Take";
        void Choose(params int[] talents)
        {
            foreach (var talent in talents)
            {
                TapTalent(talent);
                Tap(Take);
            }
        }

        Enter("adept");
        Open("UI_Hero_Talent", Root + "Tiers");
        var (power, attack) = (Power, InFight("P_ATT"));
        Choose(411);
        Tap(Root + "Tabs/Stone");
        Tap(Cancel);
        Tap("AwStonePopup/Tabs/Talent");
        Assert.Equal("잔여 특성 포인트 : 6", Read(Root + "Points"));
        Tap(Root + "Tabs/Stone");
        Tap("AwStonePopup/Tabs/Skill");
        Tap("UI Root (HeroSkill)/Tabs/Talent");
        Choose(411);
        Tap(Root + "Top/Back");
        Tap(Cancel);   // Discard the changes.
        PlayUntil(() => Shown(Root + "Tiers") == null, "The town");
        Assert.Equal((0, power, attack), (Heroes.GetUsedTalentPoint(Heroes.getMainUnit().UNIT_SEQ), Power, InFight("P_ATT")));

        Open("UI_Hero_Talent", Root + "Tiers");
        Choose(412, 411, 17102, 17001, 17105);
        Save("growth-talents");
        Tap(Root + "Save");
        Tap(Ok);   // Confirm saving although there are unspent points.
        Settle();
        Assert.Equal(power + 40 + 60 + 80 + 100, Power);
        Assert.Equal((long)(attack * 1.03), InFight("P_ATT"));
        AssertStatsAgree();

        Switches.Next(new() { Method = "unit.set_unit_talent_list", ErrorCode = 9006 });
        Choose(17005);
        Tap(Root + "Save");
        Tap(Ok);
        Tap(Notice);
        Assert.Equal((4, false), (Heroes.GetUsedTalentPoint(Heroes.getMainUnit().UNIT_SEQ), MainDataManager.IsLoading()));
        Assert.Null(Shown(Root + "Save"));

        // The second talent page is empty, so switching to it must restore the stats that the hero had without talents.
        Tap(Root + "Page2");
        Settle();
        Assert.Equal((power, attack), (Power, InFight("P_ATT")));
        Switches.Next(new() { Method = "unit.set_unit_talent_page", ErrorCode = 1010 });
        Tap(Root + "Page1");
        Tap(Notice);
        Settle();
        Assert.Equal(("2", 2), (Shown("UI Root (HeroTalent)")!.GetComponent<VLTabManager>()!.now_tabKey,
            Heroes.getMainUnit().TALENT_PAGE));
    }

    [Fact]
    public void A_raised_skill_hits_as_its_text_says_and_a_variant_takes_its_place()
    {
        const string Root = "UI Root (HeroSkill)/", Panel = Root + "Skill/";
        const int Cleave = 10102, Whirl = 10103, FireWhirl = 10153;
        Enter("adept");
        var power = Power;
        Open("UI_Hero_Skill", Root + "Slots");
        Tap(Root + "Slots/Skill2");
        for (var i = 0; i < 3; i++)
            Tap(Panel + "Up");
        Tap(Root + "Top/Back");
        Tap(Ok);   // Confirm saving.
        Tap(Ok);   // Confirm leaving the screen with unspent points.
        PlayUntil(() => Shown(Root + "Slots") == null, "The town");
        Settle();
        // Each of the three new levels adds 12 to the battle power, and 9 % to the skill's initial strength of 160 %.
        Assert.Equal((power + 36, 187f), (Power, InFight(Cleave)));

        Open("UI_Hero_Skill", Root + "Slots");
        Tap(Root + "Slots/Skill2");
        Assert.Contains("187%", Read(Panel + "Info"));
        Tap(Root + "Slots/Skill3");
        Tap(Panel + "Max");
        Tap(Panel + "Variants/Choose");
        Tap("SkillTalentPopup/Window/Variants/VariantSlot");
        Save("growth-variant");
        Tap("SkillTalentPopup/Window/Ok");
        Assert.Equal("불꽃 바람개비", Read(Panel + "Name"));
        Assert.True(IsOpen(Whirl));
        Tap(Root + "Save");
        Tap(Ok);
        Settle();
        Save("growth-skill-saved");
        Assert.Equal((false, true, 400f), (IsOpen(Whirl), IsOpen(FireWhirl), InFight(FireWhirl)));

        ComeBack();
        Open("UI_Hero_Skill", Root + "Slots");
        Tap(Root + "Slots/Skill3");
        Assert.Equal(("불꽃 바람개비", "MAX", true), (Read(Panel + "Name"), Read(Panel + "Level"), IsOpen(FireWhirl)));

        // A reset is saved at once. It must remain even if the player leaves without saving other changes.
        Tap(Root + "Reset");
        Tap(Ok);
        Settle();
        Assert.Equal(("바람개비", true, false), (Read(Panel + "Name"), IsOpen(Whirl), IsOpen(FireWhirl)));
        Tap(Panel + "Up");
        Tap(Root + "Top/Back");
        Tap(Cancel);
        PlayUntil(() => Shown(Root + "Slots") == null, "The town");
        Assert.Equal((0, 0, power), (Heroes.GetSkillTalented(3), Heroes.GetSkillLevel(3), Power));

        Open("UI_Hero_Skill", Root + "Slots");
        Switches.Next(new() { Method = "unit.skill_level_up", ErrorCode = 9017 });
        Tap(Root + "Slots/Skill1");
        Tap(Panel + "Up");
        Tap(Root + "Save");
        Tap(Ok);
        Tap(Notice);
        Assert.Equal(("0/10", false), (Read(Panel + "Level"), MainDataManager.IsLoading()));
        Assert.Null(Shown(Root + "Save"));
        Tap(Root + "Points/Buy");
        Tap("AddSkillPointPopup/Body/Window/Count/More");
        Save("growth-skill-points");
        Tap("AddSkillPointPopup/Body/Window/Ok");
        Settle();
        Assert.Equal("잔여 스킬 포인트 : 32", Read(Root + "Points/Left"));
        Tap(Root + "Points/Buy");
        Tap("AddSkillPointPopup/Body/Window/Count/Most");
        Play(0.6);
        Input.Post(new(InputKind.KeyDown, Key: Key.Enter));   // The Enter key must buy, like the button.
        Input.Post(new(InputKind.KeyUp, Key: Key.Enter));
        Play(0.1);
        Settle();
        Save("growth-skill-all-points");
        Assert.Equal("잔여 스킬 포인트 : 40", Read(Root + "Points/Left"));
        Tap(Root + "Points/Buy");
        // The player has already bought all ten extra points, so the popup must not open.
        Assert.Null(Shown("AddSkillPointPopup"));
    }

    [Fact]
    public void A_tapped_skill_plays_on_the_model_and_the_camera_comes_back()
    {
        const string Root = "UI Root (HeroSkill)/";
        Enter("adept");
        Open("UI_Hero_Skill", Root + "Slots");
        var camera = Shown("UI_Hero_Skill/Stand/Camera")!.Transform;
        var place = camera.LocalPosition;
        foreach (var (slot, isRecorded) in ((string, bool)[])[("Skill3", true), ("Skill4", false), ("Skill2", true)])
        {
            Click(Root + "Slots/" + slot);
            Play(0.7);
            Assert.Equal(isRecorded, !KBattleScript.IsSimulateEnd());
            Assert.Equal(isRecorded, Vector3.Distance(place, camera.LocalPosition) > 1);
            Save("growth-skill-plays");
            PlayUntil(KBattleScript.IsSimulateEnd, "the end of the skill");
            Play(3);
            Assert.True(Vector3.Distance(place, camera.LocalPosition) < 0.05f);
        }
    }

    [Fact]
    public void Stars_of_the_stone_light_up_and_open_others()
    {
        const string Root = "AwStonePopup/", Meal = Root + "Sky/Basic/AwStoneSlot";
        Enter("adept");
        PopupManager.showPopup("AwStonePopup");
        PlayUntil(() => Shown(Meal) != null, "the stone");
        var (power, life) = (Power, InFight("HP_MAX"));
        Tap(Meal + "/Plus");
        Tap(Meal + "/Plus");
        Tap(Root + "AttackTab");
        Save("growth-stone-closed");
        Assert.Equal("든든한 밥 3포인트\n(기본)", Read(Root + "Cloud/Needs"));
        Tap(Root + "BasicTab");
        Tap(Meal + "/Plus");
        Tap(Root + "AttackTab");
        Assert.Null(Shown(Root + "Cloud"));
        for (var points = 19 - 3; points > 0; points--)
            Tap(Root + "Sky/Attack/AwStoneSlot/Plus");
        // The button to add a point is hidden, because all points are spent.
        Assert.Null(Shown(Root + "Sky/Attack/AwStoneSlot/Plus"));
        Save("growth-stone");

        Switches.Next(new() { Method = "unit.set_aw_stone_stat", ErrorCode = 9012 });
        Tap(Root + "Save");
        Tap(Notice);
        Assert.Equal(("19 / 19", false, power), (Read(Root + "Stone/Points"), MainDataManager.IsLoading(), Power));
        Tap(Root + "BasicTab");
        for (var i = 0; i < 3; i++)
            Tap(Meal + "/Plus");
        Tap(Root + "Top/Back");
        Tap(Ok);
        PlayUntil(() => Shown("AwStonePopup") == null, "The town");
        Settle();
        Assert.Equal((power + 18, life + 180), (Power, InFight("HP_MAX")));
        AssertStatsAgree();

        PopupManager.showPopup("AwStonePopup");
        PlayUntil(() => Shown(Meal) != null, "the stone");
        Assert.Equal(("16 / 19", "3/20"), (Read(Root + "Stone/Points"), Read(Meal + "/Level")));
        Tap(Root + "Reset");
        Save("growth-stone-reset");
        Tap("AwStoneResetPopup/Body/Window/Ok");
        Settle();
        Assert.Equal((power, "19 / 19"), (Power, Read(Root + "Stone/Points")));
    }

    [Fact]
    public void A_young_hero_is_told_when_its_stone_wakes()
    {
        Enter("meadow:101:20");
        PopupManager.showPopup("AwStonePopup");
        PlayUntil(() => Shown("AwStonePopup/Cloud/Needs") != null, "the cloud");
        Assert.Equal("영웅 레벨 30", Read("AwStonePopup/Cloud/Needs"));
    }

    [Fact]
    public void Who_has_not_found_the_stone_yet_hears_nothing_of_it()
    {
        Enter("quest:1017");
        var hero = MainDataManager.unitMgr!.getMainUnit();
        MainDataManager.unitMgr.updateUnitExp(new() { HERO_IDX = hero.HERO_IDX, LEVEL = hero.LEVEL, EXP = hero.EXP, STONE_LV = 1 });
        Play(1);
        Assert.Equal((1, null), (MainDataManager.unitMgr.getMainUnit().STONE_LV, World.Find("AwStoneLevelupPopup").OrNull()));
    }

    [Fact]
    public void A_stone_that_grows_says_so_and_has_new_points()
    {
        const string Meal = "AwStonePopup/Sky/Basic/AwStoneSlot";
        Enter("adept");
        PopupManager.showPopup("AwStonePopup");
        Tap(Meal + "/Plus");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(Goods.Exp(11_000), new("TEST")));
        PlayUntil(() => Read("AwStonePopup/Stone/Points") == "20 / 21", "the new points");
        Assert.Equal(("+ 1", "+ 1"), (Read("AwStonePopup/BasicTab/Plus"), Read(Meal + "/Pending/Points")));
        Tap("AwStonePopup/Save");
        PlayUntil(() => Read(Meal + "/Level") == "1/20", "the saved point");
        Tap("AwStonePopup/Top/Back");   // There are no unsaved changes, so no question must appear.
        PlayUntil(() => Shown("AwStonePopup") == null, "The town");
        PlayUntil(() => Shown("AwStoneLevelupPopup/Body/Medal/Level") != null, "the news");
        Assert.Equal("9", Read("AwStoneLevelupPopup/Body/Medal/Level"));
        Play(0.5);
        Save("growth-stone-grows");
    }

    [Fact]
    public void A_seal_is_made_and_worn_and_fights_along()
    {
        const string Root = "UI Root (HeroSeal)/", Recipe = Root + "Selected/Recipe/", Result = "UniquePassiveResultPopup/Window/Ok";
        Enter("adept");
        var defence = ServerHero.Stats[ServerHero.Field.Content.Names.Find(BattleNames.Stat, "P_DEF")!.Value];
        Open("UI_Hero_Seal", Root + "Seals/SealSlot");
        Switches.Next(new() { Method = "unit.make_uniq_passive", ErrorCode = 1002 });
        Tap(Recipe + "Can/Make");
        // Closes the error message. The server has refused to make the seal, so no result popup may follow.
        Tap(Notice);
        Assert.Null(Shown(Result));
        Assert.Null(Shown(Root + "Selected/Owned/Unworn/Wear"));

        Tap(Recipe + "Can/Make");
        PlayUntil(() => Shown(Result) != null, "the new seal");
        Save("growth-seal-made");
        Tap(Result);
        Switches.Next(new() { Method = "unit.set_unit_uniq_passive", ErrorCode = 1010 });
        Tap(Root + "Selected/Owned/Unworn/Wear");
        Tap(Notice);
        Assert.Null(Heroes.getEquippedUniqPassive());
        Tap(Root + "Selected/Owned/Unworn/Wear");
        Play(0.5);
        Save("growth-seals");
        Assert.Equal(17001, Heroes.getEquippedUniqPassive()!.UNIQ_PASSIVE_IDX);
        Assert.Equal(defence * 106 / 100, ServerHero.Stats[ServerHero.Field.Content.Names.Find(BattleNames.Stat, "P_DEF")!.Value]);
        Tap(Recipe + "Materials/SealMaterialSlot");
        Assert.Equal("옛숲 껍질", Read(Root + "Material/Name"));
    }

    [Fact]
    public void A_well_forged_weapon_sparkles()
    {
        const int Sword = 16101, Stars = 17402;
        Enter("smith");
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(UserSeq);
            var bag = player.Get<Bag>();
            bag.Wear(player.MainHero!, 1, bag.Items.First(item => item.ItemIdx == Sword));
        });
        MainDataManager.itemMgr!.updateItemList(null, true, true);
        Heroes.loadUnitEquipSetList(null);
        Settle();
        Assert.Contains(Stars, ServerHero.Sheet.Gear);
        Open("UI_Hero_Skill", "UI_Hero_Skill/Stand");
        Play(1);
        Save("growth-sparkle");
        Assert.Contains(Shown("UI_Hero_Skill/Stand")!.GetComponentsBelow<Transform>(), t => t.Name.StartsWith("EdgeStars"));
    }
}
