namespace Larkfield.Tests.StaticData;

public sealed class EmptyQueryTests
{
    [Theory]
    [InlineData("")]
    [InlineData(" -- only a comment")]
    public void A_query_without_a_statement_is_an_error_and_no_crash(string query)
    {
        using var connection = new SQLiteConnection(":memory:");
        Assert.Throws<SQLiteException>(() => connection.FastQueryScalarString(query, []));
    }
}
