using System.Collections;
using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using SQLitePCL;

namespace Larkfield;

/// <summary>The registry of type metadata. Each type's metadata is created on first use. Thread-safe.</summary>
public static class VLReflectMgr
{
    static readonly ConcurrentDictionary<Type, IVLRMeta> s_mts = new();

    public static IVLRMetaT<T> Get<T>() => Slot<T>.mt;

    public static IVLRMeta Get(Type type) => s_mts.GetOrAdd(type, static type =>
        (IVLRMeta)typeof(Slot<>).MakeGenericType(type).GetField(nameof(Slot<int>.mt))!.GetValue(null)!);

    static class Slot<T>
    {
        public static readonly IVLRMetaT<T> mt = (IVLRMetaT<T>)Create(typeof(T));
    }

    static readonly Dictionary<Type, IVLRMeta> scalars = new IVLRMeta[]
    {
        new Scalar<bool>(jt => jt.ParseBool(), (row, i) => raw.sqlite3_column_int(row, i) != 0),
        new Scalar<sbyte>(jt => (sbyte)jt.ParseInt(), (row, i) => (sbyte)raw.sqlite3_column_int(row, i)),
        new Scalar<short>(jt => (short)jt.ParseInt(), (row, i) => (short)raw.sqlite3_column_int(row, i)),
        new Scalar<int>(jt => jt.ParseInt(), raw.sqlite3_column_int),
        new Scalar<long>(jt => jt.ParseLong(), raw.sqlite3_column_int64),
        new Scalar<byte>(jt => (byte)jt.ParseInt(), (row, i) => (byte)raw.sqlite3_column_int(row, i)),
        new Scalar<ushort>(jt => (ushort)jt.ParseInt(), (row, i) => (ushort)raw.sqlite3_column_int(row, i)),
        new Scalar<uint>(jt => (uint)jt.ParseLong(), (row, i) => (uint)raw.sqlite3_column_int64(row, i)),
        new Scalar<ulong>(jt => (ulong)jt.ParseLong(), (row, i) => (ulong)raw.sqlite3_column_int64(row, i)),
        new Scalar<float>(jt => jt.ParseFloat(), (row, i) => (float)raw.sqlite3_column_double(row, i)),
        new Scalar<double>(jt => jt.ParseDouble(), raw.sqlite3_column_double),
        new Scalar<string>(jt => jt.ParseValueString(), SQLite3.ColumnStringNullCheck),
        new Scalar<byte[]>(jt => Convert.FromBase64String(jt.ParseString()!), SQLite3.ColumnBytesArrayNullCheck),
        new Scalar<DateTime>(jt => jt.ParseDateTime(), SQLite3.ColumnDateTime),
        new Scalar<UUID>(jt => jt.ParseString() is { } text ? new(text) : null, (_, _) => null),
    }.ToDictionary(meta => meta.GetType().GetGenericArguments()[0]);

    public static IVLRMeta Create(Type type)
    {
        if (scalars.TryGetValue(type, out var scalar))
            return scalar;
        if (type.IsEnum)
            return Make(typeof(EnumMeta<,>), type, Enum.GetUnderlyingType(type));
        if (type.IsSZArray)
            return Make(typeof(MetaArray<>), type.GetElementType()!);
        if (VLJsonBase.GetDictionaryKeyType(type) is { } key && (key == typeof(string) || key == typeof(int)))
            return Make(typeof(MetaDictionary<,,>), type, key, VLJsonBase.GetDictionaryValueType(type)!);
        if (VLJsonBase.GetListElementType(type) is { } element)
            return Make(typeof(MetaCollection<,>), type, element);
        var known = !type.IsPrimitive && !type.IsInterface && !type.IsPointer && !typeof(IEnumerable).IsAssignableFrom(type);
        return Make(known ? typeof(VLRG_C<>) : typeof(MetaNotImpl<>), type);
    }

    static IVLRMeta Make(Type kind, params Type[] arguments)
        => (IVLRMeta)Activator.CreateInstance(kind.MakeGenericType(arguments))!;

    sealed class Scalar<T>(Func<JsonToken, T?> fromJson, Func<sqlite3_stmt, int, T?> fromSQLite) : VLRF_T<T>
    {
        public override T? NewInstanceT() => default;
        public override T? FromJsonT(JsonToken jt) => fromJson(jt);
        public override T? FromSQLiteT(sqlite3_stmt statement, int index) => fromSQLite(statement, index);
    }

    // The metadata of an enumeration. JSON and database columns store its values as numbers.
    sealed class EnumMeta<T, N> : VLRF_T<T> where T : struct where N : struct
    {
        public override T FromJsonT(JsonToken jt) => Unsafe.BitCast<N, T>(Get<N>().FromJsonT(jt));
        public override T FromSQLiteT(sqlite3_stmt statement, int index)
            => Unsafe.BitCast<N, T>(Get<N>().FromSQLiteT(statement, index));
    }

    sealed class MetaArray<E> : VLRF_T<E?[]>
    {
        public override E?[] NewInstanceT() => [];
        public override E?[]? FromJsonT(JsonToken jt) => jt.ParseCollectionDirectE<List<E?>, E>(Get<E>().FromJsonT)?.ToArray();
    }

    sealed class MetaCollection<C, E> : VLRF_T<C> where C : IList<E?>
    {
        public override C? FromJsonT(JsonToken jt) => jt.ParseCollectionDirectE<C, E>(Get<E>().FromJsonT);
    }

    sealed class MetaDictionary<D, K, V> : VLRF_T<D> where D : IDictionary<K, V?>
    {
        public override D? FromJsonT(JsonToken jt) => jt.ParseDicDirectV<D, K, V>(Get<V>().FromJsonT);
    }

    sealed class MetaNotImpl<T> : VLRF_T<T>
    {
        public override T? FromJsonT(JsonToken jt)
        {
            Log.Error($"{typeof(T)} can't be read from JSON.");
            jt.SkipElement();
            return default;
        }
    }
}
