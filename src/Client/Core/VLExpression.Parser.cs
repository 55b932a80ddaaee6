using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;

namespace Larkfield;

public partial class VLExpression
{
    // The maximum number of operators in a formula, with those in its brackets. A chain of them becomes a tree of the same
    // depth, and its recursive evaluation could overflow the stack.
    const int MostOperators = 2000;

    static IVLExpressionNode Parse(string text)
        => ParseToken(new TokenReader(new StringReader(text)), s_opFirst) ?? new CValue(0);

    // Reads an operand and the operators after it that bind tighter than `pre`. Returns null when there is no operand.
    static IVLExpressionNode? ParseToken(TokenReader reader, ITokenOpBinaryPriority pre)
    {
        if (!RuntimeHelpers.TryEnsureSufficientExecutionStack()) throw new VLExParseError("The formula is nested too deeply.");
        var first = reader.Read();
        if (first == null) return null;
        if (first is TokenParenthesisClose)
        {
            reader.Push(first);
            return null;
        }
        if (first is not ITokenOperandable operand) throw new VLExParseError("illegal" + TypeName(first));

        var node = operand.MakeNode(reader);
        while (reader.Read() is { } token)
        {
            if (token is TokenParenthesisClose or TokenComma || token is ITokenOpBinary next && pre.priority >= next.priority)
            {
                reader.Push(token);
                return node;
            }
            if (token is not ITokenOpBinary op) throw new VLExParseError(TypeName(token) + " is Invalid");
            if (++reader.Operators > MostOperators) throw new VLExParseError("The formula is too long.");
            node = op.Create(node ?? throw NeedOperand(), ParseOperand(reader, op));
        }
        return node;
    }

    static IVLExpressionNode ParseOperand(TokenReader reader, ITokenOpBinaryPriority pre)
        => ParseToken(reader, pre) ?? throw NeedOperand();

    static VLExParseError NeedOperand() => new("need operand");

    static string TypeName(IToken token) => $"{nameof(VLExpression)}+{token.GetType().Name}";

    /// <summary>Reads the characters of a formula. The last one can be pushed back.</summary>
    public sealed class ExReader(TextReader text)
    {
        const int None = -2;
        int pushed = None;

        /// <summary>Reads the next character; -1 at the end.</summary>
        public int Read()
        {
            if (pushed == None) return text.Read();
            var character = pushed;
            pushed = None;
            return character;
        }

        public void Push(int character) => pushed = character;
    }

    /// <summary>Reads the tokens of a formula one by one. The last one can be pushed back.</summary>
    public sealed class TokenReader(TextReader text)
    {
        static readonly IToken
            plus = new TokenOpPlus(), minus = new TokenOpMinus(), multiply = new TokenOpMultiply(), divide = new TokenOpDivide(),
            mod = new TokenOpMod(), pow = new TokenOpPow(), equal = new TokenOpEqual(), and = new TokenOpAnd(),
            or = new TokenOpOr(),
            not = new TokenOpNot(), notEqual = new TokenOpNotEqual(),
            less = new TokenOpLess(), lessOrEqual = new TokenOpLessOrEqual(),
            greater = new TokenOpGreater(), greaterOrEqual = new TokenOpGreaterOrEqual(),
            open = new TokenParenthesisOpen(), close = new TokenParenthesisClose(), comma = new TokenComma();

        readonly ExReader reader = new(text);
        readonly StringBuilder word = new();
        IToken? pushed;

        /// <summary>How many operators between two operands have been read.</summary>
        internal int Operators;

        public void Push(IToken token) => pushed = token;

        /// <summary>Reads the next token; null at the end.</summary>
        public IToken? Read()
        {
            var token = pushed ?? Next();
            pushed = null;
            return token;
        }

        IToken? Next()
        {
            int read;
            do read = reader.Read();
            while (read is ' ' or '\t' or '\n' or '\r');
            if (read < 0) return null;

            var first = (char)read;
            return first switch
            {
                '+' => plus,
                '-' => minus,
                '*' => multiply,
                '/' => divide,
                '%' => mod,
                '^' => pow,
                '=' => equal,
                '&' => and,
                '|' => or,
                '(' => open,
                ')' => close,
                ',' => comma,
                '!' => CheckNextEqual(notEqual, not),
                '<' => CheckNextEqual(lessOrEqual, less),
                '>' => CheckNextEqual(greaterOrEqual, greater),
                _ when char.IsDigit(first) => Number(first),
                _ when char.IsLetter(first) || first == '.' => Name(first),
                _ => throw new VLExParseError("Unknwn char: " + first),
            };
        }

        IToken CheckNextEqual(IToken withEqual, IToken alone)
        {
            var next = reader.Read();
            if (next == '=') return withEqual;
            reader.Push(next);
            return alone;
        }

        TokenValue Number(char first)
            => new(float.Parse(Word(first, c => char.IsDigit(c) || c == '.'), NumberStyles.AllowDecimalPoint,
                CultureInfo.InvariantCulture));

        IToken Name(char first)
        {
            var name = Word(first, c => char.IsLetterOrDigit(c) || c is '_' or '.');
            return keywords.TryGetValue(name, out var keyword) ? keyword : new TokenVariable(name);
        }

        string Word(char first, Predicate<char> goesOn)
        {
            word.Clear().Append(first);
            int next;
            while ((next = reader.Read()) >= 0 && goesOn((char)next))
                word.Append((char)next);
            reader.Push(next);
            return word.ToString();
        }
    }
}
