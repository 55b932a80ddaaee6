namespace Larkfield;

// Components that describe skills as nested objects, for export as JSON. The game doesn't read that JSON.

public abstract class ZBasePreset : Component;

/// <summary>A preset that the JSON export writes as its name, without its contents.</summary>
public class ZPreset : ZBasePreset, IVLToJsonMarshaler
{
    public void Marshal(VLToJson toJson, TextWriter w) => toJson.ToJsonAny(w, Name);
}

public class ZPreset<T> : ZPreset where T : new()
{
    public T model = new();
}

/// <summary>An action of a skill, such as showing an effect. Its sub-actions are on the child objects.</summary>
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

public class ZUnitSkillPreset : ZSkillPreset;

public class ZUnitSkillPreset<T> : ZUnitSkillPreset where T : new()
{
    public T model = new();
}

/// <summary>Sets the id of a skill action in the exported data. Without this component, the id is 1.</summary>
public abstract class ZSkillPresetModifier : Component
{
    public abstract int GetSubActionId();
}

public class SetSeqId : ZSkillPresetModifier
{
    public int seqId;

    public override int GetSubActionId() => Math.Max(0, seqId);
}

public class SetEffSeqId : ZSkillPresetModifier
{
    const int FirstEffectId = 110;

    public int seqId = 1;

    public override int GetSubActionId() => seqId < 0 ? 0 : seqId + FirstEffectId;
}

/// <summary>The name of the configuration sheet to which a class or member belongs.</summary>
[AttributeUsage(AttributeTargets.All)]
public sealed class ZExcelTag(string confName) : Attribute
{
    public string confName { get; } = confName;
}
