using System.Net;
using System.Net.Sockets;
using System.Text;
using CSUtils;
using Xunit;

namespace Tests.Net;

/// <summary>A world for sockets: its log is kept, and the delays of <see cref="CSWait"/> pass only when the test says so.</summary>
sealed class Wire : TimeProvider, IDisposable
{
    readonly List<Alarm> alarms = [];

    public readonly Web.AppWorld World = new(withService: false);
    public readonly ushort Port = FreePort();

    public Wire()
    {
        CSConfig.SetStage3d(true, false);
        CSWait.Clock = this;
    }

    public static ushort FreePort()
    {
        using var probe = new TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        return (ushort)((IPEndPoint)probe.LocalEndpoint).Port;
    }

    public Socket Connect()
    {
        var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp)
        {
            NoDelay = true,
            ReceiveTimeout = 30_000,
        };
        socket.Connect(IPAddress.Loopback, Port);
        return socket;
    }

    /// <summary>Says this, says that no more is coming, and reads to the end.</summary>
    public string Ask(string request)
    {
        using Socket socket = Connect();
        using var answer = new StreamReader(new NetworkStream(socket));
        socket.Send(Encoding.UTF8.GetBytes(request));
        socket.Shutdown(SocketShutdown.Send);
        return answer.ReadToEnd();
    }

    public static byte[] Take(Socket socket, int count)
    {
        var bytes = new byte[count];
        new NetworkStream(socket).ReadExactly(bytes);
        return bytes;
    }

    /// <summary>Frames, while other threads do their work.</summary>
    public void Until(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(Step(condition), 30_000), "It never happened.");

    Func<bool> Step(Func<bool> condition) => () =>
    {
        World.Stage.Step();
        return condition();
    };

    public int Logged(string text)
    {
        lock (World.Log) return World.Log.Count(line => line.Contains(text));
    }

    public int Waiting(double seconds)
    {
        lock (alarms) return alarms.Count(alarm => alarm.Due.TotalSeconds == seconds);
    }

    /// <summary>Ends the delays of this length, once there is one.</summary>
    public void Pass(double seconds)
    {
        Until(() => Waiting(seconds) > 0);
        List<Alarm> due;
        lock (alarms)
        {
            due = alarms.FindAll(alarm => alarm.Due.TotalSeconds == seconds);
            alarms.RemoveAll(due.Contains);
        }
        foreach (Alarm alarm in due) alarm.Ring();
    }

    public override ITimer CreateTimer(TimerCallback callback, object state, TimeSpan dueTime, TimeSpan period)
    {
        var alarm = new Alarm(alarms, dueTime, () => callback(state));
        lock (alarms) alarms.Add(alarm);
        return alarm;
    }

    public void Dispose()
    {
        CSWait.Clock = System;
        World.Dispose();
    }

    sealed class Alarm(List<Alarm> all, TimeSpan due, Action ring) : ITimer
    {
        public TimeSpan Due => due;
        public Action Ring => ring;
        public bool Change(TimeSpan dueTime, TimeSpan period) => false;

        public void Dispose()
        {
            lock (all) all.Remove(this);
        }

        public ValueTask DisposeAsync()
        {
            Dispose();
            return default;
        }
    }
}
