using System.Text;

namespace Larkfield.ContentBuilder;

/// <summary>Rejects Korean words for which the game uses another word, so that each thing has the same name on all
/// screens.</summary>
static class WordCheck
{
    static readonly (byte[] Word, string Instead)[] Replaced =
    [
        .. from pair in ((string Word, string Instead)[])
            [
                ("기술", "스킬"), ("재능", "특성"), ("괴물", "몬스터"), ("보석", "크리스탈 or 룬"), ("거래소", "거래중개소"),
                ("일행", "파티"), ("길드 나무", "티아란의 나무"), ("붉은 별조각", "레드잼"), ("수집첩", "컬렉션 도감"), ("소켓", "홈"),
                ("반복 퀘스트", "지역 퀘스트"), ("숫돌 가루", "숫돌가루"), ("각성석", "각성의돌"), ("등지기", "등불지기"),
                ("메달", "업적 포인트"), ("알림판", "공지"), ("자동 추적", "자동 진행"),
            ]
            select (Encoding.UTF8.GetBytes(pair.Word), pair.Instead),
    ];

    public static IEnumerable<Problem> Run(SourceFile file)
    {
        if (Path.GetExtension(file.Path) is not (".xml" or ".csv" or ".lua"))
            yield break;
        foreach (var (word, instead) in Replaced)
            for (var at = Find(word, 0); at >= 0; at = Find(word, at + word.Length))
                yield return new(file.Path, file.Content.Span[..at].Count((byte)'\n') + 1,
                    $"Write {instead} for {Encoding.UTF8.GetString(word)}: the game has one name for each thing");

        int Find(byte[] word, int from)
        {
            var index = file.Content.Span[from..].IndexOf(word);
            return index < 0 ? -1 : from + index;
        }
    }
}
