namespace Larkfield;

/// <summary>Sample data with an icon and a name, for the demo screens.</summary>
public class Sample : HaveMapperUpdate
{
    public string NAME = "", DETAIL = "", TEXT = "", ICON = "";
    public int NUMBER, COUNT, PRICE, GRADE = 1;
}
