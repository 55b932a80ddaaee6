using System.Reflection;
using SQLitePCL;

namespace Larkfield;

/// <summary>The metadata of a record type: creates records and accesses their fields by exact name.</summary>
public sealed class VLRG_C<T> : VLRF_T<T>
{
    static readonly Dictionary<string, IVLRFld_MetaT<T>> fields = Accessors();

    /// <summary>The fields that are filled from table columns or server replies, in order. Excludes fields that only
    /// the client uses; `GetFieldMetaT` finds those, too.</summary>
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
            // A type's own fields come first, so they hide inherited ones with the same name.
            accessors.TryAdd(field.Name, (IVLRFld_MetaT<T>)Activator.CreateInstance(kind, MemberTable.Of(field))!);
        }
        return accessors;
    }

    sealed class VLRFld_MetaV<V>(FieldMember<V?> field) : IVLRFld_MetaV<T, V?>
    {
        IVLRMetaT<V>? meta;   // only set at first use, because a record type may contain itself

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
