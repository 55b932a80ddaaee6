namespace Larkfield;

/// <summary>A sign-in channel with its sprite and texts, for the screens that link channels.</summary>
sealed record LinkedChannel(Halvern.CHANNEL Channel, string SpritePrefix, string UnlinkText)
{
    public static readonly LinkedChannel Facebook = new(Halvern.CHANNEL.FACEBOOK, "Account_Facebook_", "연결을 해제하시겠습니까?");

    public static readonly LinkedChannel Google = new(Halvern.CHANNEL.GOOGLEPLUS, "Account_Google_",
        "연결해제를 하시면, 게임이 제공하는 소셜기능을 더 이상 사용할 수 없습니다.\n 해제 하시겠습니까?");

    public static readonly LinkedChannel[] All = [Google, Facebook];

    public string Sprite(bool isLinked) => SpritePrefix + (isLinked ? "Connected" : "Disconnected");
}
