using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Larkfield.LocalWorld;

static class Json
{
    /// What travels of a client's record are its public fields without its own state. Its properties compute texts for
    /// screens and would look for managers that don't exist here.
    public static readonly JsonSerializerOptions Wire = new()
    {
        IncludeFields = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { KeepWireFields } },
    };

    static void KeepWireFields(JsonTypeInfo type)
    {
        if (type.Type.Assembly != typeof(ClientStateAttribute).Assembly)
            return;
        for (var i = type.Properties.Count - 1; i >= 0; i--)
            if (type.Properties[i].AttributeProvider is not System.Reflection.FieldInfo field
                || field.IsDefined(typeof(ClientStateAttribute), inherit: false))
                type.Properties.RemoveAt(i);
    }
}
