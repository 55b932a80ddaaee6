using Larkfield.LocalWorld;
using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Quests;

/// What a player clicks on for the steps of the last two chapters that are done on a screen or in a match.
static class DawnClicks
{
    const string Ok = "/Body/Window/Ok", Duels = "UI_PVP2/UI Root (PVP2)/", Raids = "UI_Raid/UI Root (Raid)/",
        Forge = "UI Root (Make)/", Seals = "UI_Hero_Seal/UI Root (HeroSeal)/", Stone = "AwStonePopup/",
        Guild = "UI Root (Guild)/None/Finder/";
    const int FirstRelic = 16121, LastRelic = 16131;

    static SceneObject? Shown(string path) => World.Find(path).OrNull();

    /// By priority. What isn't on show is null.
    public static IEnumerable<SceneObject?> For(rk.QuestCondition? wanted)
    {
        yield return Shown("NormalConfirmPopup" + Ok);
        yield return Shown("NormalConfirmPopup2" + Ok);
        yield return Shown("NormalAlertPopup" + Ok);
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
                break;
            case "PVP_SCORED":
                yield return Shown(Duels + "Arena/Ask/Idle/Match");
                break;
            case "STAGE":
                yield return Shown(Raids + "DungeonHard/Ask/Idle/Match");
                yield return Shown(Raids + "RaidHard/Ask/Idle/Match");
                break;
            case "SEAL_MADE":
                yield return Shown(Seals + "Selected").OrNull()?.GetComponentsBelow<Button>()
                    .FirstOrDefault(button => button.Object.Name == "Make").OrNull()?.Object;
                break;
            case "FOUNDED_GUILD":
                yield return Shown("GuildMemberInfoPopup/Window/Self/Leave");   // the guild of an earlier quest
                yield return World.FindComponents<GuildMemberSlotController>().Select(slot => slot.Object)
                    .FirstOrDefault(slot => slot.ActiveInHierarchy && slot.GetComponent<DataMapper>().OrNull()?.data
                        is rk.GuildMember { IS_USER: "Y", STAFF_LEVEL: 0 });
                yield return Name(Shown(Guild + "FoundPage/Charter/Make"));
                yield return Shown(Guild + "FoundTab");
                break;
            case "STONE_LIT":
                yield return Shown(Stone + "Save");
                yield return Shown("AwStonePopup").OrNull()?.GetComponentsBelow<AwStoneSlotController>()
                    .Select(slot => slot.Object.Find("Plus")).FirstOrDefault(plus => plus is { ActiveInHierarchy: true });
                break;
            case "FORGED_CHANGE" or "FORGED_MASTERPIECE" or "FORGED_FUSION":
                foreach (var thing in AtTheForge(wanted.CONDITION_TYPE["FORGED_".Length..]))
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

    static IEnumerable<SceneObject?> AtTheForge(string mode)
    {
        yield return World.FindComponents<PopupConfig>().Select(popup => popup.Object.Find("Window/Ok"))
            .FirstOrDefault(ok => ok is { ActiveInHierarchy: true });
        var work = Forge + mode + "/Anvil/Work";
        yield return Shown(work + "/Go/On");
        if (Shown(Forge + mode) == null)
            yield break;
        yield return Shown(work) == null
            ? SlotWith(ui => QuestPlayTest.IsGear(ui) && !ui.IS_SELECTED_ITEM && (mode == "CHANGE" || ui is { Row.GRADE: 6, TIER: > 5 }))
            : SlotWith(ui => ui.ITEM_IDX is FirstRelic or LastRelic && !ui.IS_SELECTED_ITEM);
    }

    static SceneObject? SlotWith(Predicate<rk.UserItem> isIt) => QuestPlayTest.SlotWith(isIt);

    /// The next click on the HUD's button that makes the hero fight by himself, until he does.
    public static SceneObject? FullAuto()
        => XUIBattleSettingAutoAttack.curMode == PlayerAutoMode.AUTO ? null
            : World.FindComponent<XUIBattleSettingAutoAttack>().OrNull()?.Object;
}
