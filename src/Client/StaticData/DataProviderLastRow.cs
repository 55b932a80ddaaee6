namespace Larkfield;

/// <summary>Caches the row that was looked up last. Index 0 means no row.</summary>
public abstract class DataProviderLastRow<T>(string primaryKey, Func<T, int> key) : DataProviderDicIntPK<T>(primaryKey)
    where T : class, new()
{
    T? last;

    public override T? getInfo(int idx)
    {
        if (idx == 0)
            return null;
        if (last is { } row && key(row) == idx)
            return row;
        return last = base.getInfo(idx);
    }
}
