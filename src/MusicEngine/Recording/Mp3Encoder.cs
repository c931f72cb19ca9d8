using CSUtils;

namespace MusicEngine.Recording;

public static class Mp3Encoder
{
    /// <summary>Makes an MP3 of a WAV file. The new file appears only when it is complete.</summary>
    public static async Task Encode(string wav, string mp3)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(mp3)));
        string unfinished = mp3 + ".part";
        try
        {
            await Ffmpeg.Run("-i", Ffmpeg.File(wav), "-codec:a", "libmp3lame", "-b:a", "128k", "-f", "mp3", Ffmpeg.File(unfinished));
            // The sound that it was made from is deleted next.
            HeldFile.Flush(unfinished);
            HeldFile.Move(unfinished, mp3);
        }
        finally
        {
            HeldFile.Delete(unfinished);
        }
    }
}
