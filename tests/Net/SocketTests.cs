using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using CServer;
using CSUtils;
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Net;

[Collection("stage")]
public class SocketTests
{
    sealed class Echo : CTcpClientL3.C2t4lLogic
    {
        public override CTcpClientL3.C2t4lLogic GetNewObj(string callLog) => new Echo();
        public override void _TcpMessageHandle(byte[] payload) => o_tcp.SendMessage(payload is [0] ? throw new IOException() : payload);
    }

    sealed class OldEcho : CTcpClient.CLogic
    {
        public override void _MessageHandle(byte[] payload) => TcpClient.SendMessage(1, payload);
    }

    [Theory]
    [InlineData("D2D3050603616263C9C8 D2D30107C9C8", "0603616263 07", "")]
    [InlineData("D2 D305 060361 6263C9 C8", "0603616263", "")]
    [InlineData("D2D30107C9C8D2 D30108C9C8D2D301", "07 08", "D2D301")]
    [InlineData("41D30107C9C8 D2D30108C9C8", "08", "")]
    [InlineData("D2D30107C9C7", "", "")]
    [InlineData("D2D30107C9C8D2D70108C9C8", "07", "")]
    [InlineData("D2D67FFFFFFF00 D2D6FFFFFFFF00", "", "")]
    public void Chunks_are_cut_into_payloads(string chunks, string payloads, string kept)
    {
        byte[] old = null;
        List<string> got = [];
        foreach (byte[] chunk in chunks.Split(' ').Select(Convert.FromHexString))
            CBytes.RecvCuttingBytes([.. chunk, 0xEE], chunk.Length, ref old, payload => got.Add(Convert.ToHexString(payload)));
        Assert.Equal((payloads, kept), (string.Join(' ', got), Convert.ToHexString(old ?? [])));
    }

    [Fact]
    public void Frames_have_the_shortest_length_field()
    {
        Assert.Equal("D2D3050603616263C9C8", Convert.ToHexString(CBytes.MessageSerialize(6, 3, "abc")));
        Assert.StartsWith("D2D4012C", Convert.ToHexString(CBytes.MessageSerialize([new byte[300]])));
    }

    [Theory]
    [InlineData("framed", "D2D3026869C9C8")]
    [InlineData("older", "0001000000086869")]
    [InlineData("app", "D2D3026869C9C8")]
    [InlineData("log", "D2D3140202")]
    [InlineData("test", "646464")]
    [InlineData("files", "485454502F312E3120323030")]
    public void A_server_outlives_hostile_peers(string kind, string answer)
    {
        using Wire wire = new();
        Action stop = Start(kind, wire);

        // A hundred connections that were kept would hold 6 MB in every round; what earlier tests still load spoils only one.
        Assert.Contains(Enumerable.Range(0, 5), _ =>
        {
            long before = GC.GetTotalMemory(true);
            Attack(kind, wire, answer);
            return SpinWait.SpinUntil(() => GC.GetTotalMemory(true) - before < 3 << 20, 3000);
        });
        stop();
    }

    static void Attack(string kind, Wire wire, string answer)
    {
        var noise = new byte[kind == "test" ? 2000 : 200_000];
        new Random(1).NextBytes(noise);
        byte[] boast = [.. "POST /x?postDataType=blob HTTP/1.1\r\nContent-Length: 9000000000\r\n\r\n"u8, .. noise];
        byte[][][] peers =
        [
            [noise],
            [[0xD2, 0xD6, 0x7F, 0xFF, 0xFF, 0xFF], noise],
            [boast],
            [.. CBytes.MessageSerialize([[0]]).Chunk(1)],
            .. Enumerable.Repeat<byte[][]>([[0xD2]], 100),
        ];
        foreach (byte[][] chunks in peers)
        {
            using Socket peer = wire.Connect();
            foreach (byte[] chunk in chunks) peer.Send(chunk);
            peer.Close(0);
        }
        using Socket silent = wire.Connect(), polite = wire.Connect();
        byte[] frame = kind == "log" ? LogFrames.Of(3, "", "", "before the hello", "", "") : CBytes.MessageSerialize("hi");
        foreach (byte[] chunk in kind == "files" ? ["GET / HTTP/1.1\r\n\r\n"u8.ToArray()] : frame.Chunk(1)) polite.Send(chunk);

        wire.Until(() => polite.Available >= answer.Length / 2);
        Assert.Equal(answer, Convert.ToHexString(Wire.Take(polite, answer.Length / 2)));
        if (kind == "app") wire.Until(() => CTcpServerT2L4.tcpConnectList.Count <= 2);
    }

