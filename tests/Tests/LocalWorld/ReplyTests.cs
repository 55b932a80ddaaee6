using System.Collections;
using System.Text.Json;
using Larkfield.LocalWorld;

namespace Larkfield.Tests;

public class ReplyTests
{
    static readonly Type[] Known = typeof(RC.user).Assembly.GetTypes();

    [Fact]
    public void Every_call_of_the_client_has_a_reply_without_gaps()
    {
        var calls = Known.Where(t => t.IsNested && t.Namespace == "RC" && t.Name.EndsWith("_res", StringComparison.Ordinal)).ToArray();
        Assert.True(calls.Length > 300);
        foreach (var call in calls)
        {
            var fields = ReplyShapes.Of($"{call.DeclaringType!.Name}.{call.Name[..^4]}");
            Assert.Equal(call.GetFields().Length, fields.Length);
            Assert.DoesNotContain(fields, f => f.Empty == null && f.Type.IsAssignableTo(typeof(IEnumerable)));
            JsonSerializer.Serialize(fields.Select(f => f.Empty), Json.Wire);
        }
    }

    [Fact]
    public void Every_record_can_travel()
    {
        foreach (var record in Known.Where(t => t is { Namespace: "rk", IsAbstract: false, IsGenericType: false, IsNested: false } && t.GetConstructor([]) != null))
            JsonSerializer.Deserialize(JsonSerializer.Serialize(Activator.CreateInstance(record), record, Json.Wire), record, Json.Wire);
    }

    [Fact]
    public void A_value_that_the_client_could_not_read_is_refused()
    {
        var field = ReplyShapes.Of("user.user_resource_list")[0];
        Assert.Throws<InvalidCastException>(() => field.Fit("GLD"));
        Assert.Equal(5L, new ReplyField(typeof(long), 0L).Fit(5));
    }
}
