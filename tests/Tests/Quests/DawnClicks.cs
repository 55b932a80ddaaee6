using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Quests;

/// <summary>Finds what a player must click to complete the quest steps of the last two chapters.</summary>
static class DawnClicks
{
    const string Ok = "/Body/Window/Ok", Duels = "UI_PVP2/UI Root (PVP2)/", Raids = "UI_Raid/UI Root (Raid)/",
        Forge = "UI Root (Make)/", Seals = "UI_Hero_Seal/UI Root (HeroSeal)/", Stone = "AwStonePopup/",
        Guild = "UI Root (Guild)/None/Finder/";
    const int FirstRelic = 16121, LastRelic = 16131;

    static SceneObject? Shown(string path) => World.Find(path).OrNull();

    /// <summary>Returns the buttons and other objects that a player would click next to fulfil this quest condition,
    /// most urgent first. Those that aren't visible are null.</summary>
    public static IEnumerable<SceneObject?> For(rk.QuestCondition? wanted)
    {
        yield return Shown("NormalConfirmPopup" + Ok);
        yield return Shown("NormalConfirmPopup2" + Ok);
        yield return Shown("NormalAlertPopup" + Ok);
        yield return Shown("QuestInfo/Window/Done/Take");
        yield return Shown("ModeResultPopup/Buttons/Home/Button");
        yield return Shown("FieldResultRewardPopup/Window/Home");
        switch (wanted?.CONDITION_TYPE)
        {
            case "DAILY_QUEST_HAVE" when World.FindComponent<SubQuestInfoController>().OrNull() != null:
                yield return Shown("QuestInfo/Window/New/Accept");
                yield return World.FindComponent<SubQuestInfoController>()!.Object;
                break;
            case "ADMITTED" or "DAILY_QUEST_HAVE":
                yield return Shown("UI_Conflict/UI Root (Conflict)/Wood/Enter");
                yield return Shown("UI_PVP2/UI Root (PVP2)/Guild/Ask/Idle/Match");
                yield return Shown("UI_PVP2/UI Root (PVP2)/Realm/Ask/Enter");
                yield return Shown("UI Root (GuildSiege)/Page/Bid/Closed/Enter");
                yield return Shown("UI Root (Function)/King/Way/Enter");
                break;
            case "PVP_SCORED":
                yield return Shown(Duels + "Arena/Ask/Idle/Match");
                break;
            case "STAGE":
                yield return Shown(Raids + "DungeonHard/Ask/Idle/Match");
                yield return Shown(Raids + "RaidHard/Ask/Idle/Match");
                yield return Shown(Raids + "DungeonAncient/Ask/Idle/Match");
                break;
            case "SEAL_MADE":
                yield return Shown(Seals + "Selected").OrNull()?.GetComponentsBelow<Button>()
                    .FirstOrDefault(button => button.Object.Name == "Make").OrNull()?.Object;
                break;
            case "FOUNDED_GUILD":
                yield return Shown(Guild + "FoundPage/Charter").OrNull() is { } charter ? Found(charter) : null;
                yield return Shown(Guild + "FoundTab");
                break;
            case "STONE_LIT":
                yield return Shown(Stone + "Save");
                yield return Shown("AwStonePopup").OrNull()?.GetComponentsBelow<AwStoneSlotController>()
                    .Select(slot => slot.Object.Find("Plus")).FirstOrDefault(plus => plus is { ActiveInHierarchy: true });
                break;
            case "CHANGED_SET":
                yield return Shown($"UI Root (HeroEquip)/Gear/Sets/{(MainDataManager.unitMgr!.getMainUnit().EQUIP_SETTING_IDX == 1 ? 2 : 1)}");
                break;
            case "FORGED_CHANGE" or "FORGED_TRANSMISSION" or "FORGED_MASTERPIECE" or "FORGED_FUSION":
                foreach (var thing in AtTheForge(wanted.CONDITION_TYPE["FORGED_".Length..]))
                    yield return thing;
                break;
        }
    }

    // Founds a guild: the first click selects the name field. The name is then typed, and the next click presses the
    // button.
    static SceneObject? Found(SceneObject charter)
    {
        var input = charter.Find("Input")!.GetComponent<InputField>()!;
        if (input.value == "" && !input.isSelected)
            return input.Object;
        if (input.value == "")
            StartTest.TypeHangul("새벽손님");
        return charter.Find("Make");
    }

    static IEnumerable<SceneObject?> AtTheForge(string mode)
    {
        yield return World.FindComponents<PopupConfig>().Select(popup => popup.Object.Find("Window/Ok"))
            .FirstOrDefault(ok => ok is { ActiveInHierarchy: true });
        var work = Forge + mode + "/Anvil/Work";
        yield return Shown(work + "/Go/On");
        if (Shown(Forge + mode) == null)
            yield break;
        yield return SlotWith(ui => !ui.IS_SELECTED_ITEM && (Shown(work), mode) switch
        {
            (null, "CHANGE") => QuestPlayTest.IsGear(ui),
            (null, "TRANSMISSION") => ui is { Row: { ITEM_TYPE: "WEAPON", GRADE: 4 }, TIER: 0 },
            (_, "TRANSMISSION") => ui is { Row: { ITEM_TYPE: "WEAPON", GRADE: 4 }, TIER: > 0 },
            (null, _) => QuestPlayTest.IsGear(ui) && ui is { Row.GRADE: 6, TIER: > 5 },
            _ => ui.ITEM_IDX is FirstRelic or LastRelic,
        });
    }

    static SceneObject? SlotWith(Predicate<rk.UserItem> isIt) => QuestPlayTest.SlotWith(isIt);

    /// <summary>Returns the HUD's button that turns on automatic fighting, or null if automatic fighting is already
    /// on.</summary>
    public static SceneObject? FullAuto()
        => XUIBattleSettingAutoAttack.curMode == PlayerAutoMode.AUTO ? null
            : World.FindComponent<XUIBattleSettingAutoAttack>().OrNull()?.Object;
}