    static Action Start(string kind, Wire wire)
    {
        switch (kind)
        {
            case "older": return CTcpClient.StartUpListener(wire.Port, new OldEcho()).Stop;
            case "test": return CWebClient.StartListener(wire.Port, new CWebClient.CLogic()).Stop;
            case "app":
                CTcpServerT2L4.StartupTcpListener(wire.Port,
                    c => c.para = new("", 0, false) { onTcpMessageHandleEvent = p => c.SendMessage(p) });
                return CTcpServerT2L4.CloseListener;
            case "files":
                CSWeb.CWebServer.__StartupWebListener(new() { ["port"] = (int)wire.Port, ["webRootDir"] = wire.World.Folder });
                return () => CSWeb.CWebServer.CloseCWebListener();
            case "log":
                CS_LogCatServer.CLogCatServer.__Main(new() { ["port"] = (int)wire.Port, ["logRootDir"] = wire.World.Folder });
                return CTcpServerL3.CloseListener;
            default:
                CTcpServerL3.StartListenerIpV4(wire.Port, new Echo());
                return CTcpServerL3.CloseListener;
        }
    }

    [Fact]
    public void The_app_hears_of_payloads_a_loss_and_a_refusal_on_the_main_thread()
    {
        using Wire wire = new();
        using var server = new TcpListener(IPAddress.Loopback, wire.Port);
        server.Start();
        List<CTcpConnectT2L4> results = [];
        List<string> payloads = [];
        CTcpConnectT2L4.CParameter para = new("127.0.0.1", wire.Port, false)
        {
            onConnectResultCallBack = (connection, _) => results.Add(connection),
            onTcpMessageHandleEvent = payload =>
                payloads.Add(FrameLoop.OnMainThread && payload is [byte one] ? $"{one}" : throw new IOException()),
        };

        CTcpConnectT2L4.BeginConnect(para);
        using (Socket peer = server.AcceptSocket())
        {
            peer.Send([.. CBytes.MessageSerialize("throws"), .. CBytes.MessageSerialize([[7]]), .. CBytes.MessageSerialize([[8]])]);
            wire.Until(() => payloads.Count == 2 && results.Count == 1);
        }
        bool IsLost()
        {
            try { return !results[0].SendMessage("anybody?"); }
            // The one that meets the loss itself fails.
            catch (Exception e) when (e is IOException or InvalidOperationException) { return false; }
        }
        wire.Until(() => wire.Logged("离开") > 0 && IsLost());
        wire.Until(() => results is [not null, null]);
        Assert.Equal(["7", "8"], payloads);

        server.Stop();
        double begun = Time.RealNow;
        CTcpConnectT2L4.BeginConnect(para);
        wire.Until(() => results is [_, _, null]);
        Assert.True(Time.RealNow - begun >= 2);
        Assert.Empty(CTcpServerT2L4.tcpConnectList);
    }

    [Fact]
    public void The_older_client_connects_again_until_its_peer_says_goodbye()
    {
        using Wire wire = new();
        var client = new CTcpClient("127.0.0.1", wire.Port, 5, new CServClient(), logic => logic.TcpClient.SendMessage(1, "hi"));
        using var server = new TcpListener(IPAddress.Loopback, wire.Port);
        server.Start();

        wire.Pass(3);
        using (Socket peer = server.AcceptSocket()) Assert.Equal("0001000000086869", Convert.ToHexString(Wire.Take(peer, 8)));
        wire.Until(() => wire.Logged("断线重连___6") == 1);
        Assert.False(client.isConnectSuccess);
        Assert.Equal(0, wire.Waiting(3));
    }

