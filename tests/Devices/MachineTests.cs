/*
 * Checks the raw MIDI ports and the BlueZ radio against a real named pipe and a private message
 * bus in a temporary folder. The tests step the stage through Await until an effect shows, because
 * bytes and signals arrive in their own time. For Bluetooth, MadeBlueZ takes the name org.bluez on
 * that bus, answers the radio's calls, notes them in Calls and sends property changes on request.
 * NeedsFactAttribute skips a test whose program is missing.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using CSAppScripts;
using Desktop;
using Devices;
using StageEngine;
using Tmds.DBus.Protocol;
using Xunit;

namespace Tests.Devices;

using Properties = Dictionary<string, VariantValue>;

/// <summary>
/// The system's own ways to the devices, with made ones at the far end. Other threads and programs work here, so time is real.
/// </summary>
[Collection("stage")]
public sealed class MachineTests : IDisposable
{
    readonly StageFixture stage = new();
    readonly string folder = Directory.CreateTempSubdirectory().FullName;

    public void Dispose()
    {
        stage.Dispose();
        Directory.Delete(folder, true);
    }

    void Step() => stage.Step();

    /// <summary>
    /// Repeats the step, with a millisecond's rest, until the condition holds. The condition is
    /// asked first, so one that already holds takes no step; after 60 real seconds the test fails
    /// instead of hanging.
    /// </summary>
    internal static void Await(Action step, Func<bool> condition)
    {
        for (var watch = Stopwatch.StartNew(); !condition(); Thread.Sleep(1))
        {
            Assert.True(watch.Elapsed.TotalSeconds < 60, "It never happened.");
            step();
        }
    }

    [NeedsFact("mkfifo")]
    public void Bytes_in_a_device_file_become_notes_on_the_main_thread()
    {
        HostDevices.Midi = new RawMidiPorts(folder);
        var control = new SceneObject("drum").Add<MidiUsbControl>();
        List<(int, int, bool)> heard = [];
        control.onMidiNoteOn += message => heard.Add((message.note, message.velocity, FrameLoop.OnMainThread));
        string pipe = folder + "/midiC9D0";
        for (int round = 1; round <= 2; round++)
        {
            Process.Start("mkfifo", [pipe]).WaitForExit();
            // Opening a pipe for writing blocks until a reader has it open, so the control must
            // have attached before the cable is made.
            Await(Step, () => control.attachedDevce != null);
            using (FileStream cable = new(pipe, FileMode.Open, FileAccess.Write, FileShare.ReadWrite)) cable.Write([0x99, 0x26, 0x64]);
            Await(Step, () => heard.Count == round);
            File.Delete(pipe);
            // The loss must be noticed before the next round; otherwise the old device would
            // satisfy the wait for the new one.
            Await(Step, () => control.attachedDevce == null);
        }
        Assert.Equal([(38, 100, true), (38, 100, true)], heard);
    }

    [NeedsFact("dbus-daemon")]
    public void The_Bluetooth_service_carries_frames_and_the_play_button()
    {
        string address = $"unix:path={folder}/bus";
        ProcessStartInfo start = new("dbus-daemon",
            ["--session", "--nofork", "--print-address", "--address=" + address])
        { RedirectStandardOutput = true };
        using Process daemon = Process.Start(start);
        // The service and the radio are declared inside the try, so both are disposed before the
        // bus they speak over is killed.
        try
        {
            // The daemon prints its address when it is up, so a line here means that it takes
            // connections.
            daemon.StandardOutput.ReadLine();
            using MadeBlueZ service = new(address);
            using BlueZRadio radio = new(address);
            HostDevices.Radio = radio;
            BLEHelper link = BLEHelper.instance;
            bool isPressed = false;
            link.onInitialize += link.StartScan;
            link.onDeviceDiscoved += link.ConnectToDevice;
            link.onDevicePlayButtonPressed += () => isPressed = true;
            link.Initialize();
            // The frame AA CC and the subscription may come in either order, so both are awaited.
            Await(Step, () => service.Calls.Contains("AACC") && service.Calls.Contains("StartNotify"));
            service.Change(MadeBlueZ.Notify, "GattCharacteristic1", "Value", VariantValue.Array(new byte[] { 0xAA, 0x70 }));
            Await(Step, () => isPressed);
            service.Change(MadeBlueZ.Ukulele, "Device1", "Connected", false);
            Await(Step, () => !link.isConnected);
        }
        finally { daemon.Kill(); }
    }

    sealed class MadeBlueZ : IPathMethodHandler, IDisposable
    {
        public const string Ukulele = "/org/bluez/hci0/dev_00_11_22_33_44_55", Notify = Lights + "/char1";
        const string Lights = Ukulele + "/service1";

        static readonly (string Path, string Face, Properties Values)[] objects =
        [
            ("/org/bluez/hci0", "Adapter1", new() { ["Powered"] = true }),
            (Ukulele, "Device1", new() { ["Address"] = "00:11:22:33:44:55", ["Name"] = "Quorble-Ukulele", ["RSSI"] = (short)-50 }),
            (Lights, "GattService1", new() { ["UUID"] = $"{BluetoothId.Of("FFE0")}" }),
            (Notify, "GattCharacteristic1", new() { ["UUID"] = $"{BluetoothId.Of("FFE4")}", ["Service"] = new ObjectPath(Lights) }),
            (Lights + "/char2", "GattCharacteristic1",
                new() { ["UUID"] = $"{BluetoothId.Of("FFE9")}", ["Service"] = new ObjectPath(Lights) }),
        ];

        readonly DBusConnection bus;

        public MadeBlueZ(string address)
        {
            bus = new(address);
            // Task.Run keeps the awaits off the caller's synchronisation context: its thread is
            // blocked in Wait and could not run their continuations. The handler is added before
            // the name is requested, so whoever finds org.bluez gets answers.
            Task.Run(async () =>
            {
                await bus.ConnectAsync();
                bus.AddMethodHandler(this);
                await bus.RequestNameAsync("org.bluez", default);
            }).Wait();
        }

        /// <summary>Names of methods, and what was written.</summary>
        public ConcurrentBag<string> Calls { get; } = [];
        public string Path => "/";
        /// <summary>
        /// With the root as path, this brings calls on the adapter, the device and its
        /// characteristics to the one handler.
        /// </summary>
        public bool HandlesChildPaths => true;

        /// <summary>
        /// GetAll says for any path that the services are resolved, GetManagedObjects lists the
        /// objects, and other methods get an empty reply. A write is noted by its bytes instead of
        /// its name, so AA CC becomes AACC.
        /// </summary>
        public ValueTask HandleMethodAsync(MethodContext context)
        {
            string method = context.Request.MemberAsString;
            Calls.Add(method == "WriteValue" ? Convert.ToHexString(context.Request.GetBodyReader().ReadArrayOfByte()) : method);
            MessageWriter writer = context.CreateReplyWriter(method switch
            {
                "GetManagedObjects" => "a{oa{sa{sv}}}",
                "GetAll" => "a{sv}",
                _ => null,
            });
            if (method == "GetAll") writer.WriteDictionary(new Properties { ["ServicesResolved"] = true });
            if (method == "GetManagedObjects") WriteObjects(ref writer);
            context.Reply(writer.CreateMessage());
            return default;
        }

        /// <summary>
        /// Nests path, interface and properties as a{oa{sa{sv}}} asks. Each object has one
        /// interface, so the inner dictionary is closed after a single entry.
        /// </summary>
        static void WriteObjects(ref MessageWriter writer)
        {
            ArrayStart all = writer.WriteDictionaryStart();
            foreach ((string path, string face, Properties values) in objects)
            {
                writer.WriteDictionaryEntryStart();
                writer.WriteObjectPath(path);
                ArrayStart faces = writer.WriteDictionaryStart();
                writer.WriteDictionaryEntryStart();
                writer.WriteString("org.bluez." + face);
                writer.WriteDictionary(values);
                writer.WriteDictionaryEnd(faces);
            }
            writer.WriteDictionaryEnd(all);
        }

        public void Change(string path, string face, string property, VariantValue value)
        {
            MessageWriter writer = bus.GetMessageWriter();
            writer.WriteSignalHeader(null, path, "org.freedesktop.DBus.Properties", "PropertiesChanged", "sa{sv}as");
            writer.WriteString("org.bluez." + face);
            writer.WriteDictionary(new Properties { [property] = value });
            // The signal ends in a list of invalidated properties; it is empty but must be written
            // to match the signature.
            writer.WriteArray(Array.Empty<string>());
            bus.TrySendMessage(writer.CreateMessage());
        }

        public void Dispose() => bus.Dispose();
    }
}

/// <summary>A test that is skipped unless this is Linux and has the program.</summary>
public sealed class NeedsFactAttribute : FactAttribute
{
    public NeedsFactAttribute(string program)
    {
        // xunit skips a test whose Skip is set. Only /usr/bin is looked into, not the PATH: mkfifo
        // is sought as /usr/bin/mkfifo.
        if (!OperatingSystem.IsLinux() || !File.Exists("/usr/bin/" + program)) Skip = program + " is not installed.";
    }
}
