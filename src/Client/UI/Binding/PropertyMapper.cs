using System.Collections;

namespace Larkfield;

/// <summary>
/// Shows one value of a record in the widget on its object. The DataMapper above it binds it.
///
/// The value is named by `property_name`, a field, or by `property_name2`, a property, and may be looked up further: in
/// the record that the property gives (`sub_field_name`), or in a dictionary by a key.
/// </summary>
public partial class PropertyMapper : Component
{
    /// <summary>Shown in place of an empty value.</summary>
    public string defaultValue = "";

    /// <summary>A formula in which VAL is the value: for bars, and for the width of sprites.</summary>
    public string expression = "";

    /// <summary>The text around the value: "{0}%", "{0:#,0}".</summary>
    public string format = "";

    /// <summary>How a picture takes its size. Sprites: "size" takes the value for the width, "snap" gives the picture's
    /// own size. Textures: "snap".</summary>
    public string option = "";

    /// <summary>Keys for a value that is a dictionary. `dataDictionaryKey` is the key itself; if the dictionary lacks
    /// it, the key is the number of the name `dictionaryKey` in the table GUID.</summary>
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

    /// <summary>Chooses the field to show. A mapper shows a field or a property, so naming one forgets the
    /// other.</summary>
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

    /// <summary>The class of the records that come here.</summary>
    public string getClassName()
    {
        var mapper = Object.Parent.Alive() ? Object.Parent.GetComponentAbove<DataMapper>() : null;
        if (mapper.Alive())
            return mapper.class_name;
        Log.Error("No DataMapper : " + Name);
        return "";
    }

    /// <summary>The public field or property of this name, or none.</summary>
    public static Member? GetReflectGet(Type ty, string name)
        => MemberTable.Of(ty).Find(name) is { CanRead: true } member ? member : null;

    // The field named by `property_name` or the property named by `property_name2`: each name finds its own kind alone.
    Member? FindMember(Type type)
        => property_name.Length > 0 && GetReflectGet(type, property_name) is { IsField: true } field ? field
            : property_name2.Length > 0 && GetReflectGet(type, property_name2) is { IsField: false } property ? property : null;

    /// <summary>Reads the value from a record. Null when the class has no such member, "" when a dictionary has no such
    /// key.</summary>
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
