using System.Linq.Expressions;

namespace Larkfield.LocalWorld;

/// <summary>
/// Finds entities in SQLite, and loads only the matching ones:
/// <code><![CDATA[
///   tx.All<Listing>().Where(l => l.ItemIdx == idx && l.Price <= most).OrderBy(l => l.Price).Page(skip: 20, take: 10)
/// ]]></code>
/// A query that filters or sorts without a suitable `[Index]` throws, because it would read the whole table.
/// </summary>
public sealed record Query<T> where T : Entity
{
    static DocumentKind Kind => DocumentKind.Of(typeof(T));

    readonly Transaction tx;
    string Filter { get; init; } = "";
    string Order { get; init; } = "";
    bool IsDescending { get; init; }
    object?[] Values { get; init; } = [];

    internal Query(Transaction tx) => this.tx = tx;

    /// <summary>Keeps the entities that match a condition. The condition can compare members with values, use
    /// `values.Contains(member)` and `member.Contains(text)`, and combine these with &amp;&amp;, || and !.</summary>
    public Query<T> Where(Expression<Func<T, bool>> condition)
    {
        var sql = new SqlCondition(Kind, condition);
        return this with
        {
            Filter = $"{Filter}{(Filter == "" ? " WHERE" : " AND")} {sql.Text}",
            Values = [.. Values, .. sql.Values],
        };
    }

    /// <summary>Sorts the result. Further calls add lower sort levels. Entities that are equal on all levels are sorted
    /// by `Seq`, in the direction of the last call.</summary>
    public Query<T> OrderBy<TKey>(Expression<Func<T, TKey>> member) => Sorted(member, isDescending: false);
    public Query<T> OrderByDescending<TKey>(Expression<Func<T, TKey>> member) => Sorted(member, isDescending: true);

    public List<T> Page(long skip, int take)
    {
        var order = Order == "" ? "" : $" ORDER BY {Order}seq{(IsDescending ? " DESC" : "")}";
        var sql = $"SELECT seq, data FROM \"{Kind.Table}\"{Filter}{order} LIMIT ? OFFSET ?";
        if (Filter != "" || Order != "")
            tx.World.Store.DemandIndex(sql, isFiltered: Filter != "");
        return tx.Documents.Query<T>(Kind, sql, [.. Values, Math.Max(0, take), skip]);
    }

    public List<T> ToList() => Page(0, int.MaxValue);
    public T? FirstOrDefault() => Page(0, 1).FirstOrDefault();

    /// <summary>Returns only the keys, in no particular order. They are read from an index, without loading any
    /// documents.</summary>
    public List<long> Keys()
    {
        var sql = $"SELECT seq FROM \"{Kind.Table}\"{Filter}";
        if (Filter != "")
            tx.World.Store.DemandIndex(sql, isFiltered: true);
        return tx.Documents.Keys(Kind, sql, Values);
    }

    public bool Any() => Number($"SELECT EXISTS (SELECT 1 FROM \"{Kind.Table}\"{Filter})") != 0;
    public int Count() => (int)Number($"SELECT count(*) FROM \"{Kind.Table}\"{Filter}");

    long Number(string sql)
    {
        if (Filter != "")
            tx.World.Store.DemandIndex(sql, isFiltered: true);
        return tx.Documents.Number(Kind, sql, Values);
    }

    Query<T> Sorted(LambdaExpression member, bool isDescending) => this with
    {
        Order = $"{Order}{SqlCondition.Column(Kind, member)}{(isDescending ? " DESC" : "")}, ",
        IsDescending = isDescending,
    };
}
