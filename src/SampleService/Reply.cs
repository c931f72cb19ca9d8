/*
 * Describes an answer as a value and writes it to the HTTP response. The factory methods build it
 * from a status, an address, text, JSON or a file, and SendAsync turns it into headers and body. A
 * file is only named until then: its type is settled when the reply is made, its content is read
 * when it is sent.
 */
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

namespace SampleService;

public sealed record Reply(int Status, string ContentType, byte[] Body, string FilePath = null, string Location = null)
{
    static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static Reply Empty(int status) => new(status, "text/plain", []);
    public static Reply Redirect(string address) => Empty(302) with { Location = address };
    public static Reply Text(string text, int status = 200) => new(status, "application/json; charset=utf-8", Encoding.UTF8.GetBytes(text));
    public static Reply Json(JsonNode answer) => Text(answer.ToJsonString(Readable));
    /// <summary>
    /// A null path counts as not found. The check comes first because TypeOf may open the file.
    /// </summary>
    public static Reply File(string path) => path != null && System.IO.File.Exists(path) ? new(200, TypeOf(path), null, path) : Empty(404);

    static string TypeOf(string path) => Path.GetExtension(path).ToLowerInvariant() switch
    {
        ".html" => "text/html; charset=utf-8",
        ".json" => "application/json; charset=utf-8",
        ".txt" => "text/plain; charset=utf-8",
        ".png" => "image/png",
        ".jpg" or ".jpeg" => "image/jpeg",
        ".mp3" => "audio/mpeg",
        ".mp4" => "video/mp4",
        "" when IsFilm(path) => "video/mp4",
        _ => "application/octet-stream",
    };

    /// <summary>Uploads are stored under keys without an ending.</summary>
    internal static bool IsFilm(string path)
    {
        using FileStream file = System.IO.File.OpenRead(path);
        // An MP4 file usually starts with a four-byte length and the letters "ftyp", so eight
        // bytes decide; a shorter file is no film.
        Span<byte> head = stackalloc byte[8];
        return file.Read(head) == head.Length && head.EndsWith("ftyp"u8);
    }

    /// <summary>Cut: announces the whole length and sends half. The server then breaks the connection.</summary>
    internal async Task SendAsync(HttpContext context, bool cut)
    {
        using Stream content = FilePath != null ? System.IO.File.OpenRead(FilePath) : new MemoryStream(Body);
        HttpResponse response = context.Response;
        response.StatusCode = Status;
        response.ContentType = ContentType;
        // Without a cut, HEAD gets this length too, though no body follows.
        response.ContentLength = content.Length;
        if (Location != null) response.Headers.Location = Location;
        if (cut)
        {
            // Of 1,001 bytes 500 are sent, while the announced length stays 1,001.
            var half = new byte[content.Length / 2];
            content.ReadExactly(half);
            await response.Body.WriteAsync(half).ConfigureAwait(false);
        }
        else if (context.Request.Method != "HEAD") await content.CopyToAsync(response.Body).ConfigureAwait(false);
    }
}
