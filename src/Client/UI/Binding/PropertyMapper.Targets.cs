using System.Collections;
using System.Globalization;

namespace Larkfield;

// Writes the record's value to the component that shows it, such as a label on the same object. Caches that component
// and the last result, because scrolling lists update hundreds of slots.
public partial class PropertyMapper
{
    const string Thousands = "{0:#,0}";

    // The kinds of components that can show a value, by priority. If there are several of one kind, the last one is
    // used.
    enum Kind { DataMapper, Label, Sprite, Texture, Slider, Display, Position, List, Grid, Collider, None }

    // The component that shows the value. Searched again when the number of components on the object changes.
    Component? target;
    Kind kind;
    int componentCount = -1;

    // The class and the property names for which `reader` was created. `reader` reads the value from a record of this
    // class.
    Type? readClass;
    string? readName, readName2;
    KeptValue? reader;

    // The value that was displayed last, its format and the resulting text. The text is reused until the value or the
    // format changes.
    object? written;
    string? writtenFormat;
    string writtenText = "";

    static Kind KindOf(Component c) => c switch
    {
        DataMapper => Kind.DataMapper,
        Label => Kind.Label,
        Sprite => Kind.Sprite,
        TextureLinker => Kind.Texture,
        Slider => Kind.Slider,
        UIDisplayer => Kind.Display,
        UIPositioner => Kind.Position,
        ListController => Kind.List,
        GridMapper => Kind.Grid,
        UIBoxColliderChecker => Kind.Collider,
        _ => Kind.None,
    };

    void FindTarget()
    {
        var components = Object.Components;
        if (components.Count == componentCount && (kind == Kind.None || target.Alive()))
            return;
        (componentCount, kind, target) = (components.Count, Kind.None, null);
        foreach (var component in components)
            if (KindOf(component) is var found && found != Kind.None && found <= kind)
                (kind, target) = (found, component);
    }

    /// <summary>Returns the same value as `extractValue`, but is faster for many records of the same class. `type` is
    /// the class of `o`.</summary>
    internal object? Read(object o, Type type)
    {
        if (sub_field_name.Length > 0 || dictionaryKey.Length > 0 || dataDictionaryKey.Length > 0)
            return extractValue(o);
        if (!ReferenceEquals(readClass, type) || !ReferenceEquals(readName, property_name)
            || !ReferenceEquals(readName2, property_name2))
        {
            (readClass, readName, readName2) = (type, property_name, property_name2);
            reader = FindMember(type) is { } member ? KeptValue.Of(member) : null;
            if (reader == null && property_name.Length > 0)
                Log.Warning($"{Object.Path}: {type.Name} has no field {property_name}");
            else if (reader == null && property_name2.Length > 0)
                Log.Warning($"{Object.Path}: {type.Name} has no property {property_name2}");
        }
        return reader?.Read(o);
    }

    public virtual void setFieldValue(object? v)
    {
        if (!this.Alive())
            return;
        FindTarget();
        switch (kind)
        {
            case Kind.DataMapper: ((DataMapper)target!).setDataObject(v); break;
            case Kind.Label: setLabel((Label)target!, v); break;
            case Kind.Sprite: setSprite((Sprite)target!, v); break;
            case Kind.Texture: setTexture((TextureLinker)target!, v); break;
            case Kind.Slider: setSliderValue((Slider)target!, v); break;
            case Kind.Display: setDisplayValue((UIDisplayer)target!, v); break;
            case Kind.Position: setPositionValue((UIPositioner)target!, v); break;
            case Kind.List: setListControllerParameter(v); break;
            case Kind.Grid when setGridData(v): break;
            case Kind.Grid or Kind.Collider: setBoxColliderValue(v); break;
        }
    }

