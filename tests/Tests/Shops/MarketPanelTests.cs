using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Shops;

/// <summary>Tests the market's widgets with a scripted server: prices, counts, pages and messages to the
/// player.</summary>
public sealed class MarketPanelTests : GameTest
{
    const string Stack = "TradeStackPanel/";

    static ItemDataManager Items => MainDataManager.itemMgr!;

    // Turn off the check for visible faults, because these panels are shown without their screen.
    public MarketPanelTests() => ChecksShow = false;

    public override void Dispose()
    {
        SettingProvider.GlobalSetting = new();
        base.Dispose();
    }

    T Open<T>(string template) where T : Component
    {
        SettingProvider.GlobalSetting = new()
        {
            TRADE_PER_COST = 500, TRADE_MATERIAL_MAX_CNT = 100, TRADE_BASE_COMMISION = 5, PAGE_NO_SIZE_TRADE_HISTORY = 5,
            TRADE_BASE_REGIST_CNT = 2,
        };
        TestTables.UseContent();
        var panel = Template(template).Instantiate(prepare: o => o.SetActive(false));
        return panel.GetComponent<T>()!;
    }

    // Opens the panel for stackable items, with an item that has these price limits.
    TradeInfoPopoupController Offer(int least, int most, int held = 5_000, int stack = 999)
    {
        var panel = Open<TradeInfoPopoupController>("TradeStackPanel");
        SettingProvider.GlobalSetting.TRADE_PER_COST = 500;
        SettingProvider.GlobalSetting.TRADE_MATERIAL_MAX_CNT = 100;
        SettingProvider.GlobalSetting.TRADE_BASE_COMMISION = 5;
        panel.Object.Bind(new rk.UserItem
        {
            ITEM_SEQ = 7, ITEM_IDX = 10111, ITEM_CNT = held,
            ITEM = new()
            {
                ITEM_IDX = 10111, STACK_CNT = stack, STACK_TYPE = "STACK_NORMAL", TRADE_COST_MIN_VALUE = least,
                TRADE_COST_MAX_VALUE = most,
            },
        });
        panel.Object.SetActive(true);
        panel.Init();
        return panel;
    }

    static string Cost(TradeInfoPopoupController panel) => panel.TradeCostLabel!.text;

    [Theory]
    [InlineData(1_000, 10_000, 500)]
    [InlineData(100, 10_000, 100)]
    [InlineData(5_000, 500_000, 10)]
    public void The_slider_stops_once_at_every_price(int least, int most, int step)
    {
        var panel = Offer(least, most);
        SettingProvider.GlobalSetting.TRADE_PER_COST = step;
        panel.Init();
        var stops = panel.TradeCostSlider!.numberOfSteps;
        var seen = new List<string> { Cost(panel) };
        for (var i = 1; i < stops; i++)
        {
            panel.TradeCostSlider.value = i / (stops - 1f);
            seen.Add(Cost(panel));
        }
        Assert.Equal(Enumerable.Range(0, (most - least) / step + 1).Select(i => $"{least + i * step}"), seen);
    }

    [Fact]
    public void Steps_and_ends_keep_prices_within_the_limits()
    {
        var panel = Offer(1_000, 10_250);
        panel.setMaxCost();
        // The slider moves in whole steps, but must also reach a maximum price between two steps.
        Assert.Equal("10250", Cost(panel));
        panel.SubOneStep_Cost();
        Assert.Equal("9750", Cost(panel));
        panel.AddOneStep_Cost();
        panel.AddOneStep_Cost();
        Assert.Equal("10250", Cost(panel));
        panel.setMinCost();
        panel.SubOneStep_Cost();
        Assert.Equal("1000", Cost(panel));
        foreach (var (typed, cost) in ((string, string)[])
            [("99999999999999999999", "10250"), ("0", "1000"), ("", "1000"), ("1234", "1234")])
        {
            panel.TradeCostLabel!.text = typed;
            panel.OnSubmitCost();
            Assert.Equal(cost, Cost(panel));
        }
        Assert.False(panel.CheckCondition());   // The click that has ended the typing must not offer the item.
        Step(40);
        Assert.True(panel.CheckCondition());
    }

