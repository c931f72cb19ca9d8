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
        // The first track changes hands between the screens.
        if (!MidiToolbox.isCreated) MidiToolbox.create(SoundFonts.Default, 0, 0);
        MidiToolbox.addTrack(preset, bank);
        return MidiToolbox.midiToolbox_getTrackCount() - 1;
    }
}
