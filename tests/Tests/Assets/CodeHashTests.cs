using System.Reflection;
using System.Reflection.Emit;
using System.Runtime.Loader;
using Larkfield.ContentBuilder;

namespace Larkfield.Tests.Assets;

public sealed class CodeHashTests
{
    // A number in the code of each method of a sample program. Changing it simulates a change of that method.
    sealed record Numbers(int Own = 1, int Called = 2, int Base = 3, int Overridden = 4, int Start = 5, int Apart = 6)
    {
        // Compiles a sample program. Each of its methods contains one of the numbers above.
        public Type Compile(Action<ILGenerator>? more = null)
        {
            var assembly = new PersistedAssemblyBuilder(new("Larkfield.Sample"), typeof(object).Assembly);
            var module = assembly.DefineDynamicModule("Sample");
            var tool = module.DefineType("Tool", TypeAttributes.Public);
            var used = tool.DefineField("used", typeof(int), FieldAttributes.Static | FieldAttributes.InitOnly);
            Write(tool.DefineTypeInitializer().GetILGenerator(), Start, il => il.Emit(OpCodes.Stsfld, used), OpCodes.Ret);
            var help = Define(tool, "Help", Called, MethodAttributes.Static);
            Define(tool, "Other", Apart, MethodAttributes.Static);

            var shape = module.DefineType("Shape", TypeAttributes.Public);
            var draw = Define(shape, "Draw", Base, MethodAttributes.Virtual);
            shape.DefineDefaultConstructor(MethodAttributes.Public);
            shape.CreateType();
            var circle = module.DefineType("Circle", TypeAttributes.Public, shape);
            Define(circle, "Draw", Overridden, MethodAttributes.Virtual);
            var make = circle.DefineDefaultConstructor(MethodAttributes.Public);

            var step = module.DefineType("Step", TypeAttributes.Public);
            Define(step, "Make", Own, MethodAttributes.Static, il =>
            {
                il.Emit(OpCodes.Call, help);
                il.Emit(OpCodes.Newobj, make);
                il.Emit(OpCodes.Callvirt, draw);
                il.Emit(OpCodes.Pop);
                il.Emit(OpCodes.Pop);
                more?.Invoke(il);
            });
            foreach (var type in (TypeBuilder[])[tool, circle, step])
                type.CreateType();
            var file = new MemoryStream();
            assembly.Save(file);
            file.Position = 0;
            return new AssemblyLoadContext(null, isCollectible: true).LoadFromStream(file).GetType("Step")!;
        }

        static MethodBuilder Define(TypeBuilder type, string name, int number, MethodAttributes attributes,
            Action<ILGenerator>? more = null)
        {
            var method = type.DefineMethod(name, MethodAttributes.Public | attributes, typeof(int), []);
            Write(method.GetILGenerator(), number, more, OpCodes.Ret);
            return method;
        }

        static void Write(ILGenerator il, int number, Action<ILGenerator>? more, OpCode end)
        {
            il.Emit(OpCodes.Ldc_I4, number);
            more?.Invoke(il);
            il.Emit(end);
        }
    }

    [Fact]
    public void A_step_counts_by_the_code_that_it_can_reach_and_no_other()
    {
        var hash = CodeHash.Of(new Numbers().Compile());
        Assert.Equal(hash, CodeHash.Of(new Numbers().Compile()));
        Assert.Equal(hash, CodeHash.Of(new Numbers(Apart: 60).Compile()));
        foreach (var changed in (Numbers[])[new(Own: 10), new(Called: 20), new(Base: 30), new(Overridden: 40), new(Start: 50)])
            Assert.NotEqual(hash, CodeHash.Of(changed.Compile()));
    }

    [Fact]
    public void A_step_that_finds_code_by_name_counts_by_all_code()
    {
        var find = typeof(Type).GetMethod(nameof(Type.GetType), [typeof(string)])!;
        Assert.Equal(CodeHash.Everything, CodeHash.Of(new Numbers().Compile(il =>
        {
            il.Emit(OpCodes.Ldstr, "Tool");
            il.Emit(OpCodes.Call, find);
            il.Emit(OpCodes.Pop);
        })));
    }

    // The content builder must be able to tell which code makes an asset. Otherwise, each change of the game would
    // remake all assets.
    [Fact]
    public void All_that_makes_assets_can_be_told_from_the_rest()
    {
        var steps = typeof(Generator).Assembly.GetTypes().Where(t => t.IsSubclassOf(typeof(Generator))).ToList();
        Assert.Contains(steps, s => s.Name == "ModelGenerator");
        steps.Add(typeof(Generator).Assembly.GetType("Larkfield.ContentBuilder.AtlasGenerator", throwOnError: true)!);
        Assert.All(steps, s => Assert.NotEqual(CodeHash.Everything, CodeHash.Of(s)));
    }
}
