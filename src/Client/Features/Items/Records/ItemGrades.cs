using Larkfield;

namespace rk;

/// <summary>The six grades of items, numbered from 1.</summary>
public static class ItemGrades
{
    static readonly string[] Codes = ["COMMON", "UNCOMMON", "RARE", "EPIC", "LEGENDARY", "MYTHIC"];
    static readonly string[] Words = ["일반", "고급", "희귀", "영웅", "전설", "신화"];

    /// <summary>Returns the number of a grade from its code, or 0 for an unknown code.</summary>
    public static int NumberOf(string? code) => Array.IndexOf(Codes, code) + 1;

    /// <summary>Returns the code of an item grade from its number, such as "RARE" for 3. Returns an empty string for an
    /// unknown number.</summary>
    public static string CodeOf(int number) => Codes.ElementAtOrDefault(number - 1) ?? "";

    /// <summary>Returns the localized name of a grade. Unknown codes are returned unchanged.</summary>
    public static string WordOf(string? code) => NumberOf(code) is > 0 and var number ? L.T(Words[number - 1])! : code ?? "";

    /// <summary>Returns the grade code that marks the sockets for crystals of this grade. Crystals of grades 1 and 2
    /// fit the same sockets, as do those of 3 and 4, and so on.</summary>
    public static string SocketOf(string? code) => NumberOf(code) is > 0 and var number ? Codes[(number - 1) / 2] : code ?? "";
}
