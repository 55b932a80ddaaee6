using System.Text.RegularExpressions;
using Larkfield.ContentBuilder;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Core;

/// <summary>Finds Korean grammatical particles that don't fit the name before them, as in "미리내을" instead of "미리내를".
/// Needs all names from the game's tables to tell names and particles apart: "마을" (village) is one word, not "마" with a
/// wrong particle.</summary>
static partial class ParticleCheck
{
    static readonly string[] NameColumns =
    [
        "DP_NAME", "DUNGEON_NAME", "EVENT_NAME", "HERO_NAME_L", "HERO_NAME_S", "ITEM_NAME", "MARKET", "MOB_NAME", "NAME",
        "NPC_NAME", "PASSIVE_NAME", "PVP_NAME", "QUEST_TITLE", "RAID_NAME", "RANK_NAME", "RESOURCE_NAME", "SKILL_NAME",
        "STAGE_NAME", "TALENT_NAME", "TITLE", "TITLE_NAME", "TREE_ACTION_NAME", "UI_TYPE",
    ];

    static readonly string Content = Path.Combine(BuiltContent.Root, "content");

    public static readonly Row[] Rows = [.. FilesOf("*.csv")
        .SelectMany(path => new ContentBuilder.Table(new SourceFile(Path.GetRelativePath(Content, path), File.ReadAllBytes(path))).Rows)];

    /// <summary>All names that may be inserted into a text. Excludes the whole sentences that the table TYPE_INFO
    /// contains.</summary>
    public static readonly string[] Names = [.. Rows.SelectMany(row => NameColumns.Select(column => row[column]))
        .Where(name => Hangul().IsMatch(name) && name.IndexOfAny(['.', '?', '!', '|']) < 0).Distinct()];

    static readonly HashSet<string> LastWords = [.. Names.Select(name => Hangul().Matches(name)[^1].Value)];

    public static IEnumerable<string> FilesOf(string pattern)
        => Directory.EnumerateFiles(Content, pattern, SearchOption.AllDirectories);

    /// <summary>Returns the first Korean particle that doesn't fit the word before it, together with that word. Null if
    /// all fit.</summary>
    public static string? FindMisfit(string text)
        => Inflected().Matches(text).FirstOrDefault(found => LastWords.Contains(found.Groups["word"].Value)
            && LangUtil.Fit(found.Groups["particle"].Value, found.Groups["word"].Value) != found.Groups["particle"].Value)?.Value;

    [GeneratedRegex("[가-힣]+")]
    private static partial Regex Hangul();

    // Finds a Korean word with its particle. Brackets and colour tags may stand between the two.
    [GeneratedRegex("""(?<![가-힣])(?<word>[가-힣]+?)(\[[^\[\]가-힣]*\]|[\])>'])*(?<particle>[을를이가은는과와]|으?로)(?![가-힣])""")]
    private static partial Regex Inflected();
}
