using RC;

namespace Larkfield;

/// <summary>One page of a market list. `SearchType` selects the list: all items for sale ("SEARCH"), the player's own
/// listings ("MY_ITEM"), purchases not yet collected ("BUY_LIST"), or recent sales ("HISTORY", "MY_HISTORY"). Page
/// numbers are shown a few at a time, between a previous and a next button.</summary>
public class TradeListController : Component
{
    // Search texts need at least two letters, except for this name of an item, which has only one.
    const string ShortName = "솔";

    public UIGrid? ListGrid, PageGrid;
    public Transform? PrevButton, NextButton;
    public InputField? SearchInput;
    public Label? RegistInfoLabel;

    /// <summary>The red dots that are updated when the list of the player's own purchases has loaded.</summary>
    public VLDotChecker[]? redIconList;
    public string ChildKey = "TradeItemSlot", PageSlotKey = "PageSlot", SearchType = "";

    /// <summary>Shown when the list is empty.</summary>
    public SceneObject? EmptyLayer;
    public TradeCategoryController? tcc;

    int total_page = 1, page = 1, page_no_size = 5, page_layer;
    rk.Category selected_cat = new();
    string keyword = "", order_type = "", order_target = "";
    bool doingSearch, startsAtTop;
    List<SceneObject> page_obj_list = [];

    static ItemDataManager Items => MainDataManager.itemMgr!;
    static rk.GlobalSettingStruct Settings => SettingProvider.GlobalSetting;

    int FirstOfLayer => page_no_size * page_layer;
    public bool PrevEnable => page_layer != 0;
    public bool NextEnable => page_no_size < total_page - FirstOfLayer;

    protected override void OnEnabled()
    {
        VLUtil.DestroyAllChildren(ListGrid);
        EmptyLayer.OrNull()?.SetActive(false);
        page_no_size = SearchType switch
        {
            "MY_ITEM" => Settings.PAGE_NO_SIZE_TRADE_MY_ITEM,
            "BUY_LIST" => Settings.PAGE_NO_SIZE_TRADE_BUY_LIST,
            "HISTORY" => Settings.PAGE_NO_SIZE_TRADE_HISTORY,
            "SEARCH" => Settings.PAGE_NO_SIZE_TRADE_SEARCH,
            "MY_HISTORY" => Settings.PAGE_NO_SIZE_TRADE_MY_HISTORY,
            _ => page_no_size,
        };
        keyword = "";
        SetInitPage();
        SearchWantedItem();
    }

    // --- Searching the market, and loading and showing its lists

    /// <summary>Searches for the item for which the player has come here, if any.</summary>
    internal void SearchWantedItem()
    {
        if (!SearchInput.Alive() || Items.getTradeSearchItem() is not { ITEM_IDX: not 0 } wanted)
            return;
        SearchInput.value = wanted.ITEM_NAME ?? "";
        SearchTradeListByKeyword();
        Items.setTradeSearchItem(ItemProvider.EMPTY);
    }

    public void SearchTradeListByKeyword()
    {
        doingSearch = true;
        var text = SearchInput.OrNull()?.value ?? "";
        if (text.Length == 1 && text != L.T(ShortName))
        {
            PopupManager.ToastAlert(L.T("최소 2글자 이상 입력하세요"), "ToastAlertPopup", 2);
            return;
        }
        keyword = text;
        tcc.OrNull()?.DrawCategory();
        selected_cat = new();
        SetInitPage();
    }

    public void SearchTradeListByCategory(rk.Category cat)
    {
        (selected_cat, keyword) = (cat, "");
        SetInitPage();
    }

    public void setOrderInfo(rk.OrderNode ord)
    {
        (order_type, order_target) = (ord.ORDER_TYPE, ord.ORDER_TARGET);
        SetInitPage();
    }

    void Search()
    {
        startsAtTop = true;   // The other searches only update the page that is on show.
        switch (SearchType)
        {
            case "MY_ITEM": SearchMyTradeList(); break;
            case "BUY_LIST": SearchMyPurchaseList(); break;
            case "HISTORY": SearchHistoryList(); break;
            case "SEARCH": SearchTradeList(); break;
            case "MY_HISTORY": SearchMyHistoryList(); break;
        }
    }

    // The methods that reload the list of each tab and show its current page.

    public void SearchMyTradeList() => Items.searchMyTradeList(page, IfShown(() =>
    {
        drawList(Items.getMyTradeList());
        RegistInfoLabel.OrNull()?.text = $"{Items.getMyTradeList()!.Count}/{ItemDataManager.TradeLimit}";
    }));

    public void SearchMyPurchaseList()
    {
        GetTotalPageCount();
        Items.searchMyPurchaseTradeList(page, IfShown(() =>
        {
            drawList(Items.getMyPurchaseTradeList());
            foreach (var dot in redIconList ?? [])
                dot.OrNull()?.CheckDotLua();
        }));
    }

    public void SearchHistoryList()
    {
        GetTotalPageCount();
        Items.searchHistoryList(page, keyword, IfShown(() => drawList(Items.getTradeHistory())));
    }

    public void SearchTradeList()
    {
        GetTotalPageCount();
        Items.searchTradeList(page, selected_cat.CATEGORY_SEQ, keyword, order_target, order_type,
            IfShown(() => drawList(Items.getTradeList())));
    }

    public void SearchMyHistoryList()
    {
        GetTotalPageCount();
        Items.searchMyHistoryList(page, keyword, IfShown(() => drawList(Items.getMyTradeHistory())));
    }

