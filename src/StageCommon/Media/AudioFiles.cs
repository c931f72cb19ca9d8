using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Where the sound players keep what they download.</summary>
public static class AudioFiles
{
    public static string Folder => (Platform.DataFolder ?? Path.GetTempPath()) + "/cache/audios/";

    /// <summary>The end of an address, without what follows a question mark.</summary>
    public static string LastPath(string url) => (url ?? "").Split('/')[^1].Split('?')[0];

    /// <summary>The cache file of that name; a name that is none, or leaves the folder, gives way to a hash of the address.</summary>
    public static string CachePath(string url, string name) =>
        name.Trim('.') != "" && SafePath.TryIn(Folder, name, out SafePath path) ? path : SafePath.In(Folder, CString.GetMD5(url));

    /// <summary>The clip of a file or an address, or none and the reason. No file is left behind.</summary>
    public static void LoadOnce(string path, Action<AudioClip, string> done)
    {
        if (!WebCall.IsWebAddress(path))
        {
            SoundClips.Load(path, done);
            return;
        }
        string file = $"{Folder}once-{Guid.NewGuid():N}";
        AudioManager.CParameter.onDownloadAudioFile(path, file, (isSuccess, error) =>
        {
            if (isSuccess) SoundClips.Load(file, Loaded);
            else done(null, error);
        });

        void Loaded(AudioClip clip, string error)
        {
            File.Delete(file);
            done(clip, error);
        }
    }
}
