using System.Collections;
using System.Globalization;

namespace Larkfield;

// How a value is shown by what stands on the same object.
public partial class PropertyMapper
{
    const string Thousands = "{0:#,0}";

    // found once, as long as the object has the same components
    Component? target;
    int componentCount = -1;

    // found once for the class of records that comes here
    Type? readClass;
    string? readName, readName2;
    ValueText? reader;

    // made once for a text and a format
    string? text, textFormat;
    string shown = "";

    /// What takes the value: a DataMapper before all others, then the first kind that is there, and of one kind the last one.
    static int RankOf(Component c) => c switch
    {
        DataMapper => 0,
        Label => 1,
        Sprite => 2,
        TextureLinker => 3,
        Slider => 4,
        UIDisplayer => 5,
        UIPositioner => 6,
        ListController => 7,
        GridMapper => 8,
        UIBoxColliderChecker => 9,
        _ => int.MaxValue,
    };

    Component? Target
    {
        get
        {
            var components = Object.Components;
            if (components.Count == componentCount && (ReferenceEquals(target, null) || target.Alive()))
                return target;
            componentCount = components.Count;
            target = null;
            var best = int.MaxValue - 1;
            foreach (var component in components)
                if (RankOf(component) is var rank && rank <= best)
                    (best, target) = (rank, component);
            return target;
        }
    }

    /// The value as `extractValue` gives it, or as text at once where it becomes one anyway.
    internal object? Read(object o)
    {
        if (sub_field_name.Length > 0 || dictionaryKey.Length > 0 || dataDictionaryKey.Length > 0 || Target is null or DataMapper or GridMapper)
            return extractValue(o);
        if (!ReferenceEquals(readClass, o.GetType()) || !ReferenceEquals(readName, property_name) || !ReferenceEquals(readName2, property_name2))
        {
            (readClass, readName, readName2) = (o.GetType(), property_name, property_name2);
            reader = FindMember(readClass) is { } member ? ValueText.Of(member) : null;
        }
        return reader != null ? reader.Read(o) : extractValue(o);
    }

    public virtual void setFieldValue(object? v)
    {
        if (!this.Alive())
            return;
        switch (Target)
        {
            case DataMapper nested: nested.setDataObject(v); break;
            case Label label: setLabel(label, v); break;
            case Sprite sprite: setSprite(sprite, v); break;
            case TextureLinker texture: setTexture(texture, v); break;
            case Slider slider: setSliderValue(slider, v); break;
            case UIDisplayer displayer: setDisplayValue(displayer, v); break;
            case UIPositioner positioner: setPositionValue(positioner, v); break;
            case ListController: setListControllerParameter(v); break;
            case GridMapper when setGridData(v): break;
            default: setBoxColliderValue(v); break;
        }
    }

    /// A format with thousands separators is for whole numbers alone; other texts are shown without it.
    public void setLabel(Label label, object? o)
    {
        var value = ValueText.Write(o);
        label.text = value.Length == 0 ? getDefaultValue() : Format(value, static (value, format)
            => !format.Contains(Thousands, StringComparison.Ordinal) ? Fill(format, value)
            : !long.TryParse(value, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? value
            : format == Thousands ? number.ToString("N0", CultureInfo.InvariantCulture) : string.Format(CultureInfo.InvariantCulture, format, number));
    }

    /// The text, or the default one, in the format.
    public string getFormattedString(object? o)
    {
        var value = ValueText.Write(o);
        if (value.Length == 0)
            value = getDefaultValue();
        return value.Length == 0 ? "" : Format(value, static (value, format) => Fill(format, value));
    }

    static string Fill(string format, string value) => string.Format(CultureInfo.InvariantCulture, format, value);

    string Format(string value, Func<string, string, string> make)
    {
        var format = getFormat();
        if (format.Length == 0)
            return value;
        if (!ReferenceEquals(text, value) || textFormat != format)
            (text, textFormat, shown) = (value, format, make(value, format));
        return shown;
    }

    public virtual void setSprite(Sprite sprite, object? o)
    {
        var name = ValueText.Write(o);
        if (option == "size")
        {
            if (int.TryParse(name, NumberStyles.Integer, CultureInfo.InvariantCulture, out var size))
                sprite.width = ValueFormula.Of(expression, StringComparison.Ordinal).EvalToInt(size);
            return;
        }
        if (name.Length == 0)
            name = getDefaultValue();
        Object.SetActive(name.Length > 0 && name != "None");
        if (!Object.ActiveSelf)
            return;
        SpriteUtil.SetSprite(sprite, Format(name, SpriteUtil.Format), "");
        if (option == "snap")
            sprite.MakePixelPerfect();
    }

    /// An unknown texture hides the object.
    public virtual void setTexture(TextureLinker texLinker, object? o)
    {
        var name = getFormattedString(o);
        var isKnown = name.Length > 0 && texLinker.setTexture(name);
        Object.SetActive(isKnown);
        if (isKnown && option == "snap")
            texLinker.resize(name);
    }

    public void setSliderValue(Slider slider, object? o)
    {
        var value = ValueText.Write(o);
        if (value.Length == 0)
            return;
        var number = float.Parse(value, NumberStyles.Float, CultureInfo.InvariantCulture);
        if (expression.Length > 0)
            number = ValueFormula.Of(expression, StringComparison.OrdinalIgnoreCase).Eval(number);
        if (Object.GetComponent<VLSliderAnimation>() is { } animation)
            animation.Set(slider.value, number);
        else
            slider.value = number;
    }

    public void setDisplayValue(UIDisplayer dp, object? o) => dp.setCompare(Compared(o));
    public void setPositionValue(UIPositioner p, object? o) => p.SetCompare(Compared(o));

    /// An empty value is compared as it is, in the format and without the default.
    string Compared(object? o) => Format(ValueText.Write(o), static (value, format) => Fill(format, value));

    public bool setListControllerParameter(object? o)
    {
        if (Object.GetComponent<ListController>() is not { } list)
            return false;
        list.SetParameter(ValueText.Write(o));
        return true;
    }

    /// A text is a sequence, too: the empty one that stands for no value empties the list.
    public bool setGridData(object? o)
    {
        if (o is not IEnumerable list || Object.GetComponent<GridMapper>() is not { } grid)
            return false;
        grid.setData(list, false);
        return true;
    }

    public bool setBoxColliderValue(object? o)
    {
        if (Object.GetComponent<UIBoxColliderChecker>() is not { } checker)
            return false;
        checker.setCompare(Compared(o));
        return true;
    }
}
