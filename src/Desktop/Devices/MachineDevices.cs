/*
 * Chooses the MIDI, Bluetooth and location classes for the running system and puts them into
 * HostDevices, where the app finds them. Linux and macOS use classes of this program, while
 * Windows loads its own from a separate library. A browser is added where one is installed.
 * Dispose ends what was handed out.
 */
using System.Reflection;
using CSAppScripts;
using Devices;
using StageEngine;

namespace Desktop;

/// <summary>Hands the app the devices of this machine. None of them is touched before a screen asks for it.</summary>
sealed class MachineDevices : IDisposable
{
    public MachineDevices()
    {
        if (OperatingSystem.IsLinux())
        {
            string bus = Tmds.DBus.Protocol.DBusAddress.System;
            (HostDevices.Midi, HostDevices.Radio, HostDevices.Location) = (new RawMidiPorts("/dev/snd"), new BlueZRadio(bus),
                new GeoClueLocation(bus));
        }
        else if (OperatingSystem.IsMacOS())
            (HostDevices.Midi, HostDevices.Radio, HostDevices.Location) = (new CoreMidiPorts(), new CoreBluetoothRadio(),
                new CoreLocationService());
        else if (OperatingSystem.IsWindows()) UseWindows();

        // Without such a program the browser is left unset.
        if (HeadlessBrowser.FindProgram() is { } program)
            HostDevices.Browser = new HeadlessBrowser(program, Platform.DataFolder + "-browser");
    }

    /// <summary>Its classes need a build of their own, which lies in a folder beside the program.</summary>
    static void UseWindows()
    {
        try
        {
            // For each interface the first public class that implements it is taken, and it needs
            // a constructor without parameters.
            Type[] types = Assembly.LoadFrom(Path.Combine(AppContext.BaseDirectory, "windows", "Devices.Windows.dll")).GetExportedTypes();
            T Make<T>() => (T)Activator.CreateInstance(types.First(type => type.IsAssignableTo(typeof(T))));
            (HostDevices.Midi, HostDevices.Radio, HostDevices.Location) = (Make<IMidiPorts>(), Make<IBluetoothRadio>(),
                Make<ILocationService>());
        }
        catch (Exception e) when (e is IOException or TypeLoadException or TargetInvocationException)
        {
            Platform.Log(LogKind.Warning, "MIDI, Bluetooth and location can't be used: " + e.Message);
        }
    }

    public void Dispose()
    {
        // Devices can be missing, on another system or after the Windows library failed to load.
        HostDevices.Radio?.Dispose();
        HostDevices.Location?.Stop();
        HostDevices.Browser?.Dispose();
    }
}
