using System.Net;
using System.Net.Sockets;
using System.Text.Json.Nodes;

namespace SampleService;

/// <summary>What the web service of the classroom answers, on this machine alone.</summary>
/// <remarks>
/// Plain answers are JSON files in the folder "service/answers", named like the path asked
/// for. What remembers something is code: see <see cref="Handlers"/>.
/// </remarks>
public sealed class LocalService : IDisposable
{
    readonly HttpListener listener;
    readonly Handlers handlers;
    readonly Answers answers;
    readonly List<(string Prefix, string Folder)> folders = [];
    readonly CancellationTokenSource stopped = new();

    /// <summary>Its state lies in <paramref name="dataFolder"/> and survives a restart. Port 0 takes a free one.</summary>
    public LocalService(string dataFolder, int port = 0, string journalFile = null)
    {
        listener = Listen(port, out string address);
        Address = address;
        Journal = new Journal(journalFile);
        answers = new Answers(Path.Combine(AppContext.BaseDirectory, "service", "answers"), address);
        Store = new Store(dataFolder);
        handlers = new Handlers(Store, answers, address);
        AddFolder("pages", Path.Combine(AppContext.BaseDirectory, "service", "pages"));
        AddFolder("uploads", Store.UploadFolder);
        _ = AcceptAsync();
    }

    /// <summary>"http://127.0.0.1:port", without a slash at the end. The web service itself is below "/v1/".</summary>
    public string Address { get; }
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
        listener.Close();
        Store.Save();
        Journal.Dispose();
    }

    static HttpListener Listen(int port, out string address)
    {
        // The system's own listener on Windows lets a normal user listen on this name only.
        string host = OperatingSystem.IsWindows() ? "localhost" : "127.0.0.1";
        for (int attempt = 0; ; attempt++)
        {
            int chosen = port != 0 ? port : FreePort();
            var listener = new HttpListener();
            address = $"http://{host}:{chosen}";
            listener.Prefixes.Add(address + "/");
            try
            {
                listener.Start();
                return listener;
            }
            catch (Exception e) when (e is HttpListenerException or SocketException && port == 0 && attempt < 20)
            {
                // Somebody took the port between the question and the start.
            }
        }
    }

    static int FreePort()
    {
        using var probe = new TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        return ((IPEndPoint)probe.LocalEndpoint).Port;
    }

    async Task AcceptAsync()
    {
        while (!stopped.IsCancellationRequested)
        {
            try
            {
                HttpListenerContext context = await listener.GetContextAsync().ConfigureAwait(false);
                _ = Task.Run(() => ServeAsync(context));
            }
            catch (Exception e) when (e is HttpListenerException or ObjectDisposedException or InvalidOperationException)
            {
                if (stopped.IsCancellationRequested) return;
            }
        }
    }

    async Task ServeAsync(HttpListenerContext context)
    {
        try
        {
            // A page from elsewhere, open in the user's browser, must not act here.
            if (context.Request.Headers["Origin"] is string origin && origin != Address)
            {
                await Reply.Empty(403).SendAsync(context, cut: false).ConfigureAwait(false);
                return;
            }
            using Request request = await Request.ReadAsync(context.Request).ConfigureAwait(false);
            Fault fault = Faults.Take(request.Path);
            Reply reply = fault?.Reply ?? Answer(request);
            Journal.Add(request, fault?.Kind == FaultKind.Drop ? 0 : reply.Status);

            if (fault?.Kind == FaultKind.Hold) await Faults.Released.ConfigureAwait(false);
            if (fault?.Kind is FaultKind.Drop or FaultKind.Hold) HangUp(context.Response);
            else await reply.SendAsync(context, cut: fault?.Kind == FaultKind.Cut).ConfigureAwait(false);
            if (fault == null) request.Delivered?.Invoke();
        }
        catch (Exception e) when (e is IOException or HttpListenerException or ObjectDisposedException)
        {
            // The caller went away, or the service stops.
            Abort(context);
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"Sample service: {context.Request.HttpMethod} {context.Request.Url?.AbsolutePath} failed. {e}");
            Abort(context);
        }
    }

    static void HangUp(HttpListenerResponse response)
    {
        // Without a promised byte the listener would turn this into an empty answer.
        response.ContentLength64 = 1;
        response.Abort();
    }

    static void Abort(HttpListenerContext context)
    {
        try { HangUp(context.Response); }
        catch (Exception e) when (e is ObjectDisposedException or HttpListenerException or InvalidOperationException) { }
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
    static string FileBelow(string folder, string name)
    {
        string path = Folders.Inside(folder, name);
        string page = Path.Combine(folder, "normal.html");
        return path != null && !File.Exists(path) && path.EndsWith(".html", StringComparison.Ordinal) && File.Exists(page) ? page : path;
    }
}
