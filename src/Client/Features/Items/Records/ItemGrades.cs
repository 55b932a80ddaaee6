using Larkfield;

namespace rk;

/// <summary>The six grades of items, numbered from 1.</summary>
public static class ItemGrades
{
    static readonly string[] Codes = ["COMMON", "UNCOMMON", "RARE", "EPIC", "LEGENDARY", "MYTHIC"];
    static readonly string[] Words = ["일반", "고급", "희귀", "영웅", "전설", "신화"];

    /// <summary>The number of a grade's code; 0 for an unknown one.</summary>
    public static int NumberOf(string? code) => Array.IndexOf(Codes, code) + 1;

    /// <summary>The code of a grade's number; empty for an unknown one.</summary>
    public static string CodeOf(int number) => Codes.ElementAtOrDefault(number - 1) ?? "";

    /// <summary>The word for a grade. A text that is no grade stays as it is.</summary>
    public static string WordOf(string? code) => NumberOf(code) is > 0 and var number ? L.T(Words[number - 1])! : code ?? "";

    /// <summary>The condition of the sockets that take a crystal of this grade: two grades share one.</summary>
    public static string SocketOf(string? code) => NumberOf(code) is > 0 and var number ? Codes[(number - 1) / 2] : code ?? "";
}
