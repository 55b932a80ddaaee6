/*
 * Checks remote calls by reflection, so that a new one is covered without a new test. Areas lists
 * the top-level types of one namespace; one test invokes their public static methods on a
 * RecordingSession, which only notes what it is handed, and the other compares each reply's
 * accessors with its fields. Sample supplies the values for both. No socket or server takes part.
 */
using System.Reflection;

namespace Larkfield.Tests.Net;

public class CallTests
{
    public static TheoryData<Type> Areas
        => [.. typeof(RC.guild).Assembly.GetTypes().Where(t => t is { Namespace: "RC", IsNested: false })];

    [Theory, MemberData(nameof(Areas))]
    public void Every_call_sends_its_own_name_and_each_argument_in_its_place(Type area)
    {
        // The nested types are the replies. Each call strikes out its own, so a reply used twice
        // fails in the loop and one that no call uses is left over at the end.
        var unasked = area.GetNestedTypes().ToHashSet();
        foreach (var call in area.GetMethods(BindingFlags.Public | BindingFlags.Static))
        {
            var session = new RecordingSession();
            // Leaves out the first parameter, the session, and the last, the callback. The
            // callback can be null because RecordingSession doesn't invoke it.
            var arguments = call.GetParameters()[1..^1].Select((p, i) => Sample(p.ParameterType, i)).ToArray();
            call.Invoke(null, [session, .. arguments, null]);

            var name = $"{area.Name}.{call.Name}";
            Assert.Equal(name, session.Method);
            // Equals compares arrays by reference, so the call must pass on the very array it was
            // given.
            Assert.Equal<object?>(arguments, session.Arguments!, Equals);
            Assert.Equal(name == "user.cipher_login" ? Session.PacketType.CIPHER : Session.PacketType.NORMAL, session.Packet);
            Assert.Equal(call.Name + "_res", session.Reply?.Name);
            Assert.True(unasked.Remove(session.Reply!), $"{name} shares its reply");
        }
        Assert.Empty(unasked);
    }

    [Theory, MemberData(nameof(Areas))]
    public void Every_accessor_of_a_reply_reads_the_field_in_its_place(Type area)
    {
        foreach (var reply in area.GetNestedTypes())
        {
            var fields = reply.GetFields();
            var accessors = reply.GetProperties();
            Assert.Equal(fields.Select((_, i) => $"_{i}"), fields.Select(f => f.Name));
            Assert.Equal(fields.Select(f => f.FieldType), accessors.Select(a => a.PropertyType));
            for (var i = 0; i < fields.Length; i++)
            {
                // Sets one field of a fresh reply and looks for the accessors whose value changed.
                // If accessor 1 read field 0, setting field 0 would change two accessors and fail.
                var filled = Activator.CreateInstance(reply)!;
                var empty = accessors.Select(a => a.GetValue(filled)).ToArray();
                fields[i].SetValue(filled, Sample(fields[i].FieldType, 0));
                var changed = accessors.Where((a, k) => !Equals(a.GetValue(filled), empty[k]));
                Assert.Equal([accessors[i]], changed);
            }
        }
    }

    // Returns a test value that isn't the type's default. It depends on the position, so that neighbouring values
    // differ.
    static object Sample(Type type, int place) => type switch
    {
        _ when type == typeof(bool) => place % 2 == 0,
        _ when type == typeof(string) => $"text {place}",
        _ when type.IsPrimitive => Convert.ChangeType(place + 1, type),
        _ when type.IsArray => Array.CreateInstance(type.GetElementType()!, place + 1),
        _ => Activator.CreateInstance(type)!,
    };

    sealed class RecordingSession : Session
    {
        public string? Method;
        public PacketType Packet;
        public object?[]? Arguments;
        public Type? Reply;

        public override void CallAsList<T>(string methodName, PacketType packetType, Action<T, APIError?> onResponse,
            params object?[] args)
            => (Method, Packet, Arguments, Reply) = (methodName, packetType, args, typeof(T));
    }
}
