using System.Net.Http.Headers;
using System.Runtime.ExceptionServices;
using System.Text;
using CSUtils;
using StageEngine;

namespace StgUtils;

public enum WebState { Initial, Queued, Processing, Finished, Error, Aborted, ConnectionTimedOut, TimedOut }

public sealed record WebFile(string Field, string FileName, string ContentType, byte[] Bytes)
{
    /// <summary>In place of the bytes: a file that is read while it is sent.</summary>
    public string Path { get; init; }
    /// <summary>How much of that file has gone out, from 0 to 1, on any thread.</summary>
    public Action<float> Sent { get; init; }
}

/// <summary>
/// One exchange with a server, or the reading of a local file. It works on other threads and reports on the main one, exactly once,
/// unless it was aborted before. An answer that is to be saved lies beside its place until it is complete.
/// </summary>
public sealed class WebCall(string method, string url)
{
    const int BlockSize = 1 << 16, MostRedirects = 10;
    /// <summary>Before a line that has broken is tried again.</summary>
    public static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    /// <summary>Files with the login in them.</summary>
    public const string SecretEnding = ".secret";
    /// <summary>Of an answer that is not written to a file.</summary>
    const long MostInMemory = 64 << 20;

    /// <summary>Who is logged in, and where, is told to the service only, never to a host that an answer sends us to.</summary>
    public static readonly string[] LoginHeaders = ["uid", "token", "service_key", "device-id"];

    static int world;
    static WebCall() => FrameLoop.Beginning += () => (world, Clock) = (world + 1, TimeProvider.System);

    /// <summary>What timeouts are measured with.</summary>
    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    readonly CancellationTokenSource stop = new(System.Threading.Timeout.InfiniteTimeSpan, Clock);
    readonly int madeIn = world;
    Action<WebCall> ended;
    internal Action Aborted;
    /// <summary>For what has not come yet of a file, when the line breaks; null when its server gives only whole ones.</summary>
    Func<Task<HttpResponseMessage>> askForRest;
    long received, reported;
    int reportIsPending;
    volatile bool isAborted;

