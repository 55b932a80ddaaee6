/*
 * Checks how Korean particles are matched to the word before them, in filled-in formats and in the
 * built content. The first theory covers LangUtil.Fill, which corrects a particle. The second
 * covers ParticleCheck.FindMisfit, which only reports one. The first fact then runs FindMisfit
 * over the tables, XML and Lua, so its result depends on the second theory holding.
 */
namespace Larkfield.Tests.Core;

public class ParticleTests
{
    /// <summary>
    /// A number counts as it is read aloud: 1,204 ends in a vowel sound and takes 를, while 3 ends
    /// in a consonant and takes 으로. The last row must stay unchanged, because there a space or more
    /// Hangul separates the particle's letters from the role of a particle.
    /// </summary>
    [Theory]
    [InlineData("{0}을 맞이할까요?", "별바라기 미리내", "별바라기 미리내를 맞이할까요?")]
    [InlineData("{0}를 맞이할까요?", "문지기 도담", "문지기 도담을 맞이할까요?")]
    [InlineData("[{0}]으로 갑니다", "종달벌", "[종달벌]로 갑니다")]
    [InlineData("{0}와 {0}은 같다", "골드", "골드와 골드는 같다")]
    [InlineData("{0}이 끝났습니다", "마지막 나룻배", "마지막 나룻배가 끝났습니다")]
    [InlineData("{0:#,0}을 냅니다", 1204, "1,204를 냅니다")]
    [InlineData("Lv.{0}로 키웁니다", 3, "Lv.3으로 키웁니다")]
    [InlineData("{0}을", "[명품] 첫 아침의 신", "[명품] 첫 아침의 신을")]
    [InlineData("{0}이상, {0} 이 사람, {0}은하수", "바다", "바다이상, 바다 이 사람, 바다은하수")]
    public void A_particle_fits_the_value_before_it(string format, object value, string text)
        => Cultures.Each(() => Assert.Equal(text, LangUtil.Fill(format, value)));

    [Theory]
    [InlineData("반딧불 신를 입었습니다", "신를")]
    [InlineData("[별바라기 미리내]을 구매하시겠습니까?", "미리내]을")]
    [InlineData("[E2B04A]두루[-]이 왔습니다", "두루[-]이")]
    [InlineData("종달벌으로 나갑니다", "종달벌으로")]
    [InlineData("마을과 노을은 반딧불 신을 신고 종달벌로 나가는 미리내를 좋아합니다", null)]
    public void A_wrong_particle_behind_a_name_is_found(string text, string? fault)
        => Assert.Equal(fault, ParticleCheck.FindMisfit(text));

    [Fact]
    public void All_texts_of_the_content_have_fitting_particles()
    {
        var cells = from row in ParticleCheck.Rows from cell in row.Cells select (Place: $"{row.Table.File}({row.Line})", Text: cell);
        var lines = from pattern in (string[])["*.xml", "*.lua"]
                    from path in ParticleCheck.FilesOf(pattern)
                    from line in File.ReadLines(path)
                    select (Place: path, Text: line);
        // FindMisfit stops at the first misfit, so a text with two shows the second only once the
        // first is corrected.
        Assert.Empty(from text in cells.Concat(lines)
                     where ParticleCheck.FindMisfit(text.Text) is not null
                     select $"{text.Place}: {ParticleCheck.FindMisfit(text.Text)}");
    }

    // Which Korean particle follows a name depends on how the name's end is pronounced. So a name must not end in
    // something with no clear pronunciation, such as "수프 (L)".
    [Fact]
    public void Each_name_ends_in_what_a_particle_can_follow()
        => Assert.DoesNotContain(ParticleCheck.Names,
            name => !char.IsBetween(name[^1], '가', '힣') && !char.IsAsciiDigit(name[^1]));
}
