namespace Larkfield;

/// <summary>The hero's card, with one page open at a time, such as the titles or the growth guide. If the hero is too
/// weak for the main quest, an alert recommends the guides.</summary>
public class MyDetailInfoController : Component
{
    public SceneObject? TitlePopup, VipPopup, CommunityPopup, GrowthGuidePopup, LevelUpGuidePopup;

    /// <summary>The page that is open on this screen, such as the growth guide, or null for none.</summary>
    [State] public SceneObject? popup;

    static UnitDataManager? Heroes => MainDataManager.getUnitDataManager();

    protected override void OnEnabled()
    {
        CloseAll();
        checkGrowthRank();
    }

    protected override void OnDisabled() => CloseAll();

    void CloseAll()
    {
        foreach (var page in (SceneObject?[])[TitlePopup, VipPopup, CommunityPopup, GrowthGuidePopup, LevelUpGuidePopup])
            page.OrNull()?.SetActive(false);
        popup = null;
    }

    void OnOffPopup(SceneObject? page)
    {
        if (!page.Alive())
            return;
        var wasOpen = popup;
        wasOpen.OrNull()?.SetActive(false);
        popup = ReferenceEquals(wasOpen, page) ? null : page;
        popup.OrNull()?.SetActive(true);
    }

    public void OnOffTitlePopup() => OnOffPopup(TitlePopup);
    public void OnOffVipPopup() => OnOffPopup(VipPopup);
    public void OnOffCommunityPopup() => OnOffPopup(CommunityPopup);

    /// <summary>Opens or closes the page about the hero's affinity with NPCs. Called by scripts.</summary>
    public void ShowNeighbours() => OnOffCommunityPopup();

    public void OnOffLevelUpGuidePopup() => OnOffPopup(LevelUpGuidePopup);

    /// <summary>Shows or hides the growth page. Before showing it, loads the details of the hero's battle power from
    /// the server.</summary>
    public void OnOffGrowthGuidePopup()
    {
        if (GrowthGuidePopup is { ActiveSelf: true } open && open.Alive())
            OnOffPopup(open);
        else if (GrowthGuidePopup.Alive())
            Heroes?.LoadUnitBattlePowerInfo(() => this.OrNull()?.OnOffPopup(GrowthGuidePopup));
    }

    public void OffPopup()
    {
        if (popup.Alive())
            OnOffPopup(popup);
        else
            Log.Info("no popup tobe Closed");
    }

    public void OpenLevelUpGuidePopup() => PopupManager.showPopup("LevelUpGuidePopup", isFirst: true);

    void checkGrowthRank()
    {
        if (Heroes is not { MAIN_UNIT: { IS_MAX_LEVEL: false } hero } heroes || heroes.IsRankChecked())
            return;
        heroes.SetRankChecked();
        var text = (hero.CURRENT_MAIN_QUEST_DIFFICULTY == "H", hero.IS_RECOMMEND_BATTLE_POWER_OVER) switch
        {
            (true, true) => "현재 진행 중인 메인퀘스트의 권장 레벨보다 낮습니다.\n레벨업 가이드를 통해 레벨을 높여보세요.",
            (false, false) => "현재 진행 중인 메인퀘스트의 권장 전투력보다 낮습니다.\n성장 전체 보기를 참고하여 전투력을 높여보세요.",
            (true, false) => "현재 진행 중인 메인퀘스트의 권장 레벨과 권장 전투력보다 낮습니다.\n"
                + "레벨업 가이드와 성장 전체 보기를 참고하여 영웅을 성장시켜보세요.",
            _ => null,
        };
        if (text != null)
            PopupManager.showAlertPopup2(L.T("알림"), L.T(text));
    }
}
