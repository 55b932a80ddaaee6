namespace Larkfield.Tests.Core;

public class FormulaTests
{
    [Theory]
    [InlineData("", 0)]
    [InlineData(")", 0)]
    [InlineData("()", 0)]
    [InlineData("1+2*3", 7)]
    [InlineData("2^3^2", 64)]
    [InlineData("10-4-3", 3)]
    [InlineData("-2^2", 4)]
    [InlineData("2*-3", -6)]
    [InlineData("+4", 4)]
    [InlineData("7/2", 3.5)]
    [InlineData("1.25*2", 2.5)]
    [InlineData("7%3", 1)]
    [InlineData("7.5%2", 0)]
    [InlineData("6.5%4", 2)]
    [InlineData("-7%3", -1)]
    [InlineData("7%0.5", 0)]
    [InlineData("-9999999999%-1", 0)]
    [InlineData("0.5=0.9", 1)]
    [InlineData("1!=2", 1)]
    [InlineData("1.9>1.1", 0)]
    [InlineData("2>=2.5", 1)]
    [InlineData("-0.5<0", 1)]
    [InlineData("1<=0", 0)]
    [InlineData("1&0.5|1", 1)]
    [InlineData("!0", 0)]
    [InlineData("!3", 1)]
    [InlineData("!0.5", 0)]
    [InlineData("IF(0.9,2,3)", 3)]
    [InlineData("IF(1,2,A)", 2)]
    [InlineData("ABS(-2.5)", 2.5)]
    [InlineData("MIN(3,1,2)", 1)]
    [InlineData("MAX(3,\t1,\n5,)", 5)]
    [InlineData("1)+5", 1)]
    [InlineData("1,2", 1)]
    [InlineData("A+1", 0)]
    [InlineData("LOOKUP(A,1)", 0)]
    [InlineData("1/0", float.PositiveInfinity)]
    [InlineData("0/0", float.NaN)]
    public void Values(string formula, float value) => Cultures.Each(() =>
    {
        Assert.Equal(value, new VLExpression(formula).Eval());
        Assert.Equal(value, new VLExpression(formula).Bind(_ => null).Eval());
    });

    [Theory]
    [InlineData("MAX(1)", "max: invalid arguments")]
    [InlineData("IF(1,2)", "if: invalid arguments")]
    [InlineData("LOOKUP()", "LOOKUP: invalid arguments")]
    [InlineData("MAX 1", "max: '(' expected")]
    [InlineData("MAX(1", "max: ')' expected")]
    [InlineData("max(1,2)", "VLExpression+TokenParenthesisOpen is Invalid")]
    [InlineData("1 2", "VLExpression+TokenValue is Invalid")]
    [InlineData("1e5", "VLExpression+TokenVariable is Invalid")]
    [InlineData("1+", "need operand")]
    [InlineData("-", "need operand")]
    [InlineData("(!)", "need operand")]
    [InlineData("()+1", "need operand")]
    [InlineData("1+()", "need operand")]
    [InlineData("ABS(())", "need operand")]
    [InlineData("(1", ") expected")]
    [InlineData("(1,2)", ") expected")]
    [InlineData("*3", "illegalVLExpression+TokenOpMultiply")]
    [InlineData("1==2", "illegalVLExpression+TokenOpEqual")]
    [InlineData("#", "Unknwn char: #")]
    [InlineData("_A", "Unknwn char: _")]
    public void Texts_that_are_no_formula(string formula, string message)
        => Cultures.Each(() => Assert.Equal(message, Assert.Throws<VLExParseError>(() => new VLExpression(formula)).Message));

    [Fact]
    public void A_number_with_two_points_endless_nesting_and_endless_chains_are_refused()
    {
        Assert.Throws<FormatException>(() => new VLExpression("1.2.3"));
        Assert.Throws<VLExParseError>(() => new VLExpression(new string('(', 1_000_000)));
        Assert.Throws<VLExParseError>(() => new VLExpression("1" + string.Concat(Enumerable.Repeat("+1", 100_000))));
        var chain = string.Concat(Enumerable.Repeat("+1", 1500));
        Assert.Throws<VLExParseError>(() => new VLExpression($"(1{chain}){chain}"));
    }

    [Fact]
    public void Whole_numbers_of_a_value()
    {
        Assert.Equal(1500, new VLExpression("1.5").EvalToMiliInt());
        Assert.Equal(-3, new VLExpression("-2.5").EvalToInt());
        Assert.Equal(int.MaxValue, new VLExpression("1/0").EvalToInt());
        Assert.Equal(0, new VLExpression("0/0").EvalToInt());
        Assert.False(new VLExpression("0.9").EvalTrue());
    }

    [Fact]
    public void The_original_value_is_known_as_ori()
    {
        Assert.Equal(6, new VLExpression("ori*2").EvalWithOri(3));
        Assert.Equal(0, new VLExpression("ori+LEVEL").EvalWithOri(3));
        var inner = new VLExpression("ori*10");
        var outer = new VLExpression("ori+LIVE+ori").Bind(Names(("LIVE", VLExpression.BindVariable(() => inner.EvalWithOri(5)))));
        Assert.Equal(52, outer.EvalToIntWithOri(1));
    }

