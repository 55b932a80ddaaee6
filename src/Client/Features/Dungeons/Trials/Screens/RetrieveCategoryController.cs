namespace Larkfield;

/// <summary>The screen on which the player can buy the rewards of dungeon entries that were left unused
/// yesterday.</summary>
public class RetrieveCategoryController : Component
{
    const int WithCash = 1, WithGold = 2;

    /// <summary>Shows the dungeon entries that were left unused yesterday, and what their rewards cost.</summary>
    public DataMapper? targetDM;
    public ListController? targetLC;

    [State] public bool isDrawed;
    List<SceneObject> retrieveSelectList = [];

    // When the list ends: what was left unused on the next day has another price.
    DateTime endsAt;

    static TryCountDataManager? Counters => MainDataManager.getTryCountDataManager();

    protected override void OnEnabled()
    {
        var isStale = Counters?.GetRetrieveList() is not { Count: > 0 } entries
            || entries.Exists(entry => TimerUtil.getLeftToResetTime(entry.RESET_AT_UNIX) <= TimeSpan.Zero);
        if (isStale)
            Counters?.loadAllTryCount(LoadList);
        else
            LoadList();
    }

    public void LoadList()
    {
        isDrawed = false;
        endsAt = TimerUtil.GetResetAt("DAILY_5");
        retrieveSelectList = [];
        MainDataManager.getDungeonDataManager()?.LoadYesterDayTimeDungeonList(() =>
        {
            if (!this.Alive())
                return;
            targetDM.OrNull()?.setData(new rk.Category());
            targetLC.OrNull()?.drawList();
        });
    }

    // --- The selected category, which has a mark in the list

    public void addRetrieveCategory(SceneObject mark) => retrieveSelectList.Add(mark);

    public void setRetrieveData(rk.Category category, SceneObject? mark)
    {
        targetDM.OrNull()?.setData(category);
        setCategorySelected(mark);
    }

    public void setCategorySelected(SceneObject? mark)
    {
        foreach (var other in retrieveSelectList)
            other.OrNull()?.SetActive(false);
        mark.OrNull()?.SetActive(true);
    }

    /// <summary>Selects the category, unless another one was selected before. Called for each category of game modes
    /// in which entries were left unused yesterday, for their rewards can still be bought.</summary>
    public void enableRetrieveData(rk.Category category, SceneObject? mark)
    {
        if (isDrawed)
            return;
        setRetrieveData(category, mark);
        isDrawed = true;
    }

    // --- Buying the rewards of all challenges that the player missed yesterday

    public void RetrieveAllCash() => RetrieveAll(WithCash,
        all => (all.REPRESENT_CASH_RETRIEVE_LIST, all.COST_VALUE_RETRIEVE_ALL_CASH));

    public void RetrieveAllGold() => RetrieveAll(WithGold,
        all => (all.REPRESENT_GOLD_RETRIEVE_LIST, all.COST_VALUE_RETRIEVE_ALL_GOLD));

    void RetrieveAll(int kind, Func<rk.Category, (rk.Product? Product, int Price)> cost)
    {
        if (TellIfOver())
            return;
        if (targetDM.OrNull()?.getData<rk.Category>() is not { } category)
        {
            Log.Error("No Selected Category");
            return;
        }
        if (category.RETRIEVE_COUNT == 0)
        {
            PopupManager.ToastAlert(L.T("회수할 컨텐츠가 없습니다."), "ToastAlertPopup", 2);
            return;
        }
        var (product, price) = cost(category);
        if (product == null)
            Log.Error("No Product Info");
        else if (CostUtil.checkCostAndGo(product.PAYMENT_TYPE, price))
            PopupManager.showConfirmPopup(L.T("한꺼번에 되찾기"), L.T("어제 두고 온 것을 모두 되찾으시겠습니까?"),
                    () =>
                    {
                        if (!TellIfOver())
                            Counters?.RetrieveAll(kind);
                    }, popupName: "CostConfirmPopup")
                .Bind(new rk.CostTypeValue { COST_TYPE = product.PAYMENT_TYPE, COST_VALUE = price });
    }

    // If a new day has begun since the list was loaded, says so and loads it again.
    bool TellIfOver()
    {
        if (TimerUtil.getServerZoneTime() < endsAt)
            return false;
        PopupManager.showAlertPopup2(L.T("알림"), L.T(RkErrors.ErrString[RkErrors.ERR_CODE_RESET_TIME_OVER_REWARD]),
            () => Counters?.loadAllTryCount(LoadList));
        return true;
    }
}

/// <summary>A category on the screen where the player can buy the rewards that he missed in yesterday's dungeons. A
/// click selects it.</summary>
public class RetrieveCategorySlotController : Component
{
    public SceneObject? objSelected;
    RetrieveCategoryController? rcc;
    DataMapper? dm;

    protected override void OnStarted()
    {
        dm = GetComponent<DataMapper>();
        if (!dm.Alive())
        {
            Log.Error("No DataMapper");
            return;
        }
        objSelected.OrNull()?.SetActive(false);
        rcc = GetComponentAbove<RetrieveCategoryController>();
        if (!rcc.Alive())
            return;
        if (objSelected.Alive())
            rcc.addRetrieveCategory(objSelected);
        if (dm.getData<rk.Category>() is { HAVE_RETRIEVE_LIST: true } category)
            rcc.enableRetrieveData(category, objSelected);
    }

    public void Clicked()
    {
        if (!dm.Alive())
            Log.Error("No DataMapper");
        else if (dm.getData<rk.Category>() is { } category)
            rcc.OrNull()?.setRetrieveData(category, objSelected);
    }
}

/// <summary>Sells the player the rewards of a game mode that he could have played yesterday but didn't. He pays with
/// cash or gold.</summary>
public class RetrieveSlotController : Component
{
    DataMapper? dm;
    RetrieveCategoryController? ctrl;

    protected override void OnCreated() => ctrl = GetComponentAbove<RetrieveCategoryController>();

    public void RetrieveFirst() => Retrieve(1, entry => entry.RETRIEVE_PRODUCT_CASH);
    public void RetrieveSecond() => Retrieve(2, entry => entry.RETRIEVE_PRODUCT_GOLD);

    void Retrieve(int kind, Func<rk.UserTryCnt, rk.Product?> productOf)
    {
        dm = GetComponent<DataMapper>();
        if (!dm.Alive())
            Log.Error("No Data Mapper");
        else if (dm.getData<rk.UserTryCnt>() is not { } entry)
            Log.Error("No User Try Count");
        else if (entry.RESET_AT_UNIX > 0 && TimerUtil.getLeftToResetTime(entry.RESET_AT_UNIX) <= TimeSpan.Zero)
            PopupManager.showAlertPopup2(L.T("알림"), L.T(RkErrors.ErrString[RkErrors.ERR_CODE_RESET_TIME_OVER_REWARD]), Reload);
        else if (productOf(entry) is not { } product)
            Log.Error("No Product Info");
        else if (CostUtil.checkCostAndGo(product.PAYMENT_TYPE, product.PAYMENT_VALUE))
            MainDataManager.getTryCountDataManager()
                ?.Retrieve(entry.RETRIEVE_TYPE, kind, entry.RETRIEVE_IDX, entry.RETRIEVE_KEY);
    }

    void Reload() => MainDataManager.getTryCountDataManager()?.loadAllTryCount(() => ctrl.OrNull()?.LoadList());
}
