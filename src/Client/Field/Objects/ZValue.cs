namespace Larkfield;

/// <summary>A formula node that raises an event when its value changes.</summary>
public interface IZValue : IVLExpressionNode
{
    event eventChangedZ_t? eventChanged;
}

/// <summary>A stat of a unit in the field, such as its health (HP), stored in thousandths.</summary>
public class ZValue(string name, long milliValue) : IZValue
{
    public readonly string name = name;
    long _value = milliValue;

    public event eventChangedZ_t? eventChanged;

    public long milliValue
    {
        get => _value;
        set
        {
            if (_value == value)
                return;
            _value = value;
            eventChanged?.Invoke();
        }
    }

    /// <summary>The value as a whole number, rounded towards zero.</summary>
    public long value
    {
        get => _value / 1000;
        set => milliValue = value * 1000;
    }

    public float Eval(keyFinder_t? finder) => _value / 1000f;
    public IVLExpressionNode Bind(keyFinder_t? finder) => this;
    public IEnumerable<IVLExpressionNode> getUnbound() => [];
}