    public string Method { get; } = method;
    public string Url { get; } = url;
    public Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);
    public List<KeyValuePair<string, string>> Form { get; } = [];
    public List<WebFile> Files { get; } = [];
    public string RawText { get; set; }
    public byte[] RawBytes { get; set; }
    /// <summary>
    /// Seconds that may pass without a byte; 0 for any time. It begins anew with each block that is sent or received, so that a
    /// large file may take as long as it keeps moving.
    /// </summary>
    public double Timeout { get; set; } = 15;
    public double ConnectTimeout { get; set; } = 10;
    /// <summary>Dialled in place of what the name service says; name and certificate stay those of the address.</summary>
    public string DialAddress { get; set; }
    /// <summary>Puts the answer into this file in place of <see cref="Bytes"/>.</summary>
    public string SavePath { get; set; }
    /// <summary>Puts a successful answer into this stream in place of <see cref="Bytes"/>, and closes it in any case.</summary>
    public Stream SaveStream { get; set; }
    /// <summary>How long the saved file must be, where the caller knows; another one is not put into place.</summary>
    public long WantedLength { get; set; }
    /// <summary>Received so far, and in all: 0 when the server does not say.</summary>
    public Action<long, long> Progress { get; set; }

    public WebState State { get; private set; }
    /// <summary>-1 without an answer.</summary>
    public int Code { get; private set; } = -1;
    public string StatusMessage { get; private set; } = "";
    public byte[] Bytes { get; private set; }
    public long ContentLength { get; private set; }
    public Exception Error { get; private set; }
    public bool IsSuccess => State == WebState.Finished && (Code is >= 200 and < 300 || Code == 304);
    public string Text => Bytes == null ? "" : Encoding.UTF8.GetString(Bytes).TrimStart('\uFEFF');

    /// <summary>Where code and settings may come from: nobody on the way can change them.</summary>
    public static bool IsSafeSource(string url) =>
        !IsWebAddress(url) || Uri.TryCreate(url, UriKind.Absolute, out Uri uri) && (uri.Scheme == "https" || uri.IsLoopback);

    public static bool IsWebAddress(string url) => url.AsSpan().TrimStart().StartsWith("http", StringComparison.OrdinalIgnoreCase);

    public void Send(Action<WebCall> whenEnded)
    {
        ended = whenEnded;
        State = WebState.Queued;
        BackgroundWork.Run(RunAsync);
    }

    /// <summary>For start-up, before there are frames: blocks the caller.</summary>
    public void SendAndWait() => Task.Run(ExchangeAsync).Wait();

    /// <summary>Ends silently; what was saved of the answer is removed.</summary>
    public void Abort()
    {
        isAborted = true;
        State = WebState.Aborted;
        stop.Cancel();
        Aborted?.Invoke();
    }

    void RenewTime()
    {
        if (Timeout > 0) stop.CancelAfter(TimeSpan.FromSeconds(Timeout));
    }

    async Task RunAsync()
    {
        await ExchangeAsync().ConfigureAwait(false);
        FrameLoop.Post(() =>
        {
            if (!isAborted && madeIn == world) ended?.Invoke(this);
        });
    }

    async Task ExchangeAsync()
    {
        WebState state;
        try
        {
            RenewTime();
            State = WebState.Processing;
            if (IsWebAddress(Url)) await AskServerAsync().ConfigureAwait(false);
            else await ReadFileAsync().ConfigureAwait(false);
            state = WebState.Finished;
        }
        catch (Exception e)
        {
            Error = e;
            state = e is OperationCanceledException ? WebState.TimedOut
                : e.GetBaseException() is ConnectTimeoutException ? WebState.ConnectionTimedOut
                : WebState.Error;
        }
        try { SaveStream?.Dispose(); }
        catch (IOException) { state = WebState.Error; }
        State = isAborted ? WebState.Aborted : state;
    }

    async Task ReadFileAsync()
    {
        string path = CString.SetWWWPath(Url);
        // Scripts ask too, and may put an address together from parts.
        if (!File.Exists(path) || path.EndsWith(SecretEnding, StringComparison.OrdinalIgnoreCase))
        {
            (Code, StatusMessage) = (404, "文件不存在 " + path);
            return;
        }
        await using FileStream file = File.OpenRead(path);
        ContentLength = file.Length;
        if (Method != "HEAD") await TakeBodyAsync(file).ConfigureAwait(false);
        Code = 200;
    }

    async Task AskServerAsync()
    {
        var address = new Uri(Url);
        // A file of this computer may be called "F#.mp3".
        if (address.IsLoopback) address = new Uri(Url.Replace("#", "%23"));
        bool isBodyDropped = false;
        for (int redirects = 0; ; redirects++)
        {
            using HttpRequestMessage request = MakeRequest(address, isBodyDropped);
            using HttpResponseMessage response = await WebConnections.Client.SendAsync(
                request, HttpCompletionOption.ResponseHeadersRead, stop.Token)
                .ConfigureAwait(false);
            if (response.Headers.Location is Uri location
                && (int)response.StatusCode is 301 or 302 or 303 or 307 or 308
                && redirects < MostRedirects)
            {
                address = Follow(address, location);
                // These two ask for the same request again; the others for a plain GET.
                isBodyDropped |= (int)response.StatusCode is not (307 or 308);
                continue;
            }
            ContentLength = response.Content.Headers.ContentLength ?? 0;
            StatusMessage = response.ReasonPhrase;
            bool givesParts = SavePath != null && Timeout > 0 && response.Headers.AcceptRanges.Contains("bytes");
            if (givesParts && response.Headers.ETag is { IsWeak: false } version)
                askForRest = () => AskForRestAsync(address, version);
            bool isWanted = (int)response.StatusCode is >= 200 and < 300 || SavePath == null && SaveStream == null;
            if (isWanted && Method != "HEAD")
                await TakeBodyAsync(await response.Content.ReadAsStreamAsync(stop.Token).ConfigureAwait(false)).ConfigureAwait(false);
            Code = (int)response.StatusCode;
            return;
        }
    }

    /// <summary>Null when the server has another file by now, or gives no part of it.</summary>
    async Task<HttpResponseMessage> AskForRestAsync(Uri address, EntityTagHeaderValue version)
    {
        for (; ; await Task.Delay(Pause, Clock, stop.Token).ConfigureAwait(false))
        {
            using HttpRequestMessage request = MakeRequest(address, isBodyDropped: true);
            request.Headers.Range = new RangeHeaderValue(received, null);
            request.Headers.IfRange = new RangeConditionHeaderValue(version);
            HttpResponseMessage rest;
            try
            {
                rest = await WebConnections.Client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, stop.Token)
                    .ConfigureAwait(false);
            }
            // The line may need a moment; the call's own time runs on.
            catch (HttpRequestException) { continue; }
            // Some servers give a part of whatever they have now.
            if (rest.Content.Headers.ContentRange?.From == received && version.Equals(rest.Headers.ETag)) return rest;
            rest.Dispose();
            // Who is busy or starts anew may have it in a moment.
            if ((int)rest.StatusCode < 500) return null;
        }
    }

    Uri Follow(Uri from, Uri location)
    {
        var next = new Uri(from, location);
        if (next.Scheme is not ("http" or "https"))
            throw new HttpRequestException("The server points to an address that is no web page: " + next.Scheme);
        bool isLessSafe = from.Scheme == "https" ? next.Scheme != "https" : from.IsLoopback && !IsSafeSource(next.AbsoluteUri);
        if (isLessSafe) throw new HttpRequestException("The server points from a safe address to plain http");
        if (next.Host != from.Host) DialAddress = null;
        if (next.Authority != from.Authority)
            foreach (string name in LoginHeaders) Headers.Remove(name);
        return next;
    }

    HttpRequestMessage MakeRequest(Uri address, bool isBodyDropped)
    {
        var request = new HttpRequestMessage(new HttpMethod(isBodyDropped && Method != "HEAD" ? "GET" : Method), address);
        request.Options.Set(WebConnections.ConnectTimeout, ConnectTimeout);
        request.Options.Set(WebConnections.DialAddress, DialAddress);
        request.Headers.CacheControl = new CacheControlHeaderValue { NoCache = true };
        foreach ((string name, string value) in Headers) request.Headers.TryAddWithoutValidation(name, OneLine(value));
        if (!isBodyDropped && MakeBody() is { } body) request.Content = new SentBody(body, RenewTime);
        return request;
    }

    static string OneLine(string value) => (value ?? "").ReplaceLineEndings(" ");

    HttpContent MakeBody()
    {
        if (RawBytes != null) return new ByteArrayContent(RawBytes) { Headers = { ContentType = new("application/octet-stream") } };
        if (RawText != null) return new StringContent(RawText, Encoding.UTF8, "application/json");
        if (Files.Count == 0) return Form.Count == 0 ? null : new FormUrlEncodedContent(Form);

        var parts = new MultipartFormDataContent();
        foreach ((string name, string value) in Form) parts.Add(new StringContent(value), name);
        foreach (WebFile file in Files)
        {
            HttpContent content = file.Path == null ? new ByteArrayContent(file.Bytes) : new SentFile(file.Path, file.Sent);
            content.Headers.ContentType = new MediaTypeHeaderValue(file.ContentType);
            parts.Add(content, file.Field, file.FileName);
        }
        return parts;
    }

    async Task TakeBodyAsync(Stream body)
    {
        if (SaveStream != null)
        {
            await CopyAsync(body, SaveStream).ConfigureAwait(false);
            return;
        }
        if (SavePath == null)
        {
            var memory = new MemoryStream();
            await CopyAsync(body, memory).ConfigureAwait(false);
            Bytes = memory.ToArray();
            return;
        }
        using var part = new PartFile(SavePath);
        await using (FileStream file = File.Create(part.Path)) await CopyAsync(body, file).ConfigureAwait(false);
        if (StrayPage.IsIn(part.Path, Url, SavePath)) throw new StrayPageException(SavePath);
        if (WantedLength > 0 && received != WantedLength) throw new WrongLengthException(received, WantedLength);
        CFile.PutInPlace(part.Path, SavePath);
    }

    async Task CopyAsync(Stream from, Stream to)
    {
        long before = received;
        if (await CopyBlocksAsync(from, to).ConfigureAwait(false) is { } broken)
        {
            // Not one request after another for a few bytes each.
            if (askForRest != null && received - before < BlockSize) await Task.Delay(Pause, Clock, stop.Token).ConfigureAwait(false);
            using HttpResponseMessage rest = askForRest == null ? null : await askForRest().ConfigureAwait(false);
            if (rest == null) ExceptionDispatchInfo.Throw(broken);
            await CopyAsync(await rest.Content.ReadAsStreamAsync(stop.Token).ConfigureAwait(false), to).ConfigureAwait(false);
        }
        if (ContentLength > 0 && received < ContentLength)
            throw new IOException($"The answer ended after {received} of {ContentLength} bytes");
    }

    /// <summary>How the line broke, or null at the end of the body.</summary>
    async Task<Exception> CopyBlocksAsync(Stream from, Stream to)
    {
        // A line that has died without a word is dialled anew while there is time.
        TimeSpan longest = askForRest == null ? System.Threading.Timeout.InfiniteTimeSpan : TimeSpan.FromSeconds(Timeout / 2);
        using var silence = new CancellationTokenSource(longest, Clock);
        using CancellationTokenRegistration end = stop.Token.Register(silence.Cancel);
        for (var block = new byte[BlockSize]; ;)
        {
            int count;
            try { count = await from.ReadAsync(block, silence.Token).ConfigureAwait(false); }
            catch (Exception e) when (!stop.IsCancellationRequested) { return e; }
            if (count == 0) return null;
            await to.WriteAsync(block.AsMemory(0, count), stop.Token).ConfigureAwait(false);
            Interlocked.Add(ref received, count);
            if (received > MostInMemory && to is MemoryStream && IsWebAddress(Url))
                throw new InvalidDataException($"The answer is longer than {MostInMemory >> 20} MB");
            RenewTime();
            silence.CancelAfter(longest);
            ReportProgress();
        }
    }

    // One report waits at most, whatever the speed.
    void ReportProgress()
    {
        if (Progress == null || Interlocked.Exchange(ref reportIsPending, 1) == 1) return;
        FrameLoop.Post(() =>
        {
            Volatile.Write(ref reportIsPending, 0);
            long now = Interlocked.Read(ref received);
            if (isAborted || madeIn != world || now == reported) return;
            Progress(reported = now, ContentLength);
        });
    }
}
