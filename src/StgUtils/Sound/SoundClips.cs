using CSUtils;
using MusicEngine.Audio;
using StageEngine;

namespace StgUtils;

/// <summary>Sound files as clips.</summary>
public static class SoundClips
{
    /// <summary>
    /// Reads a file beside the running frames. The call back comes in a later
    /// frame with the clip, or with none and the reason.
    /// </summary>
    public static void Load(string path, Action<AudioClip, string> done) => BackgroundWork.Fetch(() => Read(path), done);

    /// <summary>The same for a file or an address of which nothing stays on the disk.</summary>
    public static void LoadOnce(string path, Action<AudioClip, string> done)
    {
        if (!WebCall.IsWebAddress(path))
        {
            Load(path, done);
            return;
        }
        string file = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("N"));
        var call = new WebCall("GET", path) { SavePath = file };
        WebStore.NameReferer(call);
        call.Send(_ =>
        {
            if (call.IsSuccess) Load(file, Loaded);
            else done(null, $"{Secrets.Hide(path)}: {call.State} {call.Code}");
        });

        void Loaded(AudioClip clip, string error)
        {
            CFile.DeleteFile(file, null);
            done(clip, error);
        }
    }

    /// <summary>Throws when the file is missing or holds no sound.</summary>
    public static AudioClip Read(string path)
    {
        PcmSound sound = SoundFile.Decode(CString.SetWWWPath(path));
        int count = sound.Ready * sound.Channels;
        if (count == 0) throw new InvalidDataException($"{path} holds no sound.");
        var samples = new float[count];
        short[] from = sound.Samples;
        for (int i = 0; i < samples.Length; i++) samples[i] = from[i] / 32768f;
        return new AudioClip(path, samples, sound.Channels, sound.Rate);
    }
}
