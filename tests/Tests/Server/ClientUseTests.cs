using System.Text.RegularExpressions;
using static Larkfield.Tests.Screens.LayoutNameTests;

namespace Larkfield.Tests.Server;

public sealed partial class ClientUseTests
{
    // They may ask the tables, settings or language of a running client. Mostly one runs in the same process, so nobody
    // would notice it in play.
    [Fact]
    public void The_server_reads_none_of_the_values_that_records_have_for_screens()
        => Assert.Empty(Read("src/LocalWorld", "*.cs")
            .SelectMany(file => ScreenValue().Matches(file.Text).Select(use => $"{file.File}: {use.Value}")));

    // DP_ORDER and DP_YN are columns of tables.
    [GeneratedRegex(@"\b(\w+_(DP|LT)|DP_(?!ORDER\b|YN\b)\w+)\b")]
    private static partial Regex ScreenValue();
}
