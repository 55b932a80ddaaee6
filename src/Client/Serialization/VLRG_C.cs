using System.Reflection;
using SQLitePCL;

namespace Larkfield;

/// <summary>The meta of a record: makes one and reaches its fields by their exact names.</summary>
public sealed class VLRG_C<T> : VLRF_T<T>
{
    static readonly Dictionary<string, IVLRFld_MetaT<T>> fields = Accessors();

    /// <summary>The fields that a table's columns or a reply's keys fill, in their order.
    /// The client's own fields are not among them, though GetFieldMetaT knows them as well.</summary>
    public static readonly IReadOnlyDictionary<string, IVLRFld_MetaT<T>> flds
        = RkTypes.MapFields(typeof(T)).ToDictionary(field => field.Name, field => fields[field.Name]);

    public override IVLRFld_MetaT<T>? GetFieldMetaT(string fieldName) => fields.GetValueOrDefault(fieldName);

    public override T? FromJsonT(JsonToken jt) => jt.ParseClassDirectT(this);

    static Dictionary<string, IVLRFld_MetaT<T>> Accessors()
    {
        var accessors = new Dictionary<string, IVLRFld_MetaT<T>>();
        foreach (var field in typeof(T).GetFields(BindingFlags.Public | BindingFlags.Instance))
        {
            var kind = typeof(VLRFld_MetaV<>).MakeGenericType(typeof(T), field.FieldType);
            // The type's own fields come first, and hide inherited ones.
            accessors.TryAdd(field.Name, (IVLRFld_MetaT<T>)Activator.CreateInstance(kind, MemberTable.Of(field))!);
        }
        return accessors;
    }

    sealed class VLRFld_MetaV<V>(FieldMember<V?> field) : IVLRFld_MetaV<T, V?>
    {
        IVLRMetaT<V>? meta;   // asked for late: a record may hold its own type

        IVLRMetaT<V> Meta => meta ??= VLReflectMgr.Get<V>();

        public V? GetValue(T o) => field.Ref(o);

        public T SetValue(T o, V? v)
        {
            object owner = o!;
            field.Ref(owner) = v;
            return (T)owner;
        }

        public T SetFromJsonT(T o, JsonToken jt) => SetValue(o, Meta.FromJsonT(jt));

        public void SetFromStatement(T o, sqlite3_stmt statement, int index)
        {
            var value = Meta.FromSQLiteT(statement, index);
            field.Ref(o) = value;
        }

        public object? GetAsObject(object o) => field.Get(o);
        public void SetAsObject(object o, object? v) => field.Set(o, v);
        public object SetFromJson(object o, JsonToken jt) => SetFromJsonT((T)o, jt)!;
    }
}
