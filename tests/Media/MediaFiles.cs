/*
 * Writes small media files for tests to play or show: a sine tone as mono 16-bit sound, and a
 * picture filled with one colour. Both methods create the folder of the path, replace a file that
 * is already there, and hand the path back.
 */
using System.Text;
using StageEngine;

namespace Tests.Media;

static class MediaFiles
{
    /// <summary>A tone as a WAV file.</summary>
    public static string WriteTone(string path, double seconds, double hz = 440)
    {
        const int Rate = 8000;
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        using var file = new BinaryWriter(File.Create(path));
        int count = (int)(seconds * Rate);
        file.Write(Encoding.ASCII.GetBytes("RIFF"));
        // The size of what follows this field: 36 bytes of header and two per sample, so 16036 for
        // one second.
        file.Write(36 + count * 2);
        file.Write(Encoding.ASCII.GetBytes("WAVEfmt "));
        file.Write(16);
        file.Write((short)1);
        file.Write((short)1);
        file.Write(Rate);
        file.Write(Rate * 2);
        file.Write((short)2);
        file.Write((short)16);
        file.Write(Encoding.ASCII.GetBytes("data"));
        file.Write(count * 2);
        // The peak is 12000 of 32767, about 0.37 of full loudness.
        for (int i = 0; i < count; i++) file.Write((short)(12000 * Math.Sin(i * hz * 2 * Math.PI / Rate)));
        return path;
    }

    public static string WritePicture(string path, Color color, int width = 8, int height = 4)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        var texture = new Texture(width, height);
        texture.Fill(color);
        File.WriteAllBytes(path, texture.ToPng());
        return path;
    }
}
