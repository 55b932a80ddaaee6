using System.Collections;
using System.Reflection;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.StaticData;

/// <summary>Reads all properties of all records. Layouts refer to them by name, so nothing else would detect one that
/// throws an exception or contains unfilled placeholders.</summary>
public sealed class RecordPropertyTests : PlayTest
{
    const BindingFlags Fields = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.DeclaredOnly;

    readonly HashSet<object> read = new(ReferenceEqualityComparer.Instance);
    readonly SortedSet<string> faults = [];

    [Theory]
    [InlineData("veteran")]
    [InlineData("siege-day")]
    [InlineData("market")]
    public void Every_property_of_every_record_can_be_read(string state)
    {
        Enter(state);
        foreach (var field in typeof(MainDataProvider).GetFields().Where(field => !field.IsStatic))
            if (field.GetValue(MainDataProvider.instance) is DataProvider table)
                ReadRecords(table.GetType().GetMethod("Query", BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy)
                    ?.Invoke(null, [$"SELECT * FROM {table.RESOURCE_NAME}", Array.Empty<object>()]));
        foreach (var manager in MainDataManager.getDataManagerList())
            foreach (var field in manager.GetType().GetFields(Fields))
                ReadRecords(field.GetValue(manager));
        Assert.True(read.Count > 4000, $"{read.Count} records");
        Assert.Empty(faults);
    }

    void ReadRecords(object? found)
    {
        if (found is IDictionary index)
            ReadRecords(index.Values);
        else if (found is IEnumerable and not string)
            foreach (var one in ((IEnumerable)found).Cast<object?>().ToList())
                ReadRecords(one);
        else if (found?.GetType() is { Namespace: "rk", IsClass: true } type && read.Add(found))
            foreach (var property in type.GetProperties(BindingFlags.Public | BindingFlags.Instance))
                if (property.GetIndexParameters().Length == 0 && property.CanRead)
                    Read(property, found);
    }

    void Read(PropertyInfo property, object record)
    {
        try
        {
            if (property.GetValue(record) is string text && text.Contains("{0") && record is not rk.HeroSkill)
                // The texts of skills may contain placeholders, because they are only filled in when the skill's level
                // is known.
                faults.Add($"{record.GetType().Name}.{property.Name} is unfilled: {text}");
        }
        catch (TargetInvocationException e)
        {
            faults.Add($"{record.GetType().Name}.{property.Name}: {e.InnerException}");
        }
    }
}
