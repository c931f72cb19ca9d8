using System.Net;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using BadHttpRequestException = Microsoft.AspNetCore.Http.BadHttpRequestException;

namespace SampleService;

/// <summary>What the web service of the classroom answers, on this machine alone.</summary>
/// <remarks>
/// Plain answers are JSON files in the folder "service/answers", named like the path asked
/// for. What remembers something is code: see <see cref="Handlers"/>.
/// </remarks>
public sealed class LocalService : IDisposable
{
    readonly KestrelServer server;
    readonly Handlers handlers;
    readonly Answers answers;
    readonly List<(string Prefix, string Folder)> folders = [];
    readonly CancellationTokenSource stopped = new();

    /// <summary>Its state lies in <paramref name="dataFolder"/> and survives a restart. Port 0 takes a free one.</summary>
    public LocalService(string dataFolder, int port = 0, string journalFile = null)
    {
        server = Listen(port);
        Address = server.Features.Get<IServerAddressesFeature>().Addresses.Single();
        Journal = new Journal(journalFile);
        answers = new Answers(Path.Combine(AppContext.BaseDirectory, "service", "answers"), Address);
        Store = new Store(dataFolder);
        handlers = new Handlers(Store, answers, Address, Key);
        AddFolder("pages", Path.Combine(AppContext.BaseDirectory, "service", "pages"));
        AddFolder("uploads", Store.UploadFolder);
    }

    /// <summary>"http://127.0.0.1:port", without a slash at the end. The web service itself is below "/v1/".</summary>
    public string Address { get; }
    /// <summary>
    /// A sign-in has it in the header "service_key": whoever else uses this computer reaches the port too, and knows the trial account.
    /// </summary>
    public string Key { get; } = Guid.NewGuid().ToString("N");
    public Journal Journal { get; }
    public Faults Faults { get; } = new();
    public Store Store { get; }

    /// <summary>Serves the files of a folder below "/prefix/".</summary>
    public void AddFolder(string prefix, string folder) => folders.Insert(0, (prefix.Trim('/') + "/", Path.GetFullPath(folder)));

    /// <summary>Answers of this folder are found before the service's own: lessons that come with the content, for example.</summary>
    public void AddAnswers(string folder) => answers.Add(folder);

    public void Dispose()
    {
        if (stopped.IsCancellationRequested) return;
        stopped.Cancel();
        Faults.Release();
        // Nobody is waited for.
        server.StopAsync(stopped.Token).GetAwaiter().GetResult();
        server.Dispose();
        Store.Dispose();
        Journal.Dispose();
    }

    KestrelServer Listen(int port)
    {
        KestrelServerOptions options = new() { AddServerHeader = false };
        options.Listen(IPAddress.Loopback, port);
        options.Limits.MaxRequestBodySize = Request.LargestBody;
        // The program reports an exception with its whole stack in the address.
        options.Limits.MaxRequestLineSize = 256 << 10;
        // A paused film reads nothing for minutes, and a computer may fall asleep in the middle of an upload.
        (options.Limits.MinRequestBodyDataRate, options.Limits.MinResponseDataRate) = (null, null);
        SocketTransportFactory sockets = new(Options.Create(new SocketTransportOptions()), NullLoggerFactory.Instance);
        KestrelServer made = new(Options.Create(options), sockets, NullLoggerFactory.Instance);
        made.StartAsync(new Visits(ServeAsync), CancellationToken.None).GetAwaiter().GetResult();
        return made;
    }

    sealed class Visits(Func<HttpContext, Task> serve) : IHttpApplication<HttpContext>
    {
        public HttpContext CreateContext(IFeatureCollection features) => new DefaultHttpContext(features);
        public Task ProcessRequestAsync(HttpContext context) => serve(context);
        public void DisposeContext(HttpContext context, Exception exception) { }
    }

    async Task ServeAsync(HttpContext context)
    {
        try
        {
            if (!IsFromHere(context.Request))
            {
                await Reply.Empty(403).SendAsync(context, cut: false).ConfigureAwait(false);
                return;
            }
            using Request request = await Request.ReadAsync(context).ConfigureAwait(false);
            Fault fault = Faults.Take(request.Path);
            Reply reply = fault?.Reply ?? Answer(request);
            Journal.Add(request, fault?.Kind == FaultKind.Drop ? 0 : reply.Status);

            if (fault?.Kind == FaultKind.Hold) await Faults.Released.ConfigureAwait(false);
            if (fault?.Kind is FaultKind.Drop or FaultKind.Hold) context.Abort();
            else await reply.SendAsync(context, cut: fault?.Kind == FaultKind.Cut).ConfigureAwait(false);
        }
        catch (BadHttpRequestException e) when (!context.Response.HasStarted)
        {
            // Too large, for example.
            context.Response.StatusCode = e.StatusCode;
        }
        catch (Exception e) when (e is IOException or OperationCanceledException or ObjectDisposedException)
        {
            // The caller went away, or the service stops.
            context.Abort();
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"Sample service: {context.Request.Method} {context.Request.Path} failed. {e}");
            context.Abort();
        }
    }

    /// <summary>
    /// A page from elsewhere, open in the user's browser, must not act here, nor
    /// under a name of its own that leads to this machine.
    /// </summary>
    bool IsFromHere(HttpRequest request)
    {
        // A browser names no origin when a page asks for a picture, but tells where the page stands.
        string origin = request.Headers.Origin, site = request.Headers["Sec-Fetch-Site"];
        return "http://" + request.Host.Value == Address
            && (origin == null || origin == Address)
            && site is null or "none" or "same-origin";
    }

    Reply Answer(Request request)
    {
        foreach ((string prefix, string folder) in folders)
        {
            if (request.IsRead && request.Path.StartsWith(prefix, StringComparison.Ordinal))
                return Reply.File(FileBelow(folder, request.Path[prefix.Length..]));
        }

        JsonNode answer = MaterialPages.Answer(request, answers) ?? handlers.Answer(request) ?? answers.Find(request.Call);
        if (answer != null) return Reply.Json(answer);

        Console.Error.WriteLine($"Sample service: nothing answers {request.Method} {request.Path}. Add a file below service/answers.");
        return Reply.Empty(404);
    }

    /// <summary>One page stands in for all that a link could open.</summary>
    string FileBelow(string folder, string name)
    {
        string path = Folders.Inside(folder, name);
        // Nobody guesses a film's name. Log pages lie deeper, under plain names, and tell those of the films.
        if (folder == Path.GetFullPath(Store.UploadFolder) && Path.GetDirectoryName(path) != folder) return null;
        string page = Path.Combine(folder, "normal.html");
        return path != null && !File.Exists(path) && path.EndsWith(".html", StringComparison.Ordinal) && File.Exists(page) ? page : path;
    }
}
