/*
 * Lets MoonSharp scripts use C# objects through one descriptor per class. `Show` and `Convert`
 * wrap a value together with its descriptor; MoonSharp then calls `Index` when a script reads a
 * name and `SetIndex` when it writes one. A name that isn't a field or property becomes a
 * function, and only when the script calls it does `Call` look for a fitting overload.
 * Descriptors, members and methods are cached in plain dictionaries, so scripts must not run on
 * several threads at once.
 */
using System.Reflection;
using System.Runtime.CompilerServices;
using MoonSharp.Interpreter;
using MoonSharp.Interpreter.Interop;

namespace Larkfield;

public partial class MainDataManager
{
    /// <summary>Exposes the public fields, properties and methods of one class to scripts, but not those of derived
    /// classes. Any name that isn't a field or property is treated as a method; if there is no such method, only the
    /// call fails.</summary>
    public sealed class SimpleLUADes(Type t) : IUserDataDescriptor
    {
        /// <summary>
        /// Keyed by the exact class, so an object of a derived class needs its own registration.
        /// </summary>
        static readonly Dictionary<Type, SimpleLUADes> known = [];

        // Caches, so that the same object always has the same script value and its functions are created only once.
        static readonly ConditionalWeakTable<object, DynValue> shown = [];
        /// <summary>
        /// Keys are compared by reference and held weakly. A function refers back to its object,
        /// but in this kind of table that doesn't keep the object alive.
        /// </summary>
        static readonly ConditionalWeakTable<object, Dictionary<string, DynValue>> functions = [];

        /// <summary>
        /// A null value records that the name is no visible field or property, so the search isn't
        /// repeated.
        /// </summary>
        readonly Dictionary<string, LuaMember?> members = new(StringComparer.Ordinal);
        readonly Dictionary<string, LuaMethod[]> methods = new(StringComparer.Ordinal);

        public string Name { get; set; } = t.Name;
        public Type Type { get; set; } = t;

        internal static SimpleLUADes Register(Type t)
        {
            // Register a class before showing its objects: values already in `shown` keep the
            // descriptor they were made with.
            var descriptor = new SimpleLUADes(t);
            UserData.UnregisterType(t);   // removes an earlier registration, which would otherwise stay in effect
            UserData.RegisterType(descriptor);
            return known[t] = descriptor;
        }

        internal static SimpleLUADes? Find(Type t) => known.GetValueOrDefault(t);

        /// <summary>Converts a value for a script. Registers its class first if necessary.</summary>
        internal static DynValue Show(Script script, object? value)
        {
            // A class itself becomes a static value. Its members are then reached with a null
            // object, and `__new` calls its constructors.
            if (value is Type t)
                return UserData.CreateStatic(Find(t) ?? Register(t));
            // Numbers, texts, booleans and enums have other type codes and are left to MoonSharp.
            // Lists and arrays count as objects, so they reach the script as C# objects and not as
            // Lua tables.
            if (value is not (null or string) && Type.GetTypeCode(value.GetType()) == TypeCode.Object
                && Find(value.GetType()) == null)
                Register(value.GetType());
            return Convert(script, value);
        }

        /// <summary>
        /// Unlike `Show`, this registers nothing; values of unknown classes get MoonSharp's own
        /// conversion.
        /// </summary>
        internal static DynValue Convert(Script script, object? value)
        {
            if (value == null)
                return DynValue.Nil;
            if (Find(value.GetType()) is not { } descriptor)
                return DynValue.FromObject(script, value);
            // Each boxing of a struct creates a new object, so a cache by reference would never
            // find it again.
            if (descriptor.Type.IsValueType)
                return UserData.Create(value, descriptor);
            // Read-only, because the same script value is handed out again and again.
            if (!shown.TryGetValue(value, out var wrapped))
                shown.Add(value, wrapped = UserData.Create(value, descriptor).AsReadOnly());
            return wrapped;
        }

        /// <summary>
        /// Fields and properties win over methods of the same name. Returning null makes MoonSharp
        /// raise an error in the script, which here happens only for a key that isn't text.
        /// </summary>
        public DynValue? Index(Script script, object? obj, DynValue index, bool isDirectIndexing)
        {
            if (!IsName(index))
                return null;
            return Member(index.String) is { } member ? member.Get(script, obj) : Function(obj, index.String);
        }

        /// <summary>
        /// Returning false also raises a script error. Methods end up here too, so a script can't
        /// replace them.
        /// </summary>
        public bool SetIndex(Script script, object? obj, DynValue index, DynValue value, bool isDirectIndexing)
        {
            if (!IsName(index) || Member(index.String) is not { } member)
                return false;
            member.Set(obj, value);
            return true;
        }

        public DynValue? MetaIndex(Script script, object obj, string metaname) => null;
        public bool IsTypeCompatible(Type type, object obj) => type == Type;
        public string AsString(object? obj) => obj?.ToString() ?? "null";

        static bool IsName(DynValue index)
        {
            if (index.Type == DataType.String)
                return true;
            Log.Error("!!!" + index.Type);
            return false;
        }

        /// <summary>
        /// A hidden member is treated as missing, so its name is then tried as a method.
        /// </summary>
        LuaMember? Member(string name)
        {
            if (!members.TryGetValue(name, out var member))
                members[name] = member = MemberTable.Of(Type).Find(name) is { } found && !IsHidden(found.Info)
                    ? LuaMember.Of(found) : null;
            return member;
        }

        static bool IsHidden(MemberInfo member) => member.IsDefined(typeof(HiddenFromScriptsAttribute));

        DynValue Function(object? o, string name)
        {
            if (o is ValueType)
                return Make();
            // Functions of the class itself have no object, so they are kept under the descriptor.
            var made = functions.GetOrCreateValue(o ?? this);
            if (!made.TryGetValue(name, out var function))
                made[name] = function = Make();
            return function;

            // The object is bound when the name is read, so a script can store `object.name` in a
            // variable and call it later without passing the object.
            DynValue Make()
                => DynValue.NewCallback((context, arguments) => Call(context.GetScript(), o, name, arguments), name)
                    .AsReadOnly();
        }

        DynValue Call(Script script, object? o, string name, CallbackArguments arguments)
        {
            // calls of the form object:name(…) pass the object as the first argument
            var skip = arguments.IsMethodCall ? 1 : 0;
            // For `object:name(1, 2)`, Count is 3 and `given` is 2; for `object.name(1, 2)`, both
            // are 2.
            var given = arguments.Count - skip;
            // The first overload that accepts the arguments is called, even if a later one would
            // fit better. Scripts may also write `setActive` for `SetActive`.
            foreach (var method in Methods(name == "setActive" ? "SetActive" : name))
                if (method.Takes(arguments, skip))
                    return method.Call(this, script, o, arguments, skip);
            Log.Error($"XXX {Name} {name} {arguments.Count} gi={given} {(given > 0 ? arguments[skip].Type : DataType.Void)}");
            // The script carries on without a result, so the log entry is the only sign of a
            // failed call.
            return DynValue.Void;
        }

        LuaMethod[] Methods(string name)
        {
            // An unknown name is stored as an empty array, which leads `Call` to its error
            // message.
            if (!methods.TryGetValue(name, out var found))
                methods[name] = found = [.. (name == "__new"
                    ? Type.GetConstructors() : Type.GetMethods().Where(m => m.Name == name).Cast<MethodBase>())
                    .Where(m => !IsHidden(m) && LuaMethod.CanCall(m)).Select(m => new LuaMethod(m))];
            return found;
        }
    }
}