    [Fact]
    public void Datagrams_carry_their_head_bytes_and_a_failing_handler_loses_only_one()
    {
        using Wire wire = new();
        ConcurrentQueue<string> heard = [];
        CUdpServerT2L0.StartListener(wire.Port, (bytes, sender) => CUdpServerT2L0.SendMessage(2, bytes[0], "hi", sender));
        CUdpConnectT2L0.onUdpMessageHandleEvent = (bytes, _) => heard.Enqueue(Convert.ToHexString(bytes));
        var app = new CUdpConnectT2L0(wire.Port);
        var tool = new CUdpClient(0, (_, _, bytes) => heard.Enqueue(Convert.ToHexString(bytes)));
        var server = new IPEndPoint(IPAddress.Loopback, wire.Port);

        // Nothing, the largest datagram and random bytes leave the server serving.
        using (var stranger = new UdpClient())
            foreach (int length in (int[])[0, 65_000, 1, 1500])
                stranger.Send(System.Security.Cryptography.RandomNumberGenerator.GetBytes(length), server);
        app.SendMessage([], server);
        app.SendMessageObs(5, 0, "", server);
        tool.S_发送消息(7, "", server.ToString());
        wire.Until(() => heard.Count == 2);

        Assert.Equal(["02056869", "02076869"], heard.Order());
        Assert.True(((IPEndPoint)app.udpClient.Client.LocalEndPoint).Port > wire.Port);
        tool.S_关闭监听();
        CUdpServerT2L0.CloseListener();
    }

    [Fact]
    public void Discovery_tells_its_own_announcement_from_others_and_frees_its_port()
    {
        using Wire wire = new();
        ConcurrentDictionary<string, bool> heard = [];
        LANNetwork.callback = device => heard[device.recvMsg] = device.isOtherDeviceIp;
        LANNetwork.Start(wire.Port, "me");
        using var other = new UdpClient();
        other.Send("you"u8, new IPEndPoint(IPAddress.Loopback, wire.Port));
        wire.Until(() => heard.Count == 2);
        LANNetwork.Stop();

        Assert.True(heard["you"] && !heard["me"] && !LANNetwork.isRun);
        new DatagramPort(wire.Port).Close();
    }

    [Fact]
    public void A_hand_made_request_goes_out_framed_and_its_answer_is_logged()
    {
        using Wire wire = new();
        CTcpServerL3.StartListenerIpV4(wire.Port, new Echo());
        Assert.All(["http://host/path", "http://host:80", "https://host:80/"],
            url => Assert.True(CSWeb.CWebReq.URLParsing(url, out _, out _, out _)));
        CSWeb.CWebReq.Send($"http://127.0.0.1:{wire.Port}/a b");
        wire.Until(() => wire.Logged("GET %2Fa+b HTTP/1.1") == 2);
        CTcpServerL3.CloseListener();
    }

    [Fact]
    public void A_background_wait_calls_back_after_its_whole_time_unless_its_key_was_taken()
    {
        using Wire wire = new();
        ConcurrentQueue<string> calls = [];
        CSWait.Delay(0.5f, false, "key").onDelayCallback = _ => calls.Enqueue("first");
        CSWait.Delay(0.5f, 2, "key").onDelayCallback = wait => calls.Enqueue($"{wait.currLoopCount} {FrameLoop.OnMainThread}");
        wire.Pass(0.5);
        wire.Pass(0.5);
        wire.Until(() => calls.Count == 2);
        CSWait._FloatGradual(0, 10, 2, value => calls.Enqueue($"{value}"), () => calls.Enqueue("end"));
        wire.Until(() => calls.Contains("end"));

        Assert.Equal(["0 False", "1 False", "2.5", "7.5", "10", "end"], calls);
        Assert.Equal(0, wire.Waiting(0.5));
    }
}
