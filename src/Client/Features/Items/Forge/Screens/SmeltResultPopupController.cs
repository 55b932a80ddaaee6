namespace Larkfield;

/// <summary>Shows the result of a forge action: the item, with its options before and after.</summary>
public class SmeltResultPopupController : Component
{
    public SceneObject? SUCCEED, FAILED;
    public DataMapper? item;
    public ItemOptionDrawController? before, after;

    /// <summary>The level bar and the label with its percentage.</summary>
    public VLSliderAnimation? slider;
    public Label? sliderlb;

    /// <summary>The text behind the level bar. It says whether the item has reached a new level or only gained
    /// experience.</summary>
    public Label? gained;

    Action? DisableAction;
    rk.UserItem? af_ForDisable;
    int crystal_count;

    // The item's stats before it was forged, to show what has changed.
    readonly Dictionary<(bool IsRandom, int Stat), int> STAT_COMPARE_BF = [];

    protected override void OnCreated()
    {
        if (sliderlb.Alive() && slider.OrNull()?.Object.GetComponent<ProgressBar>() is { } uis)
            uis.onChange.Add(() => sliderlb.text = SoftStringIntern.PercentText(uis.value));
    }

    protected override void OnDisabled()
    {
        if (af_ForDisable is { } af)
        {
            af.ALL_OPTIONS.ForEach(option => (option.IS_NEW, option.COMPARE_VALUE) = (false, 0));
            foreach (var option in (af.RAND_OPTIONS ?? []).Concat(af.CRYSTAL_LIST ?? []))
                (option.IS_NEW, option.COMPARE_VALUE) = (false, 0);
        }
        var closed = DisableAction;
        (af_ForDisable, DisableAction) = (null, null);
        if (!World.IsQuitting)
            closed?.Invoke();
    }

    public void setDisableAction(Action? cb) => DisableAction = cb;
    public void TutorialPopupCloser() => PopupManager.close(Object);

    public void setDataBF(rk.UserItem bf)
    {
        setDic(bf);
        before.OrNull()?.setData(bf);
    }

    public void setData(rk.UserItem? bf, rk.UserItem? af, bool isSucceed, bool compare, bool showResult)
    {
        if (showResult)
            ShowOutcome(isSucceed);
        if (bf != null && before.Alive())
            setDataBF(bf);
        if (af == null)
            return;
        item.OrNull()?.setData(af);
        if (!after.Alive())
            return;
        if (isSucceed && compare)
            CompareDic(af, after.option_type);
        after.setData(af);
    }

    /// <summary>Animates the level bar from level `baseValue + ov` to level `baseValue + cv`. Then shows whether the
    /// upgrade succeeded and, with `turnoff`, hides the bar.</summary>
    public void setSlider(int baseValue, float ov, float cv, bool isSucceed, bool turnoff)
    {
        if (!slider.Alive())
            return;
        slider.onEndOfAnimation(() =>
        {
            slider.Object.SetActive(!turnoff);
            ShowOutcome(isSucceed);
            if (item.OrNull()?.getData<rk.UserItem>() is { } af && slider.Object.GetComponent<ProgressBar>() is { } bar)
                // The animation leaves the bar empty, so set it to the item's actual progress.
                bar.value = af.LEVEL_SLIDER_VALUE_DEFAULT;
        });
        if (gained.Alive())
            gained.text = L.T(cv >= 1 ? "성공!" : "경험치가 쌓였습니다");
        slider.SetDpBase(baseValue);
        slider.Set(ov, cv);
    }

    void ShowOutcome(bool isSucceed)
    {
        SUCCEED.OrNull()?.SetActive(isSucceed);
        FAILED.OrNull()?.SetActive(!isSucceed);
    }

    static (int Stat, int Value)? StatOf(rk.UserItemOpt option)
        => option.ITEM?.ITEM_OPTION_LIST?.FirstOrDefault() is { } first ? (first.ITEM_OPT_TYPE_IDX, first.OPT_VALUE) : null;

    void setDic(rk.UserItem bf)
    {
        STAT_COMPARE_BF.Clear();
        foreach (var option in bf.ALL_OPTIONS)
            STAT_COMPARE_BF[(false, option.ITEM_OPT_TYPE_IDX)] = option.OPT_VALUE;
        foreach (var option in bf.RAND_OPTIONS ?? [])
            if (StatOf(option) is var (stat, value))
                STAT_COMPARE_BF[(true, stat)] = value;
        crystal_count = bf.CRYSTAL_LIST?.Count ?? 0;
    }

    void CompareDic(rk.UserItem af, OPTION_TYPE type)
    {
        af_ForDisable = af;
        var options = type switch
        {
            OPTION_TYPE.ALL or OPTION_TYPE.ORIGINAL_EXTRA => af.ALL_OPTIONS,
            OPTION_TYPE.ORIGINAL => af.ORIGINAL_OPTIONS,
            OPTION_TYPE.EXTRA => af.EXTRA_OPTIONS,
            _ => [],
        };
        foreach (var option in options)
            (option.IS_NEW, option.COMPARE_VALUE) = Compare(false, option.ITEM_OPT_TYPE_IDX, option.OPT_VALUE);
        if (type is OPTION_TYPE.ALL or OPTION_TYPE.RAND)
            foreach (var option in af.RAND_OPTIONS ?? [])
                if (StatOf(option) is var (stat, value))
                    (option.IS_NEW, option.COMPARE_VALUE) = Compare(true, stat, value);
        foreach (var (position, socket) in (af.CRYSTAL_LIST ?? []).Index())
            socket.IS_NEW = position >= crystal_count;
    }

    (bool IsNew, int Difference) Compare(bool isRandom, int stat, int value)
        => STAT_COMPARE_BF.TryGetValue((isRandom, stat), out var old) ? (false, value - old) : (true, 0);
}
