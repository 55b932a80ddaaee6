namespace Larkfield.Tests.Net;

/// <summary>The messages that the player sees when the game socket fails.</summary>
static class Prompt
{
    public const string NoServer = "서버 접속에 실패했습니다.";
    public const string NoAnswer = "서버와의 연결에 실패하여\n타이틀 화면으로 돌아갑니다.";
    public const string Lost = "서버와의 연결이 끊어졌습니다.\n타이틀 화면으로 돌아갑니다.";
    public const string Refused = "서버 연결이 원할하지 않아\n타이틀 화면으로 돌아갑니다.";
    public const string ResyncRefused = "서버와의 재연결에 실패하여\n타이틀 화면으로 돌아갑니다.";
    public const string Offer = "서버와의 연결이 끊어졌습니다.\n다시 연결하시겠습니까?";
}
