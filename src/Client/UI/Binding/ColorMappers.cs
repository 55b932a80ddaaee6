using System.Numerics;

namespace Larkfield;

[LayoutData]
public class ConditionColor
{
    public string Condition = "";
    public Vector4 Color = Vector4.One;
}

/// <summary>Sets the colour of its widget depending on the value of the record's property. `ConditionColors` lists the
/// colour for each value.</summary>
public class ColorMapper : PropertyMapper
{
    public Vector4 DefaultColor = Vector4.One;
    public ConditionColor[]? ConditionColors;
    Dictionary<string, Vector4>? color_dic;

    /// <summary>Returns the colour for a value, or `DefaultColor` if none is defined for it.</summary>
    public Vector4 getColor(string v)
    {
        if (color_dic == null)
        {
            color_dic = new(StringComparer.Ordinal);
            foreach (var row in ConditionColors ?? [])
                color_dic[row.Condition] = row.Color;
        }
        return color_dic.GetValueOrDefault(v, DefaultColor);
    }

    public override void setFieldValue(object? v)
    {
        if (this.Alive() && Object.GetComponent<Widget>() is { } widget)
            widget.color = getColor(ValueText.Write(v));
    }
}

[LayoutData]
[UnusedHere]
public class ConditionGradientColor
{
    public string Condition = "";

    /// <summary>The top colour and the bottom colour.</summary>
    public Vector4[] GradientColor = [Vector4.One, Vector4.One];
}

/// <summary>Gives a text or sprite a vertical colour gradient. The value of the displayed record's property selects the
/// colours.</summary>
[UnusedHere]
public class GradientMapper : PropertyMapper
{
    public Vector4[] DefaultColor = [Vector4.One, Vector4.One];
    public ConditionGradientColor[]? ConditionGradientColors;
    Dictionary<string, Vector4[]>? color_dic;

    public Vector4[] getColor(string v)
    {
        if (color_dic == null)
        {
            color_dic = new(StringComparer.Ordinal);
            foreach (var row in ConditionGradientColors ?? [])
                color_dic[row.Condition] = row.GradientColor;
        }
        return color_dic.GetValueOrDefault(v, DefaultColor);
    }

    public override void setFieldValue(object? v)
    {
        if (!this.Alive())
            return;
        var colors = getColor(ValueText.Write(v));
        if (Object.GetComponent<Label>() is { } label)
            (label.gradientTop, label.gradientBottom) = (colors[0], colors[1]);
        if (Object.GetComponent<Sprite>() is { } sprite)
            (sprite.gradientTop, sprite.gradientBottom) = (colors[0], colors[1]);
    }
}

/// <summary>Shows a count and its maximum, such as "3/10". The count comes from the data manager `dataManagerName`, for
/// example the number of the player's heroes.</summary>
[UnusedHere]
public class CountPropertyMapper : PropertyMapper
{
    public string dataManagerName = "";

    public string getDataManagerName() => dataManagerName;
    public void setDataManagerName(string name) => dataManagerName = name;

    public override string getFormat()
    {
        if (dataManagerName.Length == 0)
            return format;
        var manager = MainDataManager.getDataManager(dataManagerName)
            ?? throw new InvalidOperationException(
                $"{Object.Path} counts the entries of {dataManagerName}, and there is no such manager");
        return ValueText.Write(manager.getDataCount()) + format;
    }
}
