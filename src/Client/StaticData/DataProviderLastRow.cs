namespace Larkfield;

/// <summary>Caches the last row that was asked for. Index 0 is no row.</summary>
public abstract class DataProviderLastRow<T>(string primaryKey, Func<T, int> key) : DataProviderDicIntPK<T>(primaryKey)
    where T : class, new()
{
    T? last;

    public override T? getInfo(int idx) => idx == 0 ? null : last is { } row && key(row) == idx ? row : last = base.getInfo(idx);
}
