namespace SampleService;

public enum FaultKind
{
    /// <summary>The given reply in place of the true one; the request has no effect.</summary>
    Reply,
    /// <summary>The connection ends without an answer.</summary>
    Drop,
    /// <summary>The connection ends in the middle of the answer. The request has had its effect.</summary>
    Cut,
    /// <summary>No answer until <see cref="Faults.Release"/>; then the connection ends.</summary>
    Hold,
}

public sealed record Fault(FaultKind Kind, Reply Reply = null)
{
    public static readonly Fault Drop = new(FaultKind.Drop, SampleService.Reply.Empty(0));
    public static readonly Fault Cut = new(FaultKind.Cut);
    public static readonly Fault Hold = new(FaultKind.Hold, SampleService.Reply.Empty(0));
    public static Fault Status(int code, string body = "") => new(FaultKind.Reply, SampleService.Reply.Text(body, code));
    public static Fault Body(string text) => Status(200, text);
}

/// <summary>Makes chosen requests fail, to see what the program does then.</summary>
public sealed class Faults
{
    sealed class Rule { public string Path; public Fault Fault; public int Left; }

    readonly List<Rule> rules = [];
    TaskCompletionSource released = new(TaskCreationOptions.RunContinuationsAsynchronously);

    internal Task Released => released.Task;

    /// <summary>The next requests whose path contains this text fail so. -1 means until <see cref="Clear"/>.</summary>
    public void Next(string path, Fault fault, int times = 1)
    {
        lock (rules) rules.Add(new Rule { Path = path, Fault = fault, Left = times });
    }

    public void Clear()
    {
        lock (rules) rules.Clear();
        Release();
    }

    /// <summary>Ends the connections that are being held.</summary>
    public void Release() => Interlocked.Exchange(ref released, new(TaskCreationOptions.RunContinuationsAsynchronously)).TrySetResult();

    internal Fault Take(string path)
    {
        lock (rules)
        {
            Rule rule = rules.Find(r => r.Left != 0 && path.Contains(r.Path, StringComparison.Ordinal));
            if (rule == null) return null;
            if (rule.Left > 0 && --rule.Left == 0) rules.Remove(rule);
            return rule.Fault;
        }
    }
}
