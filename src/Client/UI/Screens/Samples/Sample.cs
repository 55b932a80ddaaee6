namespace Larkfield;

/// <summary>Anything with a picture and a name, for screens that show samples.</summary>
public class Sample : HaveMapperUpdate
{
    public string NAME = "", DETAIL = "", TEXT = "", ICON = "";
    public int NUMBER, COUNT, PRICE, GRADE = 1;
}
