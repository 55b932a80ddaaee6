using Microsoft.AspNetCore.Http;

namespace Larkfield.LocalWorld;

/// <summary>Lets tests delay HTTP requests, and replace their replies by errors or other texts.</summary>
static class Interference
{
    public static async Task Apply(HttpContext http, Func<Task> next, TestSwitches switches)
    {
        var rule = switches.RuleFor(http.Request.Path.Value ?? "");
        if (rule == null)
        {
            await next();
            return;
        }
        try
        {
            await rule.Wait(http.RequestAborted);
        }
        catch (OperationCanceledException)
        {
            return;   // The client has closed the connection.
        }
        if (rule.ErrorCode is { } code)
        {
            if (http.Request.Path.StartsWithSegments("/info"))
                await http.Response.WriteAsync(code.ToString());
            else
                http.Response.StatusCode = code;
        }
        else if (rule.Body is { } body)
            await http.Response.WriteAsync(body);
        else
            await next();
    }
}
