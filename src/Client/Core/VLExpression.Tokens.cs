using System.Collections.Frozen;

namespace Larkfield;

/// <summary>The tokens of the formula language: operators and functions.</summary>
public partial class VLExpression
{
    public interface IToken;

    /// <summary>A token with which a value in a formula can begin, such as a function or a bracket.</summary>
    public interface ITokenOperandable : IToken
    {
        /// <summary>Reads the part of the formula that begins with this token, such as a function with its arguments.
        /// Returns null for empty brackets.</summary>
        IVLExpressionNode? MakeNode(TokenReader reader);
    }

    /// <summary>An operator between two operands. In a formula, operators with a higher `priority` are evaluated
    /// first.</summary>
    public interface ITokenOpBinaryPriority
    {
        int priority { get; }
    }

    public interface ITokenOpBinaryCreateor
    {
        IVLExpressionNode Create(IVLExpressionNode a, IVLExpressionNode b);
    }

    public interface ITokenOpBinary : IToken, ITokenOpBinaryPriority, ITokenOpBinaryCreateor;
    public interface ITokenOpUnary : ITokenOperandable;

    public abstract class TokenOpBinary(int priority, Func<float, float, float> op) : ITokenOpBinary
    {
        public int priority { get; } = priority;
        public IVLExpressionNode Create(IVLExpressionNode a, IVLExpressionNode b) => new NodeBinaryOp(a, b, op);
    }

    public abstract class TokenOpVeryLow(Func<float, float, float> op) : TokenOpBinary(0, op);
    public abstract class TokenOpLow(Func<float, float, float> op) : TokenOpBinary(1, op);
    public abstract class TokenOpMedium(Func<float, float, float> op) : TokenOpBinary(2, op);
    public abstract class TokenOpHigh(Func<float, float, float> op) : TokenOpBinary(3, op);
    public abstract class TokenOpVeryHigh(Func<float, float, float> op) : TokenOpBinary(4, op);

    public sealed class TokenOpCurstom(int priority) : ITokenOpBinaryPriority
    {
        public int priority { get; } = priority;
    }

    public sealed class TokenOpMultiply() : TokenOpHigh((x, y) => x * y);
    public sealed class TokenOpDivide() : TokenOpHigh((x, y) => x / y);
    public sealed class TokenOpMod() : TokenOpHigh(Mod);
    public sealed class TokenOpPow() : TokenOpVeryHigh((x, y) => (float)Math.Pow(x, y));
    public sealed class TokenOpEqual() : TokenOpVeryLow((x, y) => Truth(Floor(x) == Floor(y)));
    public sealed class TokenOpNotEqual() : TokenOpVeryLow((x, y) => Truth(Floor(x) != Floor(y)));
    public sealed class TokenOpLess() : TokenOpVeryLow((x, y) => Truth(Floor(x) < Floor(y)));
    public sealed class TokenOpLessOrEqual() : TokenOpVeryLow((x, y) => Truth(Floor(x) <= Floor(y)));
    public sealed class TokenOpGreater() : TokenOpVeryLow((x, y) => Truth(Floor(x) > Floor(y)));
    public sealed class TokenOpGreaterOrEqual() : TokenOpVeryLow((x, y) => Truth(Floor(x) >= Floor(y)));
    public sealed class TokenOpAnd() : TokenOpVeryLow((x, y) => Truth(Floor(x) != 0 && Floor(y) != 0));
    public sealed class TokenOpOr() : TokenOpVeryLow((x, y) => Truth(Floor(x) != 0 || Floor(y) != 0));

    public sealed class TokenOpPlus() : TokenOpLow((x, y) => x + y), ITokenOpUnary
    {
        public IVLExpressionNode MakeNode(TokenReader reader) => ParseOperand(reader, s_opLast);
    }

    public sealed class TokenOpMinus() : TokenOpLow((x, y) => x - y), ITokenOpUnary
    {
        public IVLExpressionNode MakeNode(TokenReader reader) => new NodeUnaryOp(ParseOperand(reader, s_opLast), x => -x);
    }

    public sealed class TokenOpNot : ITokenOpUnary
    {
        public IVLExpressionNode MakeNode(TokenReader reader)
            => new NodeUnaryOp(ParseOperand(reader, s_opLast), x => Truth(Floor(x) != 0));
    }

    public sealed class TokenValue(float value) : ITokenOperandable
    {
        public readonly float value = value;
        public IVLExpressionNode MakeNode(TokenReader reader) => new CValue(value);
    }

    public sealed class TokenVariable(string value) : ITokenOperandable
    {
        public readonly string value = value;
        public IVLExpressionNode MakeNode(TokenReader reader) => new NodeVariable(value);
    }

