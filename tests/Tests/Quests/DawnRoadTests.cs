using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Quests;

/// The fourth and fifth chapter by clicks on what is on show, with lantern dolls for opponents.
public sealed class DawnRoadTests : QuestPlayTest
{
    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };
    protected override void OnWorldStep() => time.Advance();

    const int LastQuest = 1018, EndOfStory = 6;
    const string Ok = "/Body/Window/Ok", Duels = "UI_PVP2/UI Root (PVP2)/", Raids = "UI_Raid/UI Root (Raid)/",
        Forge = "UI Root (Make)/", Seals = "UI_Hero_Seal/UI Root (HeroSeal)/", Stone = "AwStonePopup/",
        Guild = "UI Root (Guild)/None/Finder/";

    static string? Wanted(int quest) => Slot(quest).OrNull()?.quest_info?.CONDITIONS.Find(row => !row.CHECK_CONDITION)?.CONDITION_TYPE;

    /// Monsters of instances fall at once: how strong they are is not what these tests ask.
    protected override bool UseFeature(int quest)
    {
        var field = ServerHero.Field;
        if (field.Stage.Idx is > 1100 and < 1300 or 1302 && Shown("ModeResultPopup") == null)
            foreach (var foe in field.Units.Where(unit => unit.Camp != ServerHero.Camp && ServerHero.CanAttack(unit)).ToList())
                foe.Lose(foe.Hp, ServerHero);
        if (ThingsToClick(Wanted(quest)).FirstOrDefault(thing => thing.Alive()) is { } next)
        {
            ClickOn(next);
            return true;
        }
        // A match is on its way, and the back key would call it off.
        return field.Stage.Idx == 1302 || Wanted(quest) switch
        {
            "STAGE" => Shown("UI_Raid") != null,
            "PVP_SCORED" => Shown("UI_PVP2") != null,
            "FOUNDED_GUILD" => Shown("UI_GUILD") != null,
            _ => false,
        };
    }

    /// By priority. What isn't on show is null.
    static IEnumerable<SceneObject?> ThingsToClick(string? wanted)
    {
        yield return Shown("NormalConfirmPopup" + Ok);
        yield return Shown("NormalConfirmPopup2" + Ok);
        yield return Shown("NormalAlertPopup" + Ok);
        yield return Shown("ModeResultPopup/Buttons/Home/Button");
        yield return Shown("FieldResultRewardPopup/Window/Home");
        switch (wanted)
        {
            case "DAILY_QUEST_HAVE" when World.FindComponent<SubQuestInfoController>().OrNull() != null:
                yield return Shown("QuestInfo/Window/New/Accept");
                yield return World.FindComponent<SubQuestInfoController>()!.Object;
                break;
            case "ADMITTED" or "DAILY_QUEST_HAVE":
                yield return Shown("UI_Conflict/UI Root (Conflict)/Wood/Enter");
                break;
            case "PVP_SCORED":
                yield return Shown(Duels + "Arena/Ask/Idle/Match");
                break;
            case "STAGE":
                yield return Shown(Raids + "DungeonHard/Ask/Idle/Direct");
                yield return Shown(Raids + "RaidHard/Ask/Idle/Direct");
                break;
            case "SEAL_MADE":
                yield return Shown(Seals + "Selected") is { } card
                    ? card.GetComponentsBelow<Button>().FirstOrDefault(button => button.Object.Name == "Make").OrNull()?.Object : null;
                break;
            case "FOUNDED_GUILD":
                yield return Name(Shown(Guild + "FoundPage/Charter/Make"));
                yield return Shown(Guild + "FoundTab");
                break;
            case "STONE_LIT":
                yield return Shown(Stone + "Save");
                yield return Shown("AwStonePopup").OrNull()?.GetComponentsBelow<AwStoneSlotController>()
                    .Select(slot => slot.Object.Find("Plus")).FirstOrDefault(plus => plus is { ActiveInHierarchy: true });
                break;
            case "FORGED_CHANGE" or "FORGED_MASTERPIECE" or "FORGED_FUSION":
                foreach (var thing in AtTheForge(wanted["FORGED_".Length..]))
                    yield return thing;
                break;
        }
    }

    static SceneObject? Name(SceneObject? make)
    {
        if (make.Alive())
            Shown(Guild + "FoundPage/Charter/Input")!.GetComponent<InputField>()!.value = "새벽손님";
        return make;
    }

    const int FirstRelic = 16121, LastRelic = 16131;

    static IEnumerable<SceneObject?> AtTheForge(string mode)
    {
        yield return World.FindComponents<PopupConfig>().Select(popup => popup.Object.Find("Window/Ok"))
            .FirstOrDefault(ok => ok is { ActiveInHierarchy: true });
        var work = Forge + mode + "/Anvil/Work";
        yield return Shown(work + "/Go/On");
        if (Shown(Forge + mode) == null)
            yield break;
        yield return Shown(work) == null
            ? SlotWith(ui => IsGear(ui) && !ui.IS_SELECTED_ITEM && (mode == "CHANGE" || ui is { Row.GRADE: 6, TIER: > 5 }))
            : SlotWith(ui => ui.ITEM_IDX is FirstRelic or LastRelic && !ui.IS_SELECTED_ITEM);
    }

    [Theory]
    [InlineData(1012)]
    [InlineData(1013)]
    [InlineData(1014)]
    [InlineData(1015)]
    [InlineData(1016)]
    [InlineData(1017)]
    [InlineData(1018)]
    public void A_quest(int quest)
    {
        Enter($"quest:{quest}");
        try
        {
            PlayStory(quest, quest == LastQuest ? EndOfStory : 0, 200);
        }
        finally
        {
            Picture($"quest-after-{quest}");
        }
    }

    /// Not an easy night, but a won one: with the gear that the story gave, dolls for company, and nobody who steps aside.
    [Theory]
    [InlineData(101)]
    [InlineData(102)]
    [InlineData(103)]
    public void Every_hero_tires_the_owl_out(int hero)
    {
        const int Terrace = 1104;
        Enter($"quest:1017:2:{hero}");
        MainDataManager.itemMgr!.setEquipBestItem(null);
        Play(2);
        ClickSlot(1017);
        PlayUntil(() => Shown(Raids + "RaidHard/Ask/Idle/Match") != null, "page");
        Play(1);
        ClickOn(Shown(Raids + "RaidHard/Ask/Idle/Match")!);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Terrace, "terrace", 120);
        PlayUntil(() => Fight() && Shown("ModeResultPopup") != null, "result", 200);
        Assert.Equal("WIN", MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.CLEAR_INFO);
    }

    /// The hero fights by itself, as with the button for it. Always true.
    bool Fight()
    {
        if (ServerHero is { IsAlive: true, Target: null } hero && hero.Field.Units.Where(hero.CanAttack).MinBy(hero.GapTo) is { } foe)
        {
            hero.Obey(new vq.CMsgSetAutoMode { Auto = 2 });
            hero.Obey(new vq.CMsgSetTrackTarget { TargetId = foe.Id });
        }
        return true;
    }

    [Fact]
    public void A_hero_finds_out_why_the_scarf_is_so_long()
    {
        Enter("quest:1013");
        PlayStory(20401, 0, 200);
    }
}
