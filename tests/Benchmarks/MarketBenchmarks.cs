using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Benchmarks;

/// <summary>Compares how fast searches are in a market with few and in one with many items for sale.</summary>
public static class MarketBenchmarks
{
    const int Few = 1_000, Many = 100_000, Calls = 40, Weapons = 27111;

    [Measure("market search")]
    public static void Searches()
    {
        using var small = new Town();
        using var large = new Town();
        Fill(small, Few);
        Fill(large, Many);
        Compare("everything, newest first", 0, "", "", "");
        Compare("weapons by price", Weapons, "", "PRICE_ONE", "ASC");
        Compare("by name and price", 0, "숫돌가루", "PRICE_ONE", "ASC");

        void Compare(string name, int category, string text, string order, string direction)
        {
            Bench.Against($"market page of 100,000 against 1,000: {name}", () => Bench.Work(() => Search(large), Calls),
                () => Bench.Work(() => Search(small), Calls), 3);

            // Sends the same two calls as the market screen: one for the page and one for the number of pages.
            void Search(Town town)
            {
                town.Server.Call<trade.trade_list_res>(town.User, 1, category, text, order, direction);
                town.Server.Call<trade.get_total_trade_page_res>(town.User, "SEARCH", category, text);
            }
        }
    }

    static void Fill(Town town, int count) => town.Server.Store.Use(tx =>
    {
        var wares = tx.Tables.All<rk.Item>().Where(row => row is { KEEP_TYPE: "ALL", IsCollection: false }).ToList();
        for (var i = 0; i < count; i++)
        {
            var row = tx.Chance.Pick(wares);
            tx.Add(new Listing
            {
                Seller = 1, SellerName = "느티", ItemIdx = row.ITEM_IDX, Tab = row.TAB_TYPE, Grade = row.GRADE, Currency = "GLD",
                PriceOne = tx.Chance.Between(row.TRADE_COST_MIN_VALUE, row.TRADE_COST_MAX_VALUE), ListedAt = tx.Now,
                Parcel = new() { Item = new() { Seq = tx.NextSeq(), ItemIdx = row.ITEM_IDX } },
            });
            tx.Get<Stock>().Add(row.ITEM_IDX, 1);
        }
    });

    sealed class Town : IDisposable
    {
        readonly string folder = Directory.CreateTempSubdirectory("larkfield-bench-").FullName;

        public Town()
        {
            Server = new(new() { DataFolder = folder, ContentFolder = Path.Combine(StartBenchmarks.Root, "build", "content") });
            User = Server.Store.Use(tx => NewPlayers.Create(tx, "account", 1, "보리").UserSeq);
        }

        public LocalWorldServer Server { get; }
        public long User { get; }

        public void Dispose()
        {
            Server.Dispose();
            Directory.Delete(folder, recursive: true);
        }
    }
}
