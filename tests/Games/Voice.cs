using MusicEngine.Audio;

namespace Games;

/// <summary>Lets a child sing into the made microphone.</summary>
static class Voice
{
    static ManualAudioDevice Device => (ManualAudioDevice)AudioSystem.Device;

    /// <param name="loudness">Of full scale.</param>
    public static void Sing(this Child child, double hertz = 330, double loudness = 0.3) =>
        Device.Microphone = time =>
            (float)(loudness * (Math.Sin(2 * Math.PI * hertz * time) + 0.5 * Math.Sin(4 * Math.PI * hertz * time)
                + 0.25 * Math.Sin(6 * Math.PI * hertz * time)) / 1.75);

    /// <summary>One note from now on that dies away by itself, without the click of a voice that is cut off.</summary>
    public static void SoundNote(this Child child, double hertz)
    {
        child.Sing(hertz);
        var voice = Device.Microphone;
        double? start = null;
        Device.Microphone = time => voice(time) * (float)Math.Exp(-6 * (time - (start ??= time)));
    }

    public static void Hush(this Child child)
    {
        if (Device.Microphone != null) child.EndSound();
        Device.Microphone = null;
    }
}