    // Converts the bound value to text, in the format that `getFormat` returns.
    string Write(object? value)
    {
        var format = getFormat();
        if (value is string text && format.Length == 0)
            return text;
        if (value is not (string or ValueType))
            // The object's content may have changed since the last call, so don't use the cached text.
            return Fill(value, format);
        if (!ReferenceEquals(written, value) || writtenFormat != format)
            (written, writtenFormat, writtenText) = (value, format, Fill(value, format));
        return writtenText;
    }

    string Fill(object? value, string format)
    {
        if (format.Length == 0)
            return ValueText.Write(value);
        if (kind == Kind.Label && (format == Thousands || format.Contains(Thousands, StringComparison.Ordinal)))
            return FillWithThousands(value, format);
        var text = ValueText.Write(value);
        return kind == Kind.Sprite ? SpriteUtil.Format(text, format) : LangUtil.Fill(format, text);
    }

    // Applies a format with thousands separators to a whole number. Returns other values without the format.
    static string FillWithThousands(object? value, string format)
    {
        if (value is int small)
            return FillNumber(small, format);
        if (value is long large)
            return FillNumber(large, format);
        var text = ValueText.Write(value);
        return long.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number)
            ? FillNumber(number, format) : text;
    }

    static string FillNumber(long number, string format) => format == Thousands
        ? number.ToString("N0", CultureInfo.InvariantCulture) : LangUtil.Fill(format, number);

    /// <summary>Sets the label's text. For an empty value it shows the default value, without the format.</summary>
    public void setLabel(Label label, object? o) => label.text = o is null or "" ? getDefaultValue() : Write(o);

    /// <summary>Returns a value as text, in the format set in this component. An empty value is first replaced by the
    /// component's default value.</summary>
    public string getFormattedString(object? o)
    {
        if (o is null or "")
            o = getDefaultValue();
        return o is "" ? "" : Write(o);
    }

    public virtual void setSprite(Sprite sprite, object? o)
    {
        if (option == "size")
        {
            if (int.TryParse(ValueText.Write(o), NumberStyles.Integer, CultureInfo.InvariantCulture, out var size))
                sprite.width = ValueFormula.Of(expression, StringComparison.Ordinal).EvalToInt(size);
            return;
        }
        if (o is null or "")
            o = getDefaultValue();
        Object.SetActive(o is not ("" or "None"));
        if (!Object.ActiveSelf)
            return;
        SpriteUtil.SetSprite(sprite, Write(o), "");
        if (option == "snap")
            sprite.MakePixelPerfect();
    }

    /// <summary>Shows the texture with the name given by the value. Hides the object if there is no such
    /// texture.</summary>
    public virtual void setTexture(TextureLinker texLinker, object? o)
    {
        var name = getFormattedString(o);
        var isKnown = name.Length > 0 && texLinker.setTexture(name);
        Object.SetActive(isKnown);
        if (isKnown && option == "snap")
            texLinker.resize(name);
    }

    /// <summary>Shows a number on a slider. Throws an exception if the value isn't a number.</summary>
    public void setSliderValue(Slider slider, object? o)
    {
        if (o is null or "")
            return;
        var number = o is float part ? part : o is int whole ? whole
            : float.Parse(ValueText.Write(o), NumberStyles.Float, CultureInfo.InvariantCulture);
        if (expression.Length > 0)
            number = ValueFormula.Of(expression, StringComparison.OrdinalIgnoreCase).Eval(number);
        if (Object.GetComponent<VLSliderAnimation>() is { } animation)
            animation.Set(slider.value, number);
        else
            slider.value = number;
    }

    public void setDisplayValue(UIDisplayer dp, object? o) => dp.setCompare(Write(o));
    public void setPositionValue(UIPositioner p, object? o) => p.SetCompare(Write(o));

    public bool setListControllerParameter(object? o)
    {
        if (Object.GetComponent<ListController>() is not { } list)
            return false;
        list.SetParameter(ValueText.Write(o));
        return true;
    }

    /// <summary>Fills the grid on this object with the elements of `o`, which must be a list.</summary>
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
        checker.setCompare(Write(o));
        return true;
    }
}
