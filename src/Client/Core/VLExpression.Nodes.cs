namespace Larkfield;

public partial class VLExpression
{
    public sealed class CValue(float value) : IVLExpressionNode
    {
        /// <summary>The value of the constant. Only `EvalWithOri` changes it, because it uses a constant for the
        /// variable "ori".</summary>
        public float value { get; internal set; } = value;

        public float Eval(keyFinder_t? finder) => value;
        public IVLExpressionNode Bind(keyFinder_t? finder) => this;
        public IEnumerable<IVLExpressionNode> getUnbound() => [];
    }

    public sealed class NodeVariable(string name) : IVLExpressionNode
    {
        public readonly string name = name;

        public float Eval(keyFinder_t? finder)
            => finder?.Invoke(name) is { } found ? found.Eval(finder) : throw new EvalException(name);

        public IVLExpressionNode Bind(keyFinder_t? finder) => finder?.Invoke(name) ?? this;
        public IEnumerable<IVLExpressionNode> getUnbound() => [this];
    }

    /// <summary>A variable whose value is read again at every evaluation.</summary>
    public sealed class NodeBoundVariable(Func<float> value) : IVLExpressionNode
    {
        public readonly Func<float> value = value;

        public float Eval(keyFinder_t? finder) => value();
        public IVLExpressionNode Bind(keyFinder_t? finder) => this;
        public IEnumerable<IVLExpressionNode> getUnbound() => [];
    }

    public sealed class NodeUnaryOp(IVLExpressionNode node, Func<float, float> op) : IVLExpressionNode
    {
        public readonly IVLExpressionNode node = node;
        public readonly Func<float, float> op = op;

        public float Eval(keyFinder_t? finder) => op(node.Eval(finder));

        public IVLExpressionNode Bind(keyFinder_t? finder)
        {
            var bound = node.Bind(finder);
            if (bound is CValue constant) return new CValue(op(constant.value));
            return bound == node ? this : new NodeUnaryOp(bound, op);
        }

        public IEnumerable<IVLExpressionNode> getUnbound() => node.getUnbound();
    }

    public sealed class NodeBinaryOp(IVLExpressionNode a, IVLExpressionNode b, Func<float, float, float> op) : IVLExpressionNode
    {
        public readonly IVLExpressionNode a = a;
        public readonly IVLExpressionNode b = b;
        public readonly Func<float, float, float> op = op;

        public float Eval(keyFinder_t? finder) => op(a.Eval(finder), b.Eval(finder));

        public IVLExpressionNode Bind(keyFinder_t? finder)
        {
            var boundA = a.Bind(finder);
            var boundB = b.Bind(finder);
            if (boundA is CValue x && boundB is CValue y) return new CValue(op(x.value, y.value));
            return boundA == a && boundB == b ? this : new NodeBinaryOp(boundA, boundB, op);
        }

        public IEnumerable<IVLExpressionNode> getUnbound() => a.getUnbound().Concat(b.getUnbound());
    }

    /// <summary>A function call with its arguments. `op` decides which of them to evaluate.</summary>
    public sealed class NodeMultipleOp(IVLExpressionNode[] nodes, Func<keyFinder_t?, IVLExpressionNode[], float> op)
        : IVLExpressionNode
    {
        public readonly IVLExpressionNode[] nodes = nodes;
        public readonly Func<keyFinder_t?, IVLExpressionNode[], float> op = op;

        public float Eval(keyFinder_t? finder) => op(finder, nodes);

        public IVLExpressionNode Bind(keyFinder_t? finder)
        {
            var bound = Array.ConvertAll(nodes, node => node.Bind(finder));
            if (Array.TrueForAll(bound, node => node is CValue)) return new CValue(op(null, bound));
            return bound.SequenceEqual(nodes) ? this : new NodeMultipleOp(bound, op);
        }

        public IEnumerable<IVLExpressionNode> getUnbound() => nodes.SelectMany(node => node.getUnbound());
    }

    public sealed class NodeLookup(IVLExpressionNode table, IVLExpressionNode node) : IVLExpressionNode
    {
        public readonly IVLExpressionNode table = table;
        public readonly IVLExpressionNode node = node;

        public float Eval(keyFinder_t? finder)
        {
            if (table.Bind(finder) is not ILookupTable entries) throw new EvalException("No table");
            return (int)entries.Lookup(Floor(node.Eval(finder))).Eval(finder);
        }

        public IVLExpressionNode Bind(keyFinder_t? finder)
        {
            var boundTable = table.Bind(finder);
            var index = node.Bind(finder);
            if (boundTable is ILookupTable entries && index is CValue constant) return entries.Lookup((int)constant.value);
            return boundTable == table && index == node ? this : new NodeLookup(boundTable, index);
        }

        /// <summary>Returns the variables without a value in the second argument of `LOOKUP(table, index)`.</summary>
        public IEnumerable<IVLExpressionNode> getUnbound() => node.getUnbound();
    }
}
