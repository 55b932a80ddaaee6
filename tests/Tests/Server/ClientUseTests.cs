using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using Larkfield.ContentBuilder;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.Server;

public sealed class ClientUseTests
{
    // `MapFields` finds fields by name, and `CheckCond` shares its class with a client's clock. `PlainText.Of` reads how
    // colours are drawn, which doesn't matter without colours.
    static readonly MemberInfo[] harmless =
    [
        typeof(RkTypes).GetMethod(nameof(RkTypes.MapFields))!, typeof(PlainText).GetMethod(nameof(PlainText.Of))!,
        ((Func<string?, int, string, string, List<string>?, bool>)TimerUtil.CheckCond).Method,
    ];

    // Mostly a client runs in the same process, so nobody would notice it in play.
    [Fact]
    public unsafe void The_server_needs_no_state_of_a_client()
    {
        var server = typeof(LocalWorldServer).Assembly;
        server.TryGetRawMetadata(out var start, out var length);
        var metadata = new MetadataReader(start, length);
        var wrong = metadata.MemberReferences
            .Where(member => metadata.GetMemberReference(member).Parent.Kind == HandleKind.TypeReference)
            .Select(member => server.ManifestModule.ResolveMember(MetadataTokens.GetToken(member))!)
            .Where(member => member.DeclaringType!.Assembly == typeof(RkTypes).Assembly).Except(harmless)
            .Select(member => (Member: member, Need: NeedOf(member))).Where(use => use.Need != null)
            .Select(use => $"{use.Member.DeclaringType}.{use.Member.Name} needs {use.Need}");
        Assert.True(!wrong.Any(), string.Join('\n', wrong));
    }

    static string? NeedOf(MemberInfo member) => member switch
    {
        MethodInfo => CodeHash.ObstacleTo(member),
        FieldInfo { IsStatic: true, IsInitOnly: false } => "a client that sets it",
        _ => null,
    };
}
