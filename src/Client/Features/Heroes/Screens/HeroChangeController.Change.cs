namespace Larkfield;

// The hero gallery, where the player switches to another hero or buys one.
public partial class HeroChangeController
{
    /// <summary>Whether this is the hero gallery. Its list shows each hero's last stage, so it is drawn only after the
    /// server has sent the stages.</summary>
    public bool isGallery;
    public ListController? lc;

    /// <summary>The hero whom the player has chosen last. He is shown once his gear is loaded.</summary>
    internal rk.UnitInfo? Chosen;

    static UnitDataManager Heroes => MainDataManager.unitMgr!;

    protected override void OnStarted()
    {
        if (!isGallery)
            return;
        Heroes.loadAllHeroRecentStagesAndChangeAvailable(() =>
        {
            if (!this.Alive())
                return;
            if (unitInfo == null)
                SetUnit(Heroes.getMainUnit());
            lc.OrNull()?.drawList();
            ListLayer.OrNull()?.SetActive(true);
        });
    }

    public void ChangeLeaderClicked()
    {
        if (unitInfo is not { } hero)
            return;
        if (hero.CURRENT_STAGE?.CHANGE_HERO == "N")
            PopupManager.ToastAlert(L.T("영웅을 교체할 수 없는 지역입니다."));
        else if (hero.UNIT_SEQ > 0)
            PopupManager.showPopup("HeroChangeFieldSelectPopup").Bind(hero);
        else if (hero.HERO is { } row)
            OfferToBuy(row);
    }

    void OfferToBuy(rk.Hero row)
    {
        SceneObject? popup = null;
        popup = PopupManager.showConfirmPopup(L.T("영웅 구매"), rk.Texts.Fill("{0}을 구매하시겠습니까?", row.HERO_NAME_L), Buy, null,
            "CostConfirmPopup", noClose: true);
        popup.Bind(new rk.CostTypeValue { COST_TYPE = row.COST_TYPE, COST_VALUE = row.COST_VALUE });

        void Buy()
        {
            PopupManager.close(popup);
            if (!CostUtil.checkCost(row.COST_TYPE, row.COST_VALUE))
                PopupManager.showAlertPopup(L.T("비용 부족."), L.T("비용이 부족합니다."));
            else
                Heroes.buyHero(row.HERO_IDX, () => Welcome(row.HERO_IDX));
        }
    }

    void Welcome(int heroIdx)
    {
        if (!this.Alive() || Heroes.getInfoByHero(heroIdx) is not { } hero)
            return;
        lc.OrNull()?.drawList();
        unitInfo = hero;
        dm.OrNull()?.setData(hero);
    }
}

/// <summary>A popup for switching heroes. The player chooses between the current field and the new hero's last
/// one.</summary>
public class HeroChangeFieldSelectPopupController : Component
{
    public void ChangeUnitInRecentFiled() => Change(isHere: false);
    public void ChangeUnitInNowField() => Change(isHere: true);

    void Change(bool isHere)
    {
        if (GetComponent<DataMapper>().OrNull()?.getData<rk.UnitInfo>() is { } hero)
            MainDataManager.unitMgr!.setLeaderUnit(hero, false, isHere);
    }
}

/// <summary>A scrolling list of heroes with buttons that change the sort order.</summary>
public class HeroListController : ListController
{
    /// <summary>Sorts the heroes by `key`, a property of `UnitInfo`. If they are in ascending order already, reverses
    /// that order instead.</summary>
    public void changeSortKey(string key)
    {
        if (GetComponent<RollingGridMapper>() is not { } grid)
            return;
        grid.sortKey = grid.sortKey switch
        {
            "SORT_LEVEL_LEADER_AS" => "SORT_LEVEL_LEADER_DES",
            "SORT_HERO_TYPE_LEADER_AS" => "SORT_HERO_TYPE_LEADER_DES",
            _ => key,
        };
        grid.redraw();
    }
}

/// <summary>Handles the back button of the hero screen: it closes the layers that toggle buttons have opened.</summary>
[UnusedHere]
public class HeroBackButtonController : Component
{
    public void GoToggleOff(SceneObject? popupLayer)
    {
        foreach (var toggle in popupLayer.OrNull()?.GetComponentsBelow<ToggleLayerUtil>() ?? [])
            if (toggle.action == ToggleLayerUtil.Action.Hide)
                toggle.OnToggleOff();
    }
}

/// <summary>The list of a team's heroes. The stage or quest on display determines which team.</summary>
[UnusedHere]
public class TeamMemberListController : SelectListParentController
{
    const string Usual = "NORMAL";

    public string getTeamType()
    {
        if (GetComponentAbove<DataMapper>() is not { } mapper)
            return MainDataManager.unitMgr?.SELECTED_TEAM_TYPE ?? Usual;
        return mapper.class_name?.ToUpperInvariant() switch
        {
            "STAGE" => mapper.getData<rk.Stage>()?.TEAM_TYPE,
            "QUEST" => mapper.getData<rk.Quest>()?.STAGE?.TEAM_TYPE,
            "PVP" => MainDataProvider.getStageProvider()?.getInfo(mapper.getData<rk.Pvp>()?.STAGE_IDX ?? 0)?.TEAM_TYPE,
            "RAID" => "RAID",
            _ => null,
        } ?? Usual;
    }

    public override List<object?> getListParam() => [getTeamType()];

    public override bool listItemClicked(object?[] param)
    {
        if (param is [rk.UnitInfo hero, ..])
        {
            MainDataManager.unitMgr!.SELECTED_HERO = hero;
            showChildList();
        }
        return true;
    }

    /// <summary>Does nothing with the chosen hero, because the game no longer has teams.</summary>
    public override bool onSelectComplete(object? o)
    {
        Log.Error("TEAM 삭제중");
        return false;
    }
}
