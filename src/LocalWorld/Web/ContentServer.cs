using System.IO.Compression;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;

namespace Larkfield.LocalWorld;

/// <summary>Serves what the client downloads: the server-information file, the manifest, bundles, the static database
/// and the store's pictures.</summary>
sealed class ContentServer(ContentFolder content, Action<rk.ServerInfo>? changeInfo)
{
    public const string Base = "/content";
    static readonly string[] Methods = ["GET", "HEAD"];

    // The page that opens when the client needs a newer version. There is no app store, so the page explains how to
    // build that version.
    const string StorePage = """
        <!doctype html><html lang="ko"><meta charset="utf-8"><title>종달벌</title>
        <body style="background:#141C38;color:#F2E9D8;font:20px/1.7 sans-serif;text-align:center;padding-top:20vh">
        <h1 style="color:#E2B04A">종달벌</h1><p>게임을 끝내고 <code>git pull</code>로 새 소스를 받은 뒤 <code>./play</code>로 시작하면 새 버전이 만들어집니다.</p></body></html>
        """;

    public void Map(WebApplication app)
    {
        var routes = app.MapGroup(Base);
        routes.MapMethods("/conf/android/release/{version}/server_info.conf", Methods, SendServerInfo);
        routes.MapMethods("/manifest/{name}", Methods, http => Send(http, content.FindManifest(Name(http))));
        routes.MapMethods("/ab/android/{version}/{name}", Methods, http => Send(http, content.FindBundle(Name(http))));
        routes.MapMethods("/banner/{name}", Methods, http => Send(http, content.FindBanner(Name(http))));
        routes.MapMethods("/store", Methods, http => Results.Content(StorePage, "text/html; charset=utf-8").ExecuteAsync(http));
        routes.MapMethods("/resource/{name}", Methods, http => SendPacked(http, content.FindDatabase(Name(http))));
    }

    Task SendServerInfo(HttpContext http)
    {
        var version = (string)http.Request.RouteValues["version"]!;
        var info = new rk.ServerInfo
        {
            MIN_VERSION = version,
            MAX_VERSION = content.Version ?? version,
            GUEST_YN = "Y",
            TALK_YN = "Y",
            CHANNEL_YN = "Y",
            VOICETALK_YN = "Y",
            STOREKIT_YN = "Y",
            FAKEAD_YN = "N",
            WITHDRAW_TEXT_YN = "Y",
            FLATRATE_YN = "Y",
            APPSTORE_BUILD_YN = "N",
            NOTIFY_YN = "N",
            NOTIFY_MESSAGE = "",
            MARKET_URL = $"http://{http.Request.Host}{Base}/store",
            GAME_ZONE = "local",
            HALVERN_SZONE = "local",
            HALVERN_SLOG_YN = "N",
            // Use the host name from the request, because the server may have several.
            SERVER_ADDR = http.Request.Host.Value,
            MANIFEST_URL = content.Manifest is { } name ? $"http://{http.Request.Host}{Base}/manifest/{name}" : "",
        };
        changeInfo?.Invoke(info);
        return http.Response.WriteAsJsonAsync(info, Json.Wire);
    }

    static string Name(HttpContext http) => (string)http.Request.RouteValues["name"]!;

    static async Task Send(HttpContext http, string? path)
    {
        if (!Found(http, path))
            return;
        http.Response.ContentLength = new FileInfo(path!).Length;
        if (!HttpMethods.IsHead(http.Request.Method))
            await http.Response.SendFileAsync(path!);
    }

    // Compresses a file while sending it. The reply has no Content-Encoding header, because the client decompresses the
    // file itself.
    static async Task SendPacked(HttpContext http, string? path)
    {
        if (!Found(http, path) || HttpMethods.IsHead(http.Request.Method))
            return;
        await using var file = File.OpenRead(path!);
        await using var packed = new BrotliStream(http.Response.Body, CompressionLevel.Fastest, leaveOpen: true);
        await file.CopyToAsync(packed, http.RequestAborted);
    }

    static bool Found(HttpContext http, string? path)
    {
        http.Response.StatusCode = path == null ? StatusCodes.Status404NotFound : StatusCodes.Status200OK;
        http.Response.ContentType = "application/octet-stream";
        return path != null;
    }
}
