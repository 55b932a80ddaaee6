namespace Larkfield.Tests.Quests;

/// <summary>Finds what a player must click next for a quest step of the second or third chapter, if the step takes
/// place on a screen, such as the market, or in a match.</summary>
sealed class CompanyClicks
{
    const string Ok = "/Body/Window/Ok", Trials = "UI_Challenge2/UI Root (Challenge)/", Sale = "UI Root (Trade)/Sale/",
        People = "FriendsInfo/Window/", Raids = "UI_Raid/UI Root (Raid)/", Guild = "UI Root (Guild)/";
    const int WeekdayStore = 1201;

    static readonly string[] bagTabs = ["WEAPON", "ARMOR", "ACCESSORY", "CRYSTAL", "MATERIAL"];

    int bagTab;

    static SceneObject? Shown(string path) => World.Find(path).OrNull();

    // Returns the first visible slot of a list or, if `part` is given, the object at this path in the slot.
    static SceneObject? InList(string grid, string? part = null)
    {
        var first = Shown(grid).OrNull()?.Children.FirstOrDefault(slot => slot.ActiveInHierarchy);
        return part == null ? first : first.OrNull()?.Find(part);
    }

    /// <summary>Returns the buttons and other objects that a player would click next to fulfil this quest condition,
    /// most urgent first. Those that aren't visible are null.</summary>
    public IEnumerable<SceneObject?> For(rk.QuestCondition? wanted)
    {
        yield return Shown("TutorialConfirmPopup/Window/Cancel");
        yield return Shown("NormalConfirmPopup" + Ok);
        yield return Shown("NormalConfirmPopup2" + Ok);
        yield return Shown("CostConfirmPopup" + Ok);
        yield return Shown("NormalAlertPopup" + Ok);
        yield return Shown("AncientDungeonDicePopup/Window/Next");
        yield return Shown("ModeResultPopup/Buttons/Home/Button");
        yield return Shown("InfiniteResultPopup/Floor/Result/Buttons/Home/Button");
        if (wanted?.CONDITION_TYPE == "STAGE")
        {
            yield return Shown(Raids + "DungeonNormal/Ask/Idle/Match");
            yield return Shown(Raids + "RaidNormal/Ask/Idle/Match");
            yield return Shown(Trials + (wanted.CONDITION_IDX == WeekdayStore ? "Week/Ask/Open/Enter" : "Tower/Ask/Enter"));
            yield return wanted.CONDITION_IDX == WeekdayStore ? null : Shown(Trials + "Tab6");
        }
        if (wanted?.CONDITION_TYPE == "BECAME_FRIENDS")
        {
            yield return InList(People + "Asked/List/View/Grid", "Accept");
            yield return InList(People + "Search/Empty/Around/List/View/Grid", "Ask");
        }
        if (wanted?.CONDITION_TYPE == "JOINED_PARTY")
            yield return InList(People + "Party/Invite/List/View/Grid", "Invite");
        yield return Shown(People + "Close");
        foreach (var thing in wanted?.CONDITION_TYPE switch
        {
            "BREWED" => Brewing(),
            "CRYSTAL_SET" => SettingStones(),
            "FILLED_CODEX_PAGE" => [PartOf<AchievementInfoController>("Take/Button")],
            "OFFERED" => Offering(),
            "JOINED_GUILD" => [InList(Guild + "None/Finder/Search/Recommended/List/View/Grid", "Free/Join")],
            "ATTENDED_GUILD" => [Shown(Guild + "Own/Home/Info/Right/Attendance/Own/Open/Attend")],
            "USED_GUILD_SKILL" => [InList("GuildSkillPopup/Window/Skills", "Off/Use"),
                Shown(Guild + "Own/Home/Info/Right/Places/Entries/Skills")],
            "RETRIEVED" => [Shown("CostConfirmPopup/Body/Window/Ok"), Shown("RetrievePopup/Window/Chosen/All/Gold")],
            "DONATED_TO_GUILD" => [Shown("ProductBuyPopup/Window/Ok"),
                InList("GuildDonationPopup/Window/Wares", "Give"), Shown(Guild + "Own/Home/Info/Left/Donate")],
            "CARED_FOR_TREE" => [InList("UI Root (Function)/Care/Ways/List", "Do")],
            _ => new SceneObject?[0],
        })
            yield return thing;
    }

    // Finds a part by its path below a component of type `T`. Returns the first one that is visible.
    static SceneObject? PartOf<T>(string path) where T : Component => World.FindComponents<T>()
        .Select(owner => owner.Object.Find(path)).FirstOrDefault(part => part.Alive() && part.ActiveInHierarchy);

    // How often the test has offered each item for sale. If one is refused, the test tries the next.
    readonly Dictionary<long, int> offers = [];

    IEnumerable<SceneObject?> Offering()
    {
        yield return Shown("TradeRegistConfirmPopup/Window/Ok");
        if (Shown(Sale + "Bag") == null)
            yield break;
        var (slot, thing) = World.FindComponents<DataMapper>().Where(slot => slot.Object.ActiveInHierarchy)
            .Select(slot => (slot.Object, (slot.data as rk.InvenSlot)?.USER_ITEM)).Where(slot => slot.USER_ITEM != null)
            .OrderBy(slot => offers.GetValueOrDefault(slot.USER_ITEM!.ITEM_SEQ))
            .ThenByDescending(slot => slot.USER_ITEM!.ITEM_SEQ).FirstOrDefault();
        if (thing == null || offers.GetValueOrDefault(thing.ITEM_SEQ) > 1)
        {
            if (++bagTab % bagTabs.Length == 0)
                offers.Clear();
            yield return Shown($"{Sale}Bag/{bagTabs[bagTab % bagTabs.Length]}Tab");
            yield break;
        }
        if (MainDataManager.itemMgr!.SELECTED_TRADE_REGISTER_ITEM?.ITEM_SEQ == thing.ITEM_SEQ)
        {
            offers[thing.ITEM_SEQ] = offers.GetValueOrDefault(thing.ITEM_SEQ) + 1;
            yield return Shown(Sale + "Gear/Offer");
            yield return Shown(Sale + "Stack/Offer");
        }
        yield return slot;
    }

    static IEnumerable<SceneObject?> Brewing()
    {
        const string Pot = "UI_Compose/UI Root (Compose)/CRYSTAL/Anvil/Work";
        yield return Shown("AlchemyResultPopup/Window/Ok");
        if (Shown("UI_Compose") == null)
            yield break;
        var pot = Shown("UI_Compose/UI Root (Compose)/CRYSTAL").OrNull()?.GetComponent<MakeComposeParent>();
        if (Shown(Pot) != null && pot!.getSubMaterials().Count > 1)
            yield return Shown(Pot + "/Go/On");
        yield return QuestPlayTest.SlotWith(ui => ui.ITEM_IDX == 10411 && !ui.IS_SELECTED_ITEM);
    }

    static IEnumerable<SceneObject?> SettingStones()
    {
        yield return QuestPlayTest.SlotWith(ui => ui.ITEM_IDX == 10411);
        yield return PartOf<ItemDetailInfoController2>("Details/List/View/Sections/Sockets/Lines/SocketButton");
        yield return QuestPlayTest.SlotWith(ui => ui.Row.ITEM_TYPE == "WEAPON" && ui.Row.GRADE > 1);
    }
}