    [Fact]
    public void Totals_and_commission_hold_for_the_largest_offers()
    {
        var panel = Offer(10_000_000, 10_000_000);
        Assert.Equal(100, panel.max_cnt);
        panel.setMax();
        Assert.Equal(("100", "1,000,000,000", "50000000"),
            (panel.TradeCntLabel!.text, panel.AllCostLabel!.text, panel.CommisionLabel!.text));
        panel.TradeCntLabel.text = "5000";
        panel.CalcCost();
        Assert.Equal("100", panel.TradeCntLabel.text);
        Assert.Equal(49, Items.GetTradeCommission(3, 333));
        Assert.Equal(int.MaxValue, Items.GetTradeCommission(int.MaxValue, int.MaxValue));
    }

    [Fact]
    public void Twelve_pages_are_leafed_through_in_three_layers()
    {
        var list = Open<TradeListController>("TradeHistoryPage");
        SettingProvider.GlobalSetting.PAGE_NO_SIZE_TRADE_HISTORY = 5;
        list.Object.SetActive(true);
        Answer();
        Assert.Equal("1* 2 3 4 5 >", Pages());
        list.SetPage(1);
        Assert.Empty(Server.Open);   // Page 1 is already shown, so no request is sent.
        list.Next_Page_Layer();
        Assert.Equal("trade.trade_history_list 6 ", Server.Calls[^1]);
        Answer();
        Assert.Equal("< 6* 7 8 9 10 >", Pages());
        list.Next_Page_Layer();
        Answer();
        Assert.Equal("< 11* 12", Pages());
        list.Prev_Page_Layer();
        Answer();
        Assert.Equal("< 6 7 8 9 10* >", Pages());

        void Answer()
        {
            Server.Answer("trade.get_total_trade_page", "\"_0\":12,\"_1\":true");
            Server.Answer("trade.trade_history_list", "\"_0\":[],\"_1\":[],\"_2\":[],\"_3\":true");
        }

        string Pages() => string.Join(' ', list.PageGrid!.Object.Children.Where(child => child.ActiveSelf).Select(child
            => child.Transform.Bound<rk.PageNum>() is { } page ? $"{page.PAGE}{(page.SELECTED ? "*" : "")}"
                : child.Name == "Next" ? ">" : "<"));
    }

    [Theory]
    [InlineData("솔", true)]
    [InlineData("검", false)]
    [InlineData("", true)]
    [InlineData("지팡이", true)]
    public void Only_names_of_two_syllables_are_searched_for(string name, bool isSearched)
    {
        var list = Open<TradeListController>("TradeHistoryPage");
        list.Object.SetActive(true);
        var before = Server.Calls.Count;
        list.SearchInput!.value = name;
        list.SearchTradeListByKeyword();
        Assert.Equal(isSearched, Server.Calls.Count > before);
        if (!isSearched)
            return;
        list.setOrderInfo(new());   // must neither lose the search nor hide it
        Assert.Equal(($"trade.trade_history_list 1 {name}", name), (Server.Calls[^1], list.SearchInput.value));
    }

    [Fact]
    public void A_second_touch_sends_nothing_and_a_full_bag_names_its_hero()
    {
        TestTables.UseContent();
        Items.searchMyTradeList(1, null);
        Server.Answer("trade.my_trade_list", """
            "_0":[{"TRADE_SEQ":5}],"_1":[{"TRADE_ITEM_SEQ":9,"TRADE_SEQ":5,"INVEN_TYPE":"INV_103"}],"_2":[],"_3":true
            """);
        var (runs, events) = (0, 0);
        Items.onMyTradeItemUpdate += () => events++;
        Items.cancelMyTradeItem(5, () => runs++);
        Items.cancelMyTradeItem(5, () => runs++);
        Assert.Single(Server.Open, "trade.cancel_trade_item");
        Server.Answer("trade.cancel_trade_item", error: RkErrors.ERR_CODE_ITEM_NO_INVEN_SPACE);
        Step();
        Assert.Contains("미리내", PopupManager.LastPopup()!.GetComponentsBelow<Label>().Select(label => label.text).Aggregate(string.Concat));
        Assert.Equal((0, 1, false), (runs, events, Items.isDoingCancelTradeItem));
        Assert.False(MainDataManager.IsLoading());
    }
}
