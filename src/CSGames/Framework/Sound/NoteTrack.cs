using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>A game's own track of the note synthesiser, so that it neither takes nor changes the instrument of another screen.</summary>
public static class NoteTrack
{
    /// <summary>Returns the track. The owner gives the synthesiser back through <c>SharedEngine.Notes</c>.</summary>
    public static int Open(Component owner, int bank, int preset)
    {
        SharedEngine.Notes.Claim(owner);
        int track = MidiToolbox.isCreated ? MidiToolbox.midiToolbox_getTrackCount() : 0;
        if (MidiToolbox.isCreated) MidiToolbox.addTrack(preset, bank);
        else MidiToolbox.create(SoundFonts.Default, bank, preset);
        return track;
    }
}
