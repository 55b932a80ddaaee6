using System.Linq.Expressions;

namespace Larkfield.LocalWorld;

/// <summary>A search in the current market listings, by category and by part of the item's name.</summary>
sealed class MarketSearch
{
    // The maximum number of pages that a search returns. Later pages are slower to read.
    const int MostPages = 50;

    // Players must search for at least two characters. This name, which means "pine", is the only exception.
    const string ShortName = "솔";

    readonly Transaction tx;
    readonly string tab;
    readonly int grade, pageSize;
    readonly List<int>? named;

    /// <summary>Searches a category for items whose names contain a text. Category 0 includes all categories, and an
    /// empty name matches all items.</summary>
    public MarketSearch(Transaction tx, int category, string name)
    {
        this.tx = tx;
        pageSize = PageSize(tx, "SEARCH");
        var row = category == 0 ? new() : tx.Tables.Where((rk.Category found) => found.CATEGORY_SEQ, category).FirstOrDefault();
        if (row is not { CATEGORY_TYPE: null or "TRADE" })
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        (tab, grade) = (row.TARGET_KEY ?? "", row.TARGET_IDX);
        named = Named(tx, name)?.Where(item => IsIn(item) && Stock[item.ITEM_IDX] > 0).Select(item => item.ITEM_IDX).ToList();
    }

    Stock Stock => tx.Get<Stock>();

    /// <summary>The number of pages in the search result.</summary>
    public int Pages => Math.Min(MostPages, PagesFor(named?.Sum(idx => Stock[idx])
        ?? Stock.OnSale.Sum(entry => tx.Tables.Find<rk.Item>(entry.Key) is { } item && IsIn(item) ? entry.Value : 0), pageSize));

    public List<Listing> Page(int page, string orderBy, bool isDescending)
    {
        var skip = (Math.Clamp(page, 1, MostPages) - 1) * pageSize;
        var all = tx.All<Listing>().Where(listing => listing.SoldAt == 0);
        if (named == null)
            return Sorted(grade != 0 ? all.Where(listing => listing.Tab == tab && listing.Grade == grade)
                : tab != "" ? all.Where(listing => listing.Tab == tab) : all, orderBy, isDescending, grade != 0).Page(skip, pageSize);
        // Read only as many listings of each item as fit on the pages up to this one.
        var firsts = named.SelectMany(idx => Sorted(all.Where(listing => listing.ItemIdx == idx), orderBy, isDescending, true)
            .Page(0, skip + pageSize));
        IOrderedEnumerable<Listing> sorted = orderBy switch
        {
            "PRICE_ONE" => By(firsts, listing => listing.PriceOne),
            "GRADE" => By(firsts, listing => listing.Grade),
            _ => By(firsts, listing => listing.ListedAt),
        };
        return [.. sorted.ThenByDescending(listing => listing.Seq).Skip(skip).Take(pageSize)];

        IOrderedEnumerable<Listing> By(IEnumerable<Listing> listings, Func<Listing, long> key)
            => isDescending ? listings.OrderByDescending(key) : listings.OrderBy(key);
    }

    /// <summary>Returns the rows of the table ITEM whose names contain a text, or null if the text is empty.</summary>
    public static IEnumerable<rk.Item>? Named(Transaction tx, string name)
    {
        name = name.Trim();
        if (name.Length == 1 && name != ShortName)
            throw new CallError(ERR_CODE_TRADE_SEARCH_KEY_LENGTH_OVER);
        return name == "" ? null : tx.Tables.All<rk.Item>()
            .Where(item => item.ITEM_NAME?.Contains(name, StringComparison.OrdinalIgnoreCase) == true);
    }

    public static int PageSize(Transaction tx, string list) => Math.Max(1, tx.Tables.Number($"PAGE_SIZE_TRADE_{list}", 10));
    public static int PagesFor(int count, int pageSize) => (count + pageSize - 1) / pageSize;

    // Whether an item matches the selected market tab and grade. An empty tab and the grade 0 match all items.
    bool IsIn(rk.Item item) => (tab == "" || item.TAB_TYPE == tab) && (grade == 0 || item.GRADE == grade);

    // Sorts listings. If `orderBy` is unknown, puts the newest first.
    static Query<Listing> Sorted(Query<Listing> query, string orderBy, bool isDescending, bool isOneGrade) => orderBy switch
    {
        "PRICE_ONE" => Sorted(query, listing => listing.PriceOne, isDescending),
        "GRADE" when !isOneGrade => Sorted(Sorted(query, listing => listing.Grade, isDescending), listing => listing.ListedAt,
            isDescending),
        "C_AT" => Sorted(query, listing => listing.ListedAt, isDescending),
        _ => query.OrderByDescending(listing => listing.ListedAt),
    };

    static Query<Listing> Sorted<TKey>(Query<Listing> query, Expression<Func<Listing, TKey>> member, bool isDescending)
        => isDescending ? query.OrderByDescending(member) : query.OrderBy(member);
}
