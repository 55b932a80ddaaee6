namespace Larkfield;

/// <summary>The membership page. Shows one VIP level at a time, with its benefits and its reward.</summary>
public class UserVipInfoController : Component
{
    public Label? Title_lb;
    public GridMapper? _gridMapper, _RewardGridMapper;
    public SceneObject? EmptyLayer, RewardLayer;

    /// <summary>One of these buttons is visible. It shows whether the level's reward is claimed, can be claimed, or
    /// needs a higher level.</summary>
    public SceneObject? RewardBtn, RewardBtn1, RewardBtn2;
    public SceneObject? LeftArrowBtn, RightArrowBtn;

    [State] public int focusVipLv, vipMaxLv;
    [State] public List<rk.LevelSt> list = [];
    [State] public DataMapper? dm;

    static rk.UserInfo? Player => MainDataManager.userInfoMgr?.getUserInfo();

    // The highest VIP level whose reward the player has claimed.
    static long Claimed => MainDataManager.userInfoMgr?.getUserResource("VRL").ALL_AMT ?? 0;

    protected override void OnEnabled()
    {
        list = [];
        dm = GetComponent<DataMapper>();
        if (!dm.Alive() || Player is not { } player)
            return;
        dm.setData(player);
        (focusVipLv, vipMaxLv) = (player.VIP_LV, player.MAX_VIP_LEVEL);
        Draw();
    }

    void Draw()
    {
        if (!_gridMapper.Alive())
            return;
        Show(EmptyLayer, focusVipLv == 0);
        Show(RewardLayer, focusVipLv != 0);
        if (Title_lb.Alive())
            Title_lb.text = rk.Texts.Fill(focusVipLv > 0 && focusVipLv == Player?.VIP_LV
                ? "멤버스 {0} 등급 혜택(적용중)" : "멤버스 {0} 등급 혜택", focusVipLv);
        list = [];
        if (focusVipLv > 0 && focusVipLv >= SettingProvider.GlobalSetting.VIP_STORE_LEVEL)
            list.Add(new() { LEVEL = focusVipLv, VALUE = 0, DESCRIPTION = L.T("멤버스 상점 이용 가능") });
        list.AddRange(MainDataProvider.getLevelStatProvider()?.getLevelStatByTypeLevel("VIP", focusVipLv) ?? []);
        _gridMapper.setData(list, false);
        _RewardGridMapper.OrNull()?.setData(
            MainDataProvider.getRewardProvider()?.getList("VIP", "0", focusVipLv) ?? [], false);
        ButtonSet();
        Show(LeftArrowBtn, focusVipLv > 0);
        Show(RightArrowBtn, focusVipLv < vipMaxLv);
    }

    public void ButtonSet()
    {
        var level = Player?.VIP_LV ?? 0;
        Show(RewardBtn, Claimed >= focusVipLv);
        Show(RewardBtn1, Claimed < focusVipLv && level >= focusVipLv);
        Show(RewardBtn2, level < focusVipLv);
    }

    static void Show(SceneObject? layer, bool isShown)
    {
        if (layer.Alive())
            layer.SetActive(isShown);
    }

    public void PrevVipInfo() => Browse(focusVipLv - 1);
    public void NextVipInfo() => Browse(focusVipLv + 1);

    void Browse(int level)
    {
        if (level < 0 || level > vipMaxLv)
            return;
        focusVipLv = level;
        Draw();
    }

    /// <summary>Claims the reward of the membership level that is displayed. The rewards must be claimed in the order
    /// of the levels.</summary>
    public void ReceiveReward()
    {
        var level = focusVipLv;
        if (Claimed >= level || !(Player?.VIP_LV >= level))
            return;
        if (level == Claimed + 1)
            MainDataManager.userInfoMgr!.ReceiveVIPReward(level,
                () => PopupManager.ToastAlert(rk.Texts.Fill("멤버스 {0} 등급 달성 보상이 우편으로 지급되었습니다.", level), 2f));
        else
            PopupManager.ToastAlert(L.T("이전 멤버스 등급 달성 보상을 먼저 수령해야 합니다."), 2f);
    }

    public void OpenShop_GEM() => Open("STORE_GEM");
    public void OpenShop_VIP() => Open("STORE_VIP");

    static void Open(string shopTab)
    {
        CostUtil.LoadStore(CostUtil.CashTab, shopTab);
        PopupManager.close(isAll: true);
    }
}