    public void GetTotalPageCount()
        => trade.get_total_trade_page(Session.vsession!, SearchType, selected_cat.CATEGORY_SEQ, keyword,
            MainDataManager.OnReply<trade.get_total_trade_page_res>(reply => IfShown(() =>
            {
                total_page = reply.total_page_count;
                // If the last item on the last page is gone, that page no longer exists. Go to the new last page.
                if (page > total_page && total_page > 0 && page_no_size > 0)
                {
                    page_layer = (total_page - 1) / page_no_size;
                    SetPage(total_page);
                }
                drawPageLayer();
            })()));

    // Wraps a callback so that it does nothing once the screen has been closed.
    Action IfShown(Action action) => () =>
    {
        if (this.Alive())
            action();
    };

    public void drawList(List<rk.Trade>? list)
    {
        if (ListGrid.OrNull()?.GetComponentAbove<ScrollView>() is { } view && !startsAtTop)
            view.KeepPosition(Fill);
        else
            Fill();
        startsAtTop = false;
        EmptyLayer.OrNull()?.SetActive(list is not { Count: > 0 });
        if (doingSearch && list is not { Count: > 0 })
            PopupManager.ToastAlert(L.T("검색 된 물품이 없습니다."), "ToastAlertPopup", 2);
        doingSearch = false;

        void Fill()
        {
            if (!ListGrid.Alive())
                return;
            VLUtil.DestroyAllChildren(ListGrid);
            foreach (var listing in list ?? [])
                PrefabMananger.SlotInstantiateToParentLocalZero(ChildKey, ListGrid.Transform).OrNull()
                    ?.GetComponent<TradeItemSlotController>().OrNull()?.setTradeInfo(listing);
            ListGrid.Reposition(true);
            VLUtil.ResetPosition(ListGrid);
        }
    }

    /// <summary>Checks whether the player may offer one more item on the market. If not, shows a message and returns
    /// false.</summary>
    public bool CheckRegist()
    {
        if ((Items.getMyTradeList()?.Count ?? 0) < ItemDataManager.TradeLimit)
            return true;
        var text = L.T("최대 _MAX_CNT_개의 상품을 등록할 수 있습니다.") + "\n" + L.T("멤버스 등급에 따라서 등록 개수가 증가합니다.");
        PopupManager.ToastAlert(text.Replace("_MAX_CNT_", $"{ItemDataManager.TradeLimit}"), "ToastAlertPopup", 2);
        return false;
    }

    // --- Page numbers

    public void SetInitPage()
    {
        (page, page_layer, page_obj_list) = (0, 0, []);
        if (PageGrid.Alive())
        {
            TakeOutButtons(false, false);
            VLUtil.DestroyAllChildren(PageGrid);
        }
        SetPage(1);
        SearchInput.OrNull()?.value = keyword;   // shows the player what the list is limited to
    }

    public void SetPage(int p)
    {
        if (p == page)
            return;
        page = p;
        foreach (var button in page_obj_list)
        {
            if (button.OrNull()?.GetComponent<DataMapper>() is not { } mapper || mapper.getData<rk.PageNum>() is not { } number
                || number.SELECTED == (number.PAGE == p))
                continue;
            number.SELECTED = !number.SELECTED;
            mapper.reloadData();
        }
        Search();
    }

    public void Next_Page_Layer()
    {
        page_layer++;
        SetPage(FirstOfLayer + 1);
        drawPageLayer();
    }

    public void Prev_Page_Layer()
    {
        page_layer--;
        SetPage(FirstOfLayer + page_no_size);
        drawPageLayer();
    }

    public void drawPageLayer()
    {
        page_obj_list = [];
        if (!PageGrid.Alive())
            return;
        TakeOutButtons(PrevEnable, NextEnable);
        VLUtil.DestroyAllChildren(PageGrid);
        PutBack(PrevButton);
        var last = FirstOfLayer + Math.Min(page_no_size, total_page - FirstOfLayer);
        for (var i = FirstOfLayer + 1; i <= last; i++)
            if (PrefabMananger.SlotInstantiateToParentLocalZero(PageSlotKey, PageGrid.Transform) is { } button)
            {
                var number = i;
                button.Name = $"page {i}";
                button.Bind(new rk.PageNum { PAGE = i, SELECTED = i == page });
                button.GetOrAddComponent<UIButtonHandler>().handler = () => SetPage(number);
                page_obj_list.Add(button);
            }
        PutBack(NextButton);
        PageGrid.Object.SetActive(total_page > 1);   // Hides the page numbers if there is only one page.
        PageGrid.Reposition(true);
        VLUtil.ResetPosition(PageGrid);
    }

    // Moves the previous and next buttons out of the grid, because the grid's children are about to be destroyed.
    void TakeOutButtons(bool showsPrevious, bool showsNext)
    {
        foreach (var (button, isShown) in ((Transform?, bool)[])[(PrevButton, showsPrevious), (NextButton, showsNext)])
            if (button.Alive())
            {
                button.Object.SetParent(PageGrid!.Object.Parent);
                button.Object.SetActive(isShown);
            }
    }

    void PutBack(Transform? button)
    {
        if (!button.Alive())
            return;
        button.Object.SetParent(PageGrid!.Object);
        (button.LocalPosition, button.LocalScale) = (default, System.Numerics.Vector3.One);
    }
}
