using System.Collections;
using System.Text.Json;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.Server;

public class ReplyTests
{
    static readonly Type[] Known = typeof(RC.user).Assembly.GetTypes();

    [Fact]
    public void Every_call_of_the_client_has_a_reply_without_gaps()
    {
        Assert.Equal(338, ClientCall.All.Count);
        foreach (var call in ClientCall.All.Values)
        {
            var reply = call.EmptyReply();
            var lists = call.Reply.GetFields().Where(field => field.FieldType.IsAssignableTo(typeof(IEnumerable)));
            Assert.All(lists, field => Assert.NotNull(field.GetValue(reply)));
            JsonSerializer.Serialize(reply, Json.Wire);
        }
    }

    [Fact]
    public void Every_record_can_travel()
    {
        foreach (var record in Known.Where(
            t => t is { Namespace: "rk", IsAbstract: false, IsGenericType: false, IsNested: false }
                && t.GetConstructor([]) != null))
            JsonSerializer.Deserialize(JsonSerializer.Serialize(Activator.CreateInstance(record), record, Json.Wire),
                record, Json.Wire);
    }
}
