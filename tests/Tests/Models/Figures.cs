namespace Larkfield.Tests.Models;

/// <summary>The names of all characters in content/models, by kind.</summary>
static class Figures
{
    public static readonly string[] Heroes =
    [
        "HaramA", "HaramB", "HaramC", "HaramDoll", "DodamA", "DodamB", "DodamC", "DodamDoll",
        "MirinaeA", "MirinaeB", "MirinaeC", "MirinaeDoll",
    ];

    public static readonly string[] Costumes =
        ["HaramRabbit", "HaramMagpie", "DodamBear", "DodamCaptain", "MirinaeFox", "MirinaeMoonlit"];

    public static readonly string[] Folk =
        ["Oki", "Baker", "Duru", "Barami", "Danjam", "Yakson", "Gardener", "Gardener2", "Warden", "Haenim", "Dalnim"];

    public static readonly string[] Animals = ["Porong", "Mongsil", "GreatLark", "Eunbi", "Boreum"];

    public static readonly string[] Monsters =
        ["Capling", "Sporecap", "Mosshorn", "Scarecrow", "Crow", "Barkbeast", "GoldenBeast", "KingCap", "Ferryman", "Owl"];

    public static readonly string[] Things =
        ["LanternFlower", "QuestBoard", "Portal", "WarpPortal", "GuildTree", "Watchtower", "Gate"];

    public static string[] All => [.. Heroes, .. Costumes, .. Folk, .. Animals, .. Monsters, .. Things];
}
