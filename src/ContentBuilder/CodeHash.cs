using System.Reflection;
using System.Reflection.Emit;
using System.Text;

namespace Larkfield.ContentBuilder;

/// <summary>
/// Hashes all code of this repository that a build step can reach. A result that is cached with this hash is made again
/// when some of that code changes, but not when other code does. Nobody has to list what a step uses.
///
/// Some code can't be followed: code that finds types or members by name, or reads static fields that other code may
/// set. A step that contains such code gets the hash of all code. `TypeTable` is exempt, because steps that use it
/// include its answers in their `Inputs`.
/// </summary>
static class CodeHash
{
    const BindingFlags Own = BindingFlags.DeclaredOnly | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static
        | BindingFlags.Instance;

    static readonly Lazy<string> packages = new(()
        => Environment.Version + File.ReadAllText(Path.ChangeExtension(typeof(CodeHash).Assembly.Location, ".deps.json")));

    static readonly Lazy<string> everything = new(() =>
    {
        var found = new HashSet<Assembly>();
        Add(typeof(CodeHash).Assembly);
        return Cache.Hash([packages.Value, .. found.Select(a => a.ManifestModule.ModuleVersionId.ToString()).Order()]);

        void Add(Assembly assembly)
        {
            if (found.Add(assembly))
                foreach (var name in assembly.GetReferencedAssemblies().Where(n => IsOurs(n.Name)))
                    Add(Assembly.Load(name));
        }
    });

    /// <summary>The hash of all code in this project and in the projects that it references. Results cached with this
    /// hash are made again when any of that code changes.</summary>
    public static string Everything => everything.Value;

    /// <summary>Returns the hash of all code that a method can reach. For a class, that includes all its methods and
    /// its base classes.</summary>
    public static string Of(MemberInfo step)
        => new Walk().Run(step) is { } lines ? Cache.Hash([packages.Value, .. lines]) : Everything;

    static bool IsOurs(string? assembly) => assembly != null && assembly.StartsWith("Larkfield.", StringComparison.Ordinal);

    // Follows calls from method to method. When it finds that a class is instantiated, it also follows the methods that
    // may be called through a base class or an interface.
    sealed class Walk
    {
        static readonly Dictionary<short, OpCode> codes = typeof(OpCodes).GetFields().Select(f => (OpCode)f.GetValue(null)!)
            .ToDictionary(o => o.Value);

        readonly HashSet<MethodBase> methods = [];
        readonly HashSet<Type> types = [], instantiated = [];
        readonly Stack<MethodBase> open = [];
        readonly StringBuilder text = new();
        bool isIncomplete;

        // Finds all methods and types that `step` uses, directly or indirectly. Returns a text with the content of each
        // one, for hashing. Returns null if the search is incomplete, because some code finds types or members by name.
        public IEnumerable<string>? Run(MemberInfo step)
        {
            if (step is MethodBase method)
                Visit(method);
            for (var type = step as Type; type != null && IsOurs(type.Assembly.GetName().Name); type = type.BaseType)
                foreach (var member in type.GetMembers(Own).OfType<MethodBase>())
                    Visit(member);
            var lines = new List<string>();
            while (!isIncomplete && open.TryPop(out var next))
                lines.Add(Read(next));
            return isIncomplete ? null : lines.Concat(types.Select(Describe)).Order(StringComparer.Ordinal);
        }

        void Visit(MethodBase method)
        {
            foreach (var argument in method.IsGenericMethod ? method.GetGenericArguments() : [])
                Visit(argument, isInstantiated: true);
            if (method.DeclaringType is not { IsArray: false } type)
                return;
            Visit(type, isInstantiated: method is ConstructorInfo { IsStatic: false });
            if (!IsFollowed(type))
            {
                isIncomplete |= FindsByName(type, method.Name);
                return;
            }
            // Read a generic method only once, whatever its type arguments are.
            var definition = method.Module.ResolveMethod(method.MetadataToken)!;
            if (methods.Add(definition))
            {
                open.Push(definition);
                VisitStart(type);
            }
        }

        void VisitStart(Type type)
        {
            if (type.TypeInitializer is { } start)
                Visit(start);
        }

