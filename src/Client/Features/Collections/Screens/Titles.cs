namespace Larkfield;

/// <summary>Shows how many titles the player owns.</summary>
public class TitleController : Component
{
    public Label? TitleCntLabel;

    protected override void OnEnabled() => SetTitleCount();

    public void SetTitleCount()
    {
        if (TitleCntLabel.Alive())
            TitleCntLabel.text = MainDataManager.getUnitDataManager()?.getAllTitleList() is { } titles
                ? rk.Texts.Fill("( {0} / {1} )", titles.Count(title => title.IS_USER_TITLE), titles.Count) : "";
    }
}

/// <summary>Closes the message about a new title while the list of titles is open, because it would cover the
/// list.</summary>
public class TitleNews : Component
{
    protected override void OnUpdate()
    {
        if (PopupManager.hasPopup("UnitTitleListPopup"))
            Object.Destroy();
    }
}

/// <summary>A title that the main hero can put on and take off.</summary>
public class UnitTitleSlotController : Component
{
    static UnitDataManager Heroes => MainDataManager.getUnitDataManager()!;

    public void setUnitTitle()
    {
        if (this.Bound<rk.Title>() is { } title)
            Heroes.setUnitTitle(title.TITLE_IDX, LoadHero);
    }

    public void relieveUnitTitle() => Heroes.relieveUnitTitle(LoadHero);

    static void LoadHero()
    {
        if (Heroes.MAIN_UNIT is { } hero)
            Heroes.loadUnitInfo(hero.UNIT_SEQ, null);
    }
}
