namespace Larkfield;

/// <summary>Shows the main hero's experience in a bar, and animates the bar when it increases.</summary>
public class UnitExpController : Component
{
    const float Delay = 0.1f;

    [State] public rk.UnitInfo? unitInfo;
    public VLSliderAnimation? slider_anim;

    /// <summary>The hero shown last, and its level.</summary>
    [State] public int hero_idx, lv;

    protected override void OnEnabled() => OnSelectedUnitChanged();

    public void OnSelectedUnitChanged() => CallLater(nameof(Show), Delay);

    void Show()
    {
        if (!MainDataManager.instance.Alive() || MainDataManager.getUnitDataManager()?.getMainUnit() is not { } hero)
            return;
        (unitInfo, hero_idx, lv) = (hero, hero.HERO_IDX, hero.LEVEL);
        if (GetComponent<DataMapper>() is { } mapper)
            mapper.setData(hero);
        if (hero.LEVEL_INCREMENT > 0 && slider_anim.Alive())
            slider_anim.onEndOfAnimation(() => hero.LEVEL_INCREMENT = 0);
    }
}