        void Visit(Type type, bool isInstantiated)
        {
            while (type.HasElementType)
                type = type.GetElementType()!;
            if (type.IsGenericParameter || type.IsFunctionPointer)
                return;
            foreach (var argument in type.GetGenericArguments())
                if (!argument.IsGenericParameter)
                    Visit(argument, isInstantiated);
            if (type.IsGenericType)
                type = type.GetGenericTypeDefinition();
            if (!IsFollowed(type))
                return;
            types.Add(type);
            if ((isInstantiated || type.IsValueType) && instantiated.Add(type))
                foreach (var method in type.GetMethods(Own))
                    // Also visit static methods if the type has interfaces, because they can implement interface
                    // members.
                    if (method.IsVirtual || method.IsStatic && type.GetInterfaces().Length > 0)
                        Visit(method);
        }

        static bool IsFollowed(Type type)
            => IsOurs(type.Assembly.GetName().Name) && type != typeof(Cache) && type != typeof(Engine.TypeTable);

        // Whether the compiler generated the member, for example to cache a delegate. No other code sets such fields.
        static bool IsOfCompiler(MemberInfo member) => member.Name.StartsWith("<>", StringComparison.Ordinal);

        static bool FindsByName(Type type, string method)
            => (type == typeof(Type) || type == typeof(Activator)
                || type.Name.EndsWith("Serializer", StringComparison.Ordinal) || type.Namespace == "System.Reflection")
                && method is not ("get_Name" or "GetTypeFromHandle" or "op_Equality" or "op_Inequality"
                    or "IsAssignableFrom" or "IsInstanceOfType");

        // Returns a type's fields and the values of its constants as text, which becomes part of the code's hash.
        static string Describe(Type type)
            => $"{type} {(type.IsValueType ? string.Join(' ', type.CustomAttributes) : "")} {string.Join(' ', type.GetFields(Own).Select(f => f.IsLiteral ? $"{f}={f.GetRawConstantValue()}" : f.ToString()))}";

        string Read(MethodBase method)
        {
            text.Clear().Append(method.DeclaringType).Append(' ').Append(method);
            if (method.GetMethodBody() is not { } body)
                return text.ToString();
            foreach (var local in body.LocalVariables)
                text.Append(' ').Append(local);
            foreach (var clause in body.ExceptionHandlingClauses)
                text.Append(' ').Append(clause);
            var (module, code) = (method.Module, body.GetILAsByteArray()!);
            var ofType = method.DeclaringType!.GetGenericArguments();
            var ofMethod = method.IsGenericMethod ? method.GetGenericArguments() : null;
            for (var at = 0; at < code.Length;)
            {
                var operation = codes[code[at] == 0xFE ? (short)(0xFE00 | code[at + 1]) : code[at]];
                at += operation.Size;
                text.Append('\n').Append(operation.Name).Append(' ');
                var length = LengthOf(operation.OperandType, code, at);
                if (operation.OperandType == OperandType.InlineString)
                    text.Append(module.ResolveString(BitConverter.ToInt32(code, at)));
                else if (operation.OperandType is OperandType.InlineMethod or OperandType.InlineField
                    or OperandType.InlineType or OperandType.InlineTok)
                    AddMember(module.ResolveMember(BitConverter.ToInt32(code, at), ofType, ofMethod)!, operation);
                else
                    text.Append(Convert.ToHexString(code, at, length));
                at += length;
            }
            return text.ToString();
        }

        static int LengthOf(OperandType operand, byte[] code, int at) => operand switch
        {
            OperandType.InlineNone => 0,
            OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
            OperandType.InlineVar => 2,
            OperandType.InlineI8 or OperandType.InlineR => 8,
            OperandType.InlineSwitch => 4 + 4 * BitConverter.ToInt32(code, at),
            _ => 4,
        };

        void AddMember(MemberInfo member, OpCode operation)
        {
            text.Append(member.DeclaringType).Append(' ').Append(member);
            if (member is MethodBase method)
                Visit(method);
            else if (member is Type type)
                Visit(type, isInstantiated: operation != OpCodes.Castclass && operation != OpCodes.Isinst
                    && operation != OpCodes.Ldtoken);
            else if (member is FieldInfo { DeclaringType: { } owner } field)
            {
                Visit(owner, isInstantiated: false);
                if (field.IsStatic && IsFollowed(owner))
                    VisitStart(owner);
                isIncomplete |= operation == OpCodes.Ldsfld && IsFollowed(owner) && !field.IsInitOnly && !IsOfCompiler(owner)
                    && !IsOfCompiler(field);
            }
        }
    }
}
