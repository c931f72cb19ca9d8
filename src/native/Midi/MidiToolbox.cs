using MusicEngine.Synth;
using StageEngine;

namespace com.quorble.Midi;

/// <summary>Sounds single notes for key presses, demonstrations and chord previews. There is one for the whole app.</summary>
public static class MidiToolbox
{
    const float UsualDuration = 1, UsualInterval = 0.1f;

    static NotePlayer notes;
    public static int trackCount;

    static MidiToolbox() => FrameLoop.Beginning += midiToolbox_free;

    public static bool isCreated => notes != null;
    /// <summary>Which synthesiser it is since the start; the tracks of the one before are gone.</summary>
    public static int Number { get; private set; }

    public static void createMidiToolbox(string soundPath)
    {
        if (notes != null) return;
        try
        {
            notes = new(Instruments.Load(soundPath));
            trackCount = 0;
            Number++;
        }
        catch (IOException e) { Platform.Log(LogKind.Error, "There are no notes to play. " + e.Message); }
    }

    /// <summary>With track 0 on this sound; an existing one only changes that track.</summary>
    public static void create(string soundPath, int bankId, int presetId)
    {
        if (notes != null) { midiToolbox_changeTrackPreset(0, presetId, bankId); return; }
        createMidiToolbox(soundPath);
        addTrack(presetId, bankId);
    }

    public static void addTrack(int presetId, int bankId)
    {
        if (notes == null) return;
        notes.AddTrack(bankId, presetId);
        trackCount++;
    }

    public static void midiToolbox_removeTrack(int trackIndex)
    {
        if (notes == null) return;
        notes.RemoveTrack(trackIndex);
        trackCount--;
    }

    public static void midiToolbox_changeTrackPreset(int trackIndex, int presetId, int bankId) =>
        notes?.SetPreset(trackIndex, bankId, presetId);
    public static int midiToolbox_getTrackCount() => trackCount;
    public static void midiToolbox_setTrackVolume(int trackIndex, int volume) { }

    /// <param name="duration">Seconds; 0 until it is stopped or dies away, -1 for the usual length.</param>
    public static void midiToolbox_playNode(int[] pitchArr, int[] dynamicArr, int trackIndex, float duration) =>
        midiToolbox_playArpeggio(pitchArr, dynamicArr, trackIndex, 0, duration);

    /// <param name="interval">Seconds from note to note, -1 for the usual ones.</param>
    public static void midiToolbox_playArpeggio(int[] pitchArr, int[] dynamicArr, int trackIndex, float interval, float duration)
    {
        if (notes == null || pitchArr == null || dynamicArr == null) return;
        notes.Play(trackIndex, intToByte(pitchArr), intToByte(dynamicArr), interval < 0 ? UsualInterval : interval,
            duration < 0 ? UsualDuration : duration);
    }

    public static void midiToolbox_stopNode(int[] pitchArr, int[] dynamicArr, int trackIndex)
    {
        if (notes == null) return;
        if (pitchArr == null || dynamicArr == null)
        {
            Platform.Log(LogKind.Log, "stop pitch is null");
            return;
        }
        notes.Stop(trackIndex, intToByte(pitchArr));
    }

    public static void midiToolbox_free()
    {
        trackCount = 0;
        notes?.Free();
        notes = null;
    }

    public static byte[] intToByte(int[] data) => Array.ConvertAll(data, value => (byte)value);
}
