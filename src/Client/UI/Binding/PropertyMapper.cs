using System.Collections;

namespace Larkfield;

/// <summary>
/// Shows one value of a record in the widget on its object. The next `DataMapper` above it provides the record.
///
/// The value comes from the field `property_name` or the property `property_name2`. If that contains another record,
/// `sub_field_name` selects a value in it. If it contains a dictionary, `dictionaryKey` or `dataDictionaryKey` selects
/// the value.
/// </summary>
public partial class PropertyMapper : Component
{
    /// <summary>The text to show if the value is empty.</summary>
    public string defaultValue = "";

    /// <summary>A formula that changes a slider's value or a sprite's width before it is shown. VAL is the original
    /// number, as in "VAL*2.5".</summary>
    public string expression = "";

    /// <summary>The format of the text, for example "{0}%" or "{0:#,0}".</summary>
    public string format = "";

    /// <summary>For images only. "size": the bound value is the sprite's width. "snap": the image that the value names
    /// is shown in its original size.</summary>
    public string option = "";

    /// <summary>Selects the entry to show if the value is a dictionary. `dataDictionaryKey` is the key itself;
    /// `dictionaryKey` is a name that the table GUID translates to the key.</summary>
    public string dictionaryKey = "", dataDictionaryKey = "";
    public string property_name = "", property_name2 = "", sub_field_name = "";

    public string getDefaultValue() => L.T(defaultValue)!;
    public string getOption() => option;
    public string getExpression() => expression;
    public string getDictionaryKey() => dictionaryKey;
    public string getDataDictionaryKey() => dataDictionaryKey;
    public virtual string getFormat() => format;

    public string getPropertyName() => property_name;
    public string getPropertyName2() => property_name2;
    public string getSubFieldName() => sub_field_name;

    /// <summary>Selects the C# field whose value is shown. This replaces a selected C# property, because only one of
    /// the two can be shown.</summary>
    public void setPropertyName(string name) => Choose(name, ref property_name, ref property_name2);
    public void setPropertyName2(string name) => Choose(name, ref property_name2, ref property_name);
    public void setSubFieldName(string name) => sub_field_name = OrNone(name);

    static void Choose(string name, ref string chosen, ref string other)
    {
        name = OrNone(name);
        if (name != chosen)
            other = "";
        chosen = name;
    }

    static string OrNone(string name) => name == "NONE" ? "" : name;

    /// <summary>Returns the `class_name` of the nearest `DataMapper` above this component.</summary>
    public string getClassName()
    {
        var mapper = Object.Parent.Alive() ? Object.Parent.GetComponentAbove<DataMapper>() : null;
        if (mapper.Alive())
            return mapper.class_name;
        Log.Error("No DataMapper : " + Name);
        return "";
    }

    /// <summary>Returns the readable public field or property with this name, or null.</summary>
    public static Member? GetReflectGet(Type ty, string name)
        => MemberTable.Of(ty).Find(name) is { CanRead: true } member ? member : null;

    // Finds the member to show: the field `property_name`, or else the property `property_name2`.
    Member? FindMember(Type type)
        => property_name.Length > 0 && GetReflectGet(type, property_name) is { IsField: true } field ? field
            : property_name2.Length > 0 && GetReflectGet(type, property_name2) is { IsField: false } property ? property : null;

    /// <summary>Reads the member to show from the record `o`. Returns null if the record's class has no such member, or
    /// "" if a dictionary doesn't contain the key.</summary>
    public object? extractValue(object? o)
    {
        if (o == null || FindMember(o.GetType()) is not { } member)
            return null;
        var value = member.Get(o);
        if (!member.IsField)
        {
            if (value == null)
                return null;
            var inner = sub_field_name.Length > 0 ? GetReflectGet(value.GetType(), sub_field_name) : null;
            if (inner == null && (sub_field_name.Length > 0 || VLReflection.isVLDataStruct(value.GetType().Name)))
                return value;
            value = inner != null ? inner.Get(value) : value;
        }
        return dictionaryKey.Length == 0 && dataDictionaryKey.Length == 0 ? value : LookUp(value as IDictionary);
    }

    object? LookUp(IDictionary? dictionary)
    {
        if (dictionary == null)
            return "";
        try
        {
            if (dataDictionaryKey.Length > 0 && dictionary.Contains(dataDictionaryKey))
                return dictionary[dataDictionaryKey];
            var guids = MainDataProvider.getGuidProvider()
                ?? throw new InvalidOperationException("There is no table of key numbers");
            var number = guids.getInfoByKey2(dictionaryKey.ToUpperInvariant());
            return number != 0 && dictionary.Contains(number) ? dictionary[number] ?? "" : "";
        }
        catch (Exception e)
        {
            Log.Exception(e);
            return "";
        }
    }
}
