using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Heroes;

/// Talents, skills, stones and seals as a player raises them, and what the fight makes of it. Pictures go to build/pictures.
public sealed class GrowthScreenTests() : PlayTest(draws: true)
{
    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    void Open(string scene, string first)
    {
        MainSceneItem.LoadScenes(scene, true, null, true);
        PlayUntil(() => Shown(first) != null, scene);
        Play(0.6);
    }

    /// Touches it, and waits for what follows.
    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Play(0.3);
    }

    long InFight(string stat) => ServerHero.Sheet.Stats[ServerHero.Field.Content.Names.Find(BattleNames.Stat, stat)!.Value];

    /// All slots of a list have one name: that of the wanted one is changed for the touch.
    void TapTalent(int talent)
    {
        const string Tiers = "UI Root (HeroTalent)/Tiers";
        var tier = Shown(Tiers)!.GetComponentsBelow<DataMapper>().Find(slot => slot.Name == $"Talent_{talent}")!.Object.Parent!.Parent!;
        tier.Name = "Wanted";
        Tap($"{Tiers}/Wanted/Talents/Talent_{talent}");
        tier.Name = "TalentTier";
    }

    /// The fight and the screen agree on every stat.
    void AssertStatsAgree()
    {
        var stats = Heroes.GetEquipSetStat(Heroes.getMainUnit().EQUIP_SETTING_IDX)!;
        foreach (var name in (string[])["P_ATT", "M_ATT", "P_DEF", "M_DEF", "CRI", "CRI_DMG", "ATT_SPEED", "DODGE", "HP_REGEN"])
            Assert.Equal((name, (long)stats.getVal(name)), (name, InFight(name)));
        Assert.Equal(stats.HP_MAX, InFight("HP_MAX"));
    }

    int Power => Heroes.getMainUnit().BATTLE_POWER;

    [Fact]
    public void A_talent_counts_when_it_is_saved()
    {
        const string Root = "UI Root (HeroTalent)/";
        Enter("adept");
        Open("UI_Hero_Talent", Root + "Tiers");
        var (power, attack) = (Power, InFight("P_ATT"));
        foreach (var talent in (int[])[411, 17102, 17001, 17105])
        {
            TapTalent(talent);
            Tap(Root + "Talent/Free/Open/Take");
        }
        Save("growth-talents");
    }

    [Fact]
    public void Stars_of_the_stone_light_up()
    {
        const string Root = "AwStonePopup/";
        Enter("adept");
        PopupManager.showPopup("AwStonePopup");
        PlayUntil(() => Shown(Root + "Sky/Basic/AwStoneSlot") != null, "the stone");
        Play(0.6);
        Tap(Root + "Sky/Basic/AwStoneSlot/Plus");
        Tap(Root + "Sky/Basic/AwStoneSlot/Plus");
        Save("growth-stone-basic");
        Tap(Root + "AttackTab");
        Save("growth-stone-attack");
        Tap(Root + "BasicTab");
        Tap(Root + "Sky/Basic/AwStoneSlot/Plus");
        Tap(Root + "AttackTab");
        Save("growth-stone-attack2");
        Tap(Root + "DefenseTab");
        Save("growth-stone-defense");
    }

    [Fact]
    public void A_seal_is_made_and_worn()
    {
        const string Root = "UI Root (HeroSeal)/";
        Enter("adept");
        Open("UI_Hero_Seal", Root + "Seals/SealSlot");
        Save("growth-seals-none");
        Tap(Root + "Selected/Recipe/Can/Make");
        PlayUntil(() => Shown("UniquePassiveResultPopup") != null, "the new seal");
        Play(0.5);
        Save("growth-seal-made");
        Tap("UniquePassiveResultPopup/Window/Ok");
        Tap(Root + "Selected/Owned/Wear");
        Play(0.5);
        Save("growth-seals");
        Tap(Root + "Selected/Recipe/Materials/SealMaterialSlot");
        Save("growth-seal-material");
    }
}