    [Fact]
    public void Binding_folds_what_is_constant_and_keeps_what_is_not()
    {
        var five = Names(("LEVEL", VLExpression.BindConstant(5)), ("공격력", VLExpression.BindConstant(7)));
        Assert.Equal(11, Assert.IsType<VLExpression.CValue>(new VLExpression("LEVEL*2+1").Bind(five).node).value);
        Assert.Equal(7, new VLExpression("공격력", five).Eval());
        Assert.Equal(5, new VLExpression("LEVEL").Eval(five));

        var formula = new VLExpression("IF(A,-t.HP,MAX(A_B,2))");
        Assert.Same(formula.node, formula.Bind(five).node);
        var power = 1f;
        var live = new VLExpression("POWER*LEVEL").Bind(five).Bind(Names(("POWER", VLExpression.BindVariable(() => power))));
        power = 3;
        Assert.Equal(15, live.Eval());
        Assert.Equal(9, new VLExpression("X*X").BindSingle("X", new VLExpression("1+2")).Eval());
    }

    [Theory]
    [InlineData("A+B*A", "A B A")]
    [InlineData("LOOKUP(T,I)", "I")]
    [InlineData("IF(A,-B,3)", "A B")]
    public void Variables_left(string formula, string names)
        => Assert.Equal(names,
            string.Join(' ', new VLExpression(formula).getUnbound().Cast<VLExpression.NodeVariable>().Select(v => v.name)));

    [Fact]
    public void A_blank_text_has_its_default()
    {
        Assert.Equal(7, new VLExpression(" \n", 7).Eval());
        Assert.Equal(7, new VLExpression(null, 7).Eval());
        Assert.Equal(2, new VLExpression(" 2 ", 7).Eval());
        Assert.Null(VLExpression.MakeNullable(" "));
        Assert.Equal(2, VLExpression.MakeNullable("2")!.Eval());
    }

    [Fact]
    public void Tables_are_looked_up_by_the_floor_of_the_index()
    {
        var table = Names(("T", new Table()), ("I", VLExpression.BindConstant(1.9f)));
        // The table's value is 11.5. `LOOKUP` drops the fraction, unless `Bind` has already replaced it by the value.
        Assert.Equal(11, new VLExpression("LOOKUP(T,I)").Eval(table));
        Assert.Equal(11.5f, new VLExpression("LOOKUP(T,I)").Bind(table).Eval());
        Assert.Equal(12, new VLExpression("LOOKUP(T,ori)").Bind(table).EvalWithOri(2));
    }

    sealed class Table : IVLExpressionNode, ILookupTable
    {
        public IVLExpressionNode Lookup(int index) => new VLExpression.CValue(index + 10.5f);
        public float Eval(keyFinder_t? finder) => throw new InvalidOperationException("a table has no value");
        public IVLExpressionNode Bind(keyFinder_t? finder) => this;
        public IEnumerable<IVLExpressionNode> getUnbound() => [];
    }

    [Theory]
    [InlineData("알림", "알림")]
    [InlineData("HP {A}", "HP 1235")]
    [InlineData("{(f1)B}%", "12.3%")]
    [InlineData("{(f2)B} / {(f2)C}", "12.25 / 0.5")]
    [InlineData("{(f2)D}", "3")]
    [InlineData("{(f3)E}", "3")]
    [InlineData("{D} and {X}", "3 and 0")]
    [InlineData("100} {D}", "100} 3")]
    [InlineData("{-C/2}", "0")]
    [InlineData("{2^24}", "16777216")]
    public void Texts_with_formulas(string source, string shown) => Cultures.Each(() =>
    {
        var values = new Dictionary<string, float> { ["A"] = 1234.5f, ["B"] = 12.25f, ["C"] = 0.5f, ["D"] = 3, ["E"] = 2.7f };
        var text = new VLStringWithExpression(source);
        Assert.Equal(shown,
            text.Bind(name => values.TryGetValue(name, out var v) ? VLExpression.BindConstant(v) : null).ToString());
    });

    [Theory]
    [InlineData("HP {1+", "Bad HP {1+")]
    [InlineData("HP {", "Bad HP {")]
    [InlineData("HP {(f1", "Bad HP {(f1")]
    [InlineData("HP {(f1)", "Bad HP {(f1)")]
    [InlineData("{}x}", "Unknwn char: }")]
    public void Texts_with_a_broken_formula(string source, string message)
        => Assert.Equal(message, Assert.Throws<VLExParseError>(() => new VLStringWithExpression(source)).Message);

    static keyFinder_t Names(params (string Name, IVLExpressionNode Node)[] known)
        => name => known.FirstOrDefault(k => k.Name == name).Node;
}
