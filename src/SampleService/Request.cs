/*
 * Reads a whole HTTP request and lays it out for the handlers. ReadAsync takes path, headers and
 * query, then copies the body to memory or a temporary file, and AddBody sorts it into form fields
 * and file parts. Bodies of other types are only measured. File parts are given the body's stream
 * and an offset, so the request must stay undisposed while they are read.
 */
using System.IO.MemoryMappedFiles;
using System.Net;
using System.Text;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace SampleService;

/// <summary>A request with its query and form fields in one table, since callers send the same call both ways.</summary>
public sealed class Request : IDisposable
{
    /// <summary>
    /// 512 MiB, also set as the server's limit. It must stay below 2 GiB, since AddBody casts the
    /// file's length to int.
    /// </summary>
    internal const int LargestBody = 512 << 20;
    const int LargestInMemory = 1 << 20, LargestText = 16 << 20;

    /// <summary>A film waits in a file of its own: the service runs inside the program, whose memory it would fill.</summary>
    Stream content;

    public string Method { get; private init; }
    /// <summary>Without the leading slash and the query.</summary>
    public string Path { get; private init; }
    /// <summary>The path without the edition's "v1/" and without a slash at the end.</summary>
    public string Call { get; private init; }
    public Dictionary<string, string> Fields { get; } = new(StringComparer.Ordinal);
    public Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);
    public List<FilePart> Files { get; } = [];
    public long BodyLength { get; private set; }
    public bool IsRead => Method is "GET" or "HEAD";

    public string this[string field] => Fields.GetValueOrDefault(field, "");
    /// <summary>
    /// Missing, malformed and overflowing numbers give 0.
    /// </summary>
    public int Number(string field) => int.TryParse(this[field], out int n) ? n : 0;

    internal static async Task<Request> ReadAsync(HttpContext context)
    {
        HttpRequest source = context.Request;
        // As it came: the server's own path leaves an escaped slash escaped.
        string target = context.Features.Get<IHttpRequestFeature>().RawTarget;
        // The query is cut off before decoding, so an escaped question mark stays in the path:
        // "/v1/a%3Fb?x=1" gives "v1/a?b".
        string path = Uri.UnescapeDataString(target.Split('?')[0]).TrimStart('/');
        var request = new Request { Method = source.Method, Path = path, Call = WithoutEdition(path) };
        foreach ((string name, var value) in source.Headers) request.Headers[name] = value;
        // The query goes first, so a form field of the same name replaces its value.
        request.AddPairs(source.QueryString.Value.TrimStart('?'));
        try
        {
            if (context.Features.Get<IHttpRequestBodyDetectionFeature>().CanHaveBody)
                await request.ReadBodyAsync(source).ConfigureAwait(false);
        }
        catch
        {
            // The caller gets no object to dispose when reading fails, so the temporary file is
            // closed, and thereby deleted, here.
            request.Dispose();
            throw;
        }
        return request;
    }

    static string WithoutEdition(string path)
    {
        string[] parts = path.Split('/', StringSplitOptions.RemoveEmptyEntries);
        // Only leading parts go: "v1/v2/materials/" gives "materials", while "v10/materials" stays
        // as it is.
        return string.Join('/', parts.SkipWhile(p => p.Length == 2 && p[0] == 'v' && char.IsAsciiDigit(p[1])));
    }

    public void Dispose() => content?.Dispose();

    async Task ReadBodyAsync(HttpRequest source)
    {
        // Without a declared length the comparison with null is false, so such a body goes to a
        // file.
        content =
            source.ContentLength <= LargestInMemory
                ? new MemoryStream()
                : File.Create(System.IO.Path.GetTempFileName(), 0, FileOptions.DeleteOnClose);
        await source.Body.CopyToAsync(content).ConfigureAwait(false);
        // An empty file cannot be mapped, so it is passed over and BodyLength stays 0.
        if (content is MemoryStream memory) AddBody(source.ContentType ?? "", memory.ToArray());
        else if (content.Length > 0) AddBody(source.ContentType ?? "", (FileStream)content);
    }

    unsafe void AddBody(string contentType, FileStream file)
    {
        using var map = MemoryMappedFile.CreateFromFile(file, null, 0, MemoryMappedFileAccess.Read, HandleInheritability.None,
            leaveOpen: true);
        using MemoryMappedViewAccessor view = map.CreateViewAccessor(0, 0, MemoryMappedFileAccess.Read);
        // The span is valid only while the view is open, so text must be copied out before this
        // returns. The length comes from the file, as a view may be rounded up to whole pages.
        AddBody(contentType, new ReadOnlySpan<byte>((void*)view.SafeMemoryMappedViewHandle.DangerousGetHandle(), (int)file.Length));
    }

    void AddBody(string contentType, ReadOnlySpan<byte> body)
    {
        BodyLength = body.Length;
        if (contentType.StartsWith("application/x-www-form-urlencoded", StringComparison.OrdinalIgnoreCase)) AddPairs(TextOf(body));
        else if (contentType.StartsWith("multipart/form-data", StringComparison.OrdinalIgnoreCase)) AddParts(contentType, body);
    }

    /// <summary>Unlike a file it stays in memory.</summary>
    static string TextOf(ReadOnlySpan<byte> bytes) => bytes.Length <= LargestText
        ? Encoding.UTF8.GetString(bytes)
        : throw new BadHttpRequestException("Only a file may be so large.", StatusCodes.Status413PayloadTooLarge);

    void AddPairs(string text)
    {
        foreach (string pair in text.Split('&', StringSplitOptions.RemoveEmptyEntries))
        {
            // Only the first equals sign divides: "a=b=c" gives a the value "b=c".
            int equals = pair.IndexOf('=');
            string name = equals < 0 ? pair : pair[..equals];
            Fields[WebUtility.UrlDecode(name)] = equals < 0 ? "" : WebUtility.UrlDecode(pair[(equals + 1)..]);
        }
    }

    void AddParts(string contentType, ReadOnlySpan<byte> body)
    {
        string boundary = Value(contentType, "boundary");
        // The line break before a boundary belongs to it, not to the part's content. The first
        // boundary opens the body without one, hence the two bytes skipped below.
        byte[] mark = Encoding.ASCII.GetBytes("\r\n--" + boundary);
        if (boundary == "" || !body.StartsWith(mark.AsSpan(2))) return;

        body = body[(mark.Length - 2)..];
        while (!body.StartsWith("--"u8))
        {
            int head = body.IndexOf("\r\n\r\n"u8), end = body.IndexOf(mark);
            // An unfinished part ends the reading; the parts before it are kept.
            if (head < 0 || end < head + 4) return;
            // The span shrinks from the front, so the offset adds what was already passed: with
            // 500 bytes in all, 300 left and head at 80, the content starts at 284.
            AddPart(Encoding.UTF8.GetString(body[..head]), body[(head + 4)..end], BodyLength - body.Length + head + 4);
            body = body[(end + mark.Length)..];
        }
    }

    void AddPart(string head, ReadOnlySpan<byte> part, long offset)
    {
        string disposition = head.Split("\r\n")
            .FirstOrDefault(l => l.StartsWith("Content-Disposition", StringComparison.OrdinalIgnoreCase))
            ?? "";
        string field = Value(disposition, "name"), file = Value(disposition, "filename");
        if (file != "") Files.Add(new FilePart(field, content, offset, part.Length));
        else Fields[field] = TextOf(part);
    }

    static string Value(string header, string name)
    {
        // Pieces are compared from their start, so "name" does not find "filename".
        foreach (string piece in header.Split(';', StringSplitOptions.TrimEntries))
            if (piece.StartsWith(name + "=", StringComparison.OrdinalIgnoreCase)) return piece[(name.Length + 1)..].Trim('"');
        return "";
    }
}
