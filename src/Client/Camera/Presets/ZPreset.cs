namespace Larkfield;

// Base classes of components that describe skills as nested objects, and can be exported as JSON.

[UnusedHere]
public abstract class ZBasePreset : Component;

/// <summary>A part of a skill's description. The JSON export writes only its name, without its contents.</summary>
[UnusedHere]
public class ZPreset : ZBasePreset, IVLToJsonMarshaler
{
    public void Marshal(VLToJson toJson, TextWriter w) => toJson.ToJsonAny(w, Name);
}

public class ZPreset<T> : ZPreset where T : new()
{
    public T model = new();
}

/// <summary>An action of a skill, such as showing an effect. Its sub-actions are on the child objects.</summary>
[UnusedHere]
public class ZSkillPreset : ZBasePreset, IVLToJsonMarshaler
{
    public int GetSubActionId() => GetComponent<ZSkillPresetModifier>().OrNull()?.GetSubActionId() ?? 1;

    public void Marshal(VLToJson toJson, TextWriter w)
    {
        w.Write($"{{\"Type\":\"{GetType().Name}\",\"SubActionId\":{GetSubActionId()},\"Model\":");
        toJson.ToJsonAny(w, MemberTable.Of(GetType()).Find("model")?.Get(this));
        w.Write(",\"SubActions\":[");
        var separator = "";
        foreach (var child in Object.Children)
        {
            if (child.GetComponent<ZSkillPreset>() is not { } action)
                continue;
            w.Write(separator);
            toJson.ToJsonAny(w, action);
            separator = ",";
        }
        w.Write("]}");
    }
}

public class ZSkillPreset<T> : ZSkillPreset where T : new()
{
    public T model = new();
}

[UnusedHere]
public class ZUnitSkillPreset : ZSkillPreset;

public class ZUnitSkillPreset<T> : ZUnitSkillPreset where T : new()
{
    public T model = new();
}

/// <summary>Base of the components that set the `SubActionId` of a skill action for its JSON export. Without such a
/// component, the id is 1.</summary>
[UnusedHere]
public abstract class ZSkillPresetModifier : Component
{
    public abstract int GetSubActionId();
}

[UnusedHere]
public class SetSeqId : ZSkillPresetModifier
{
    public int seqId;

    public override int GetSubActionId() => Math.Max(0, seqId);
}

[UnusedHere]
public class SetEffSeqId : ZSkillPresetModifier
{
    const int FirstEffectId = 110;

    public int seqId = 1;

    public override int GetSubActionId() => seqId < 0 ? 0 : seqId + FirstEffectId;
}

/// <summary>Names the Excel sheet to which a class or member belongs.</summary>
[AttributeUsage(AttributeTargets.All)]
[UnusedHere]
public sealed class ZExcelTag(string confName) : Attribute
{
    public string confName { get; } = confName;
}
