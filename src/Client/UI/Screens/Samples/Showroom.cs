using rk;

namespace Larkfield;

/// <summary>The demo scene "Lists" for trying out lists, tabs, a tree, bars and popups. It needs neither a server nor
/// data tables.</summary>
public class Showroom : Component
{
    const string Unseen = "MISSION_CNT";
    const int Price = 700;

    public int bagSize = 10_000;

    /// <summary>The names of the sprites for the items that this demo displays.</summary>
    public string[] gear = [], materials = [];
    public RollingGridMapper? bag;
    public VLTabManager? tabs;
    public VLDotChecker? dot;

    /// <summary>Shows the number of items on the current tab.</summary>
    public Label? total;
    public VLTreeview? tree;
    public VLSliderAnimation? experience;
    public ProgressBar? life;
    public CostController? cost;

    /// <summary>Displays the player's currencies. Inactive until `OnStarted`, because their manager doesn't exist
    /// before.</summary>
    public SceneObject? purse;

    List<Sample> things = [];
    float levels = 0.2f;
    long gold;

    /// <summary>Fills the demo screen with example data.</summary>
    protected override void OnStarted()
    {
        var random = new Random(7);
        string[] icons = [.. gear, .. materials];
        things = [.. Enumerable.Range(1, bagSize).Select(number => new Sample
        {
            NUMBER = number, ICON = icons[random.Next(icons.Length)], GRADE = 1 + random.Next(1 + random.Next(6)), COUNT = 1
                + random.Next(99),
        })];
        CountChecker.setCount(Unseen, 1);
        tabs!.onChange.Add(ShowTab);
        ShowTab();
        ShowTree();
        experience!.SetDpBase(1);
        SetGold(2_000);
        purse!.SetActive(true);
    }

    protected override void OnDestroyed() => CountChecker.setCount(Unseen, 0);

    void ShowTab()
    {
        var icons = tabs!.now_tabKey switch { "GEAR" => gear, "REST" => materials, _ => null };
        var shown = things.FindAll(thing => icons?.Contains(thing.ICON) != false);
        bag!.setData(shown, false);
        total!.text = Texts.Fill("{0:#,0}개", shown.Count);
        if (icons != gear)
            return;
        CountChecker.setCount(Unseen, 0);
        dot!.CheckDotLua();
    }

    void ShowTree()
    {
        var nodes = new Dictionary<long, List<TreeviewNode>>();
        (long Parent, string Names)[] branches =
        [
            (0, "모험,전투,생활,친구,수집"), (1, "첫걸음,숲을 지나서,산 너머"), (2, "백 번의 승리,그림자 사냥꾼,불패"), (22, "안개 늑대,밤의 까마귀,늪의 주인"),
            (3, "낚시꾼,요리사"), (31, "첫 입질,월척"), (4, "둘이서 한 걸음"), (5, "깃털,조약돌,오래된 등불"),
        ];
        foreach (var (parent, names) in branches)
            nodes[parent] = [.. names.Split(',').Select((name, i) => tree!.getNewNode(parent, parent * 10 + i + 1, name, null))];
        VLTreeview.setFirst(312);
        tree!.setMultiDepthTreeview(nodes);
    }

    void SetGold(long amount)
    {
        gold = amount;
        MainDataManager.getUserInfoDataManager()!
            .UpdateUserResource(VLJson.ToJson(new UserResource { RESOURCE_TYPE = "GLD", ALL_AMT = gold }));
        cost!.SetCost("GLD", Price);
    }

    // --- Button handlers

    /// <summary>Adds one to the item's count. `DoMapperUpdate` makes its slot show the new value.</summary>
    public void AddOne(Sample thing)
    {
        thing.COUNT++;
        thing.DoMapperUpdate();
    }

    public void Train()
    {
        if (!CostUtil.checkCost("GLD", Price))
        {
            PopupManager.ToastAlert("골드가 부족합니다.");
            return;
        }
        SetGold(gold - Price);
        experience!.Set(levels, levels += 1.3f);
    }

    public void Hit() => life!.value = life.value > 0.01f ? life.value - 0.25f : 1;

    public void Earn()
    {
        SetGold(gold + 500);
        PopupManager.ToastAlert(Texts.Fill("[7CC36E]+500[-] 골드, 이제 {0:#,0} 골드입니다.", gold));
    }

    public void AskTwice()
    {
        PopupManager.showConfirmPopup("첫 번째 질문", "아래에 있는 창입니다.\n위의 창이 닫힐 때까지\n아무것도 누를 수 없습니다.\n\n이제 누를 수 있습니다.\n닫아 보시겠습니까?",
            Say("첫 번째: 확인"), Say("첫 번째: 취소"));
        PopupManager.showConfirmPopup("두 번째 질문", "나중에 열린 창만 누를 수 있습니다.", Say("두 번째: 확인"), Say("두 번째: 취소"));
    }

    public void AlertByForce()
    {
        PopupManager.showAlertPopup("알림", "이 알림은 곧바로 밀려납니다.");
        PopupManager.showAlertPopup("중요한 알림", "열려 있던 창을 모두 닫고 열렸습니다.", Say("알림을 읽었습니다."), isForce: true);
    }

    public void AskInTime()
    {
        SceneObject? question = null;
        question = PopupManager.showTimerConfirmPopup("파티 초대", "[E2B04A]달빛나그네[-]님이 파티에 초대했습니다.", Say("초대를 받아들였습니다."),
            Say("초대를 거절했습니다."),
            Say("시간이 다 되었습니다.") + (() => PopupManager.close(question)), 8);
    }

    public void Announce()
    {
        PopupManager.ShowContentsOpen("GuildWarAlertPopup", "21:00 ~ 22:00");
        PopupManager.ShowContentsOpen("FieldBossAlertPopup", "안개 낀 숲");
    }

    public void Open(string popup) => PopupManager.showPopup(popup, isFirst: true);
    public void GainPower() => PopupManager.ToastEquipAlert(1_500, 1_000);
    public void BeginSiege() => PopupManager.showGuildSiegeStartPopup();

    static Action Say(string text) => () => PopupManager.ToastAlert(text);
}
