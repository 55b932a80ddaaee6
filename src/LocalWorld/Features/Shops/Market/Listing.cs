namespace Larkfield.LocalWorld;

/// <summary>An item that is on sale on the market or was recently sold there. Each index speeds up one kind of
/// search.</summary>
[Saved("listings")]
[Index(nameof(SoldAt), nameof(ListedAt))]
[Index(nameof(SoldAt), nameof(PriceOne))]
[Index(nameof(SoldAt), nameof(Grade), nameof(ListedAt))]
[Index(nameof(SoldAt), nameof(Tab), nameof(ListedAt))]
[Index(nameof(SoldAt), nameof(Tab), nameof(PriceOne))]
[Index(nameof(SoldAt), nameof(Tab), nameof(Grade), nameof(ListedAt))]
[Index(nameof(SoldAt), nameof(Tab), nameof(Grade), nameof(PriceOne))]
[Index(nameof(SoldAt), nameof(ItemIdx), nameof(ListedAt))]
[Index(nameof(SoldAt), nameof(ItemIdx), nameof(PriceOne))]
[Index(nameof(Seller), nameof(SoldAt))]
[Index(nameof(Buyer), nameof(SoldAt))]
[Index(nameof(IsCollected), nameof(SoldAt))]
sealed class Listing : Entity
{
    public long Seller { get; init; }
    public string SellerName { get; init; } = "";
    public int ItemIdx { get; init; }
    public string Tab { get; init; } = "";
    public int Grade { get; init; }
    public int PriceOne { get; init; }
    public string Currency { get; init; } = "";

    /// <summary>The market's share of the price, which the seller doesn't receive. Stored as it was shown to the
    /// seller, because the rate may change.</summary>
    public long Commission { get; init; }
    public Parcel Parcel { get; init; } = new();
    public long ListedAt { get; init; }

    /// <summary>Whether the world was shared when the item was listed, so that it may be meant for a friend.</summary>
    public bool WasShared { get; init; }

    /// <summary>When the item was sold, in Unix seconds; 0 while it is on sale.</summary>
    public long SoldAt { get; set; }
    public long Buyer { get; set; }

    /// <summary>Whether the buyer has collected the item.</summary>
    public bool IsCollected { get; set; }

    public int Count => Parcel.Item.Count;
    public long Price => (long)PriceOne * Count;
}

/// <summary>The number of current listings for each item. Used to calculate the number of pages without reading the
/// listings.</summary>
[Saved("market_stock")]
sealed class Stock : WorldState
{
    public Dictionary<int, int> OnSale { get; } = [];

    public int this[int itemIdx] => OnSale.GetValueOrDefault(itemIdx);

    public void Add(int itemIdx, int count)
    {
        OnSale[itemIdx] = this[itemIdx] + count;
        if (OnSale[itemIdx] == 0)
            OnSale.Remove(itemIdx);
    }
}