    public sealed class TokenParenthesisOpen : ITokenOperandable
    {
        public IVLExpressionNode? MakeNode(TokenReader reader)
        {
            var content = ParseToken(reader, s_opFirst);
            return reader.Read() is TokenParenthesisClose ? content : throw new VLExParseError(") expected");
        }
    }

    public sealed class TokenParenthesisClose : IToken;
    public sealed class TokenComma : IToken;

    /// <summary>A function name, followed by arguments in brackets.</summary>
    public abstract class TokenKeyword : ITokenOperandable
    {
        public virtual IVLExpressionNode MakeNode(TokenReader reader)
        {
            if (reader.Read() is not TokenParenthesisOpen) throw new VLExParseError($"{name}: '(' expected");
            return Create(ReadArguments(reader));
        }

        public abstract IVLExpressionNode Create(List<IVLExpressionNode> nodes);
        public abstract string name { get; }

        protected void Check(bool countFits)
        {
            if (!countFits) throw new VLExParseError($"{name}: invalid arguments");
        }

        List<IVLExpressionNode> ReadArguments(TokenReader reader)
        {
            var nodes = new List<IVLExpressionNode>();
            while (true)
            {
                var token = reader.Read();
                if (token is TokenParenthesisClose) return nodes;
                if (token != null)
                {
                    reader.Push(token);
                    nodes.Add(ParseOperand(reader, s_opFirst));
                    token = reader.Read();
                }
                if (token is TokenParenthesisClose) return nodes;
                if (token is not TokenComma) throw new VLExParseError($"{name}: ')' expected");
            }
        }
    }

    public sealed class TokenKeywordIf : TokenKeyword
    {
        public override string name => "if";

        public override IVLExpressionNode Create(List<IVLExpressionNode> nodes)
        {
            Check(nodes.Count == 3);
            return new NodeMultipleOp([.. nodes],
                (finder, n) => Floor(n[0].Eval(finder)) != 0 ? n[1].Eval(finder) : n[2].Eval(finder));
        }
    }

    public sealed class TokenKeywordAbs : TokenKeyword
    {
        public override string name => "abs";

        public override IVLExpressionNode Create(List<IVLExpressionNode> nodes)
        {
            Check(nodes.Count == 1);
            return new NodeMultipleOp([.. nodes], (finder, n) => MathF.Abs(n[0].Eval(finder)));
        }
    }

    public sealed class TokenKeywordMax : TokenKeyword
    {
        public override string name => "max";

        public override IVLExpressionNode Create(List<IVLExpressionNode> nodes)
        {
            Check(nodes.Count >= 2);
            return new NodeMultipleOp([.. nodes], (finder, n) => Pick(finder, n, (best, next) => best > next));
        }
    }

    public sealed class TokenKeywordMin : TokenKeyword
    {
        public override string name => "min";

        public override IVLExpressionNode Create(List<IVLExpressionNode> nodes)
        {
            Check(nodes.Count >= 2);
            return new NodeMultipleOp([.. nodes], (finder, n) => Pick(finder, n, (best, next) => best < next));
        }
    }

    public sealed class TokenKeywordsLookup : TokenKeyword
    {
        public override string name => "LOOKUP";

        public override IVLExpressionNode Create(List<IVLExpressionNode> nodes)
        {
            Check(nodes.Count == 2);
            return new NodeLookup(nodes[0], nodes[1]);
        }
    }

    static readonly FrozenDictionary<string, TokenKeyword> keywords = new Dictionary<string, TokenKeyword>
    {
        ["IF"] = new TokenKeywordIf(),
        ["ABS"] = new TokenKeywordAbs(),
        ["MAX"] = new TokenKeywordMax(),
        ["MIN"] = new TokenKeywordMin(),
        ["LOOKUP"] = new TokenKeywordsLookup(),
    }.ToFrozenDictionary();

    // Passed to the parser as the preceding operator. After `s_opFirst` it reads the whole formula, after `s_opLast`
    // only one operand.
    static readonly TokenOpCurstom s_opFirst = new(-1), s_opLast = new(1000);

    static float Truth(bool value) => value ? 1 : 0;

    // Integer remainder with the sign of `x`, or 0 when dividing by 0.
    static float Mod(float x, float y)
    {
        long divisor = Round(y);   // a long, because `int.MinValue % -1` throws an exception
        return divisor == 0 ? 0 : Round(x) % divisor;
    }

    static int Round(float value) => (int)MathF.Round(value);

    static float Pick(keyFinder_t? finder, IVLExpressionNode[] nodes, Func<float, float, bool> keep)
    {
        var best = nodes[0].Eval(finder);
        for (var i = 1; i < nodes.Length; i++)
        {
            var next = nodes[i].Eval(finder);
            if (!keep(best, next)) best = next;
        }
        return best;
    }
}
