using SQLitePCL;

namespace Larkfield;

/// <summary>The metadata of a type: creates its values, reads them from JSON or a database column, and accesses their
/// fields by name.</summary>
public interface IVLRMeta
{
    object? NewInstance();
    object? FromJson(JsonToken jt);
    object? FromSQLite(sqlite3_stmt statement, int index);
    IVLRFld_Meta? GetFieldMeta(string fieldName);
}

public interface IVLRMetaT<T> : IVLRMeta
{
    T? NewInstanceT();
    T? FromJsonT(JsonToken jt);

    /// <summary>Reads a column of the current row. Returns `default` for types that can't be stored in a
    /// column.</summary>
    T? FromSQLiteT(sqlite3_stmt statement, int index);

    IVLRFld_MetaT<T>? GetFieldMetaT(string fieldName);
}

/// <summary>Gets and sets one field of an object.</summary>
public interface IVLRFld_Meta
{
    void SetAsObject(object o, object? v);
    object? GetAsObject(object o);
    object SetFromJson(object o, JsonToken jt);
}

/// <summary>Sets one or more fields of a record from a column of the current row.</summary>
public interface ISQLiteMemberSetter<T>
{
    void SetFromStatement(T o, sqlite3_stmt statement, int index);
}

public interface IVLRFld_MetaT<T> : IVLRFld_Meta, ISQLiteMemberSetter<T>
{
    T SetFromJsonT(T o, JsonToken jt);
}

public interface IVLRFld_MetaV<T, V> : IVLRFld_MetaT<T>
{
    T SetValue(T o, V v);
    V GetValue(T o);
}

/// <summary>The base class for type metadata. Types that can be read from a database column override `FromSQLiteT`, and
/// types with fields override `GetFieldMetaT`.</summary>
public abstract class VLRF_T<T> : IVLRMetaT<T>
{
    public virtual T? NewInstanceT() => Activator.CreateInstance<T>();
    public abstract T? FromJsonT(JsonToken jt);
    public virtual T? FromSQLiteT(sqlite3_stmt statement, int index) => default;
    public virtual IVLRFld_MetaT<T>? GetFieldMetaT(string fieldName) => null;

    public object? NewInstance() => NewInstanceT();
    public object? FromJson(JsonToken jt) => FromJsonT(jt);
    public object? FromSQLite(sqlite3_stmt statement, int index) => FromSQLiteT(statement, index);
    public IVLRFld_Meta? GetFieldMeta(string fieldName) => GetFieldMetaT(fieldName);
}
