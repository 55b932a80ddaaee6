using System.Text.RegularExpressions;
using static Larkfield.Tests.Screens.LayoutNameTests;

namespace Larkfield.Tests.Screens;

/// <summary>Compares the mark `UnusedHere` with what code and content really use, so that readers can trust it.</summary>
public sealed partial class UnusedTypeTests
{
    sealed record Declaration(string File, string Name, bool IsPublic, bool IsMarked, HashSet<string> Words);

    [Fact]
    public void Exactly_the_public_types_that_nothing_here_uses_are_marked()
    {
        var types = Read("src", "*.cs").SelectMany(FindTypes).ToList();
        var client = types.Where(type => type.File.StartsWith("src/Client", StringComparison.Ordinal)).ToLookup(type => type.Name);
        var used = Read("content", "*.xml").Concat(Read("content", "*.lua")).Concat(Read("content", "*.csv"))
            .SelectMany(file => Words(file.Text)).ToHashSet();
        // Whatever a used type names is used, too.
        var next = new Queue<Declaration>(types.Where(type => !client[type.Name].Any(part => part.IsPublic)));
        foreach (var type in client.Where(type => used.Contains(type.Key)).SelectMany(type => type))
            next.Enqueue(type);
        while (next.TryDequeue(out var user))
            foreach (var name in user.Words.Where(used.Add))
                foreach (var type in client[name])
                    next.Enqueue(type);

        var wrong = client
            .Where(type => type.Any(part => part.IsPublic) && type.Any(part => part.IsMarked) == used.Contains(type.Key))
            .Select(type => $"{type.First().File}: {type.Key} is "
                + (used.Contains(type.Key) ? "used: remove the mark" : "unused: mark it"));
        Assert.True(!wrong.Any(), string.Join('\n', wrong));
    }

    // Leaves out the battle's messages, which are found by their codes.
    static IEnumerable<Declaration> FindTypes((string File, string Text) file)
        => TopLevelType().Matches(Comment().Replace(file.Text, "")).Where(type => !type.Value.Contains("[Code("))
            .Select(type => new Declaration(file.File, type.Groups["name"].Value, type.Groups["access"].Value == "public",
                type.Value.Contains("[UnusedHere]"), [.. Words(type.Value).Where(word => word != type.Groups["name"].Value)]));

    static IEnumerable<string> Words(string text) => Word().Matches(text).Select(word => word.Value);

    // A declaration at the beginning of a line, with its attributes, up to the brace that ends it.
    [GeneratedRegex(@"^(\[.*\n)*((?<access>public|internal) )?((static|sealed|abstract|partial|readonly|unsafe|ref) )*"
        + @"(class|struct|interface|enum|record( struct| class)?|delegate [\w<>\[\]?.]+) (?<name>\w+)(.*;$|(.*\n)+?\})", RegexOptions.Multiline)]
    private static partial Regex TopLevelType();

    [GeneratedRegex(@"(^|\s)//.*")]
    private static partial Regex Comment();

    [GeneratedRegex(@"\w+")]
    private static partial Regex Word();
}
