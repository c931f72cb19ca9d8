using StageEngine;

namespace CSAppScripts;

/// <summary>Where the instruments' sounds lie: the copy in the sandbox when there is one, else the packaged file.</summary>
public static class SoundFonts
{
    public static string Default
    {
        get
        {
            foreach (string name in (string[])["/MIDI/default.sf2", "/default.sf2"])
                if (File.Exists(Platform.DataFolder + name)) return Platform.DataFolder + name;
            return Platform.PackagedFolder + "/MIDI/default.sf2";
        }
    }
}
