using System.Text.RegularExpressions;

namespace Larkfield.Tests.Screens;

/// <summary>Searches code and layouts for mistakes that the compiler doesn't find, such as opening a layout that
/// doesn't exist.</summary>
public sealed partial class LayoutNameTests
{
    internal static IEnumerable<(string File, string Text)> Read(string folder, string pattern)
        => Directory.EnumerateFiles(Path.Combine(BuiltContent.Root, folder), pattern, SearchOption.AllDirectories)
            .Select(path => (File: Path.GetRelativePath(BuiltContent.Root, path), Path: path))
            .Where(found => !found.File.Contains("/obj/"))
            .Select(found => (found.File, File.ReadAllText(found.Path)));

    static IEnumerable<(string Place, string Value)> Find(IEnumerable<(string File, string Text)> sources, Regex what)
        => from source in sources
           from match in what.Matches(source.Text)
           select ($"{source.File}({source.Text.AsSpan(0, match.Index).Count('\n') + 1})", match.Groups["value"].Value);

    [Fact]
    public void Every_layout_that_code_or_a_layout_opens_by_name_exists()
    {
        var (code, layouts) = (Read("src/Client", "*.cs").Concat(Read("content", "*.lua")).ToList(), Read("content",
            "*.xml").ToList());
        var there = layouts.Select(layout => Path.GetFileNameWithoutExtension(layout.File)).ToHashSet();
        there.Add("AutoDisassemblePopup2");   // opened by a method that only layouts can call

        var unknown = Find(code, OpenedByCode()).Concat(Find(layouts, OpenedByLayout()))
            .Where(use => !there.Contains(use.Value))
            .Select(use => $"{use.Place}: there is no layout {use.Value}.{TypeTable.Suggest(use.Value, there)}");
        Assert.True(!unknown.Any(), string.Join('\n', unknown));
    }

    [Fact]
    public void Widgets_name_their_colours_and_text_styles()
    {
        var numbers = Find(Read("content", "*.xml").Where(file => !file.Text.Contains("<Atlas ")), OwnLook())
            .Select(use => $"{use.Place}: {use.Value}");
        Assert.True(!numbers.Any(), "Take a name of Look.cs in place of\n" + string.Join('\n', numbers));
    }

    // A line may have more than 140 characters only if most of it is a single text or path.
    [Fact]
    public void Content_lines_fit_an_editor()
    {
        var tooLong = Find(Read("content", "*.xml"), LongLine())
            .Where(line => !line.Value.Split('"').Any(part => part.Length > line.Value.Length / 2))
            .Select(line => line.Place).ToList();
        Assert.True(tooLong.Count == 0, "Break these near 120 characters:\n" + string.Join('\n', tooLong));
    }

    [GeneratedRegex("^(?<value>.{141,})$", RegexOptions.Multiline)]
    private static partial Regex LongLine();

    [GeneratedRegex("""
        \b(showPopup|showQuestScene|showTutorial(Popup)?|showDirectWarp|showQuestTitle|ToastPopup|InstantiatePopupAnchored
            |ShowContentsOpen|getSlot\w*|SlotInstantiate\w+|_showConfirmPopup2?|hasPopup|PopupManager\.close
            |(Un)?LoadScenes?|showMenuLayer)\(\s*"(?<value>\w+)"[,)]
        | popupName\s*[:=]\s*"(?<value>\w+)"
        | VLAssetManager\.(POPUP|SLOT|MENU|PREFAB),\s*"(?<value>\w+)"[,)]
        | "(?<value>[A-Z][a-zA-Z]+(Popup|Toast)\d?)"(?!\s*\+)
        """, RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex OpenedByCode();

    [GeneratedRegex(@"\b(SceneName|[pP]opupName|child_key)=""(?<value>\w+)""")]
    private static partial Regex OpenedByLayout();

    [GeneratedRegex(
        @"<(Label|Sprite|Button|PopupList|TextureWidget)\s[^>]*?(?<value>\w+=""#[0-9A-Fa-f]{6,8}""|fontSize=""\d+"")")]
    private static partial Regex OwnLook();
}
