using System.Reflection;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace Larkfield.LocalWorld;

static class Json
{
    /// <summary>The JSON format of the API. It includes only the public fields of the client's records, because their
    /// properties compute display texts and need client managers that don't exist on the server.</summary>
    public static readonly JsonSerializerOptions Wire = new()
    {
        IncludeFields = true,
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { DropProperties } },
    };

    public static void DropProperties(JsonTypeInfo type)
    {
        if (type.Type.Assembly != typeof(ClientStateAttribute).Assembly)
            return;
        for (var i = type.Properties.Count - 1; i >= 0; i--)
            if (type.Properties[i].AttributeProvider is not FieldInfo)
                type.Properties.RemoveAt(i);
    }
}
