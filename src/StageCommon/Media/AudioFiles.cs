using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Where the sound players keep what they download.</summary>
public static class AudioFiles
{
    public static string Folder => (Platform.DataFolder ?? Path.GetTempPath()) + "/cache/audios/";

    /// <summary>The cache file of that name; a name that is none, or leaves the folder, gives way to a hash of the address.</summary>
    public static string CachePath(string url, string name) =>
        name.Trim('.') != "" && SafePath.TryIn(Folder, name, out SafePath path)
            ? WebStore.PlaceOf(url, path)
            : SafePath.In(Folder, CString.GetMD5(url));

    /// <summary>The clip of an address, kept in this file. What turns out to be no sound does not stay.</summary>
    public static void Load(string url, string file, Action<AudioClip, string> done, bool isAnew = false)
    {
        if (!isAnew && WebStore.Has(url, file)) Read();
        else AudioManager.CParameter.onDownloadAudioFile(url, file, (isSuccess, error) =>
        {
            if (isSuccess) Read();
            else done(null, error);
        });

        void Read() => SoundClips.Load(file, (clip, error) =>
        {
            if (clip == null) CFile.DeleteFile(file, null);
            done(clip, error);
        });
    }
}
