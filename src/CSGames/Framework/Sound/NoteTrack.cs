using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>A game's own track of the note synthesiser, so that it neither takes nor changes the instrument of another screen.</summary>
public struct NoteTrack
{
    int synthesiser;

    public int Index { get; private set; }

    /// <summary>
    /// Once for each synthesiser: a 3D instrument ends the one it finds. The owner gives it back through <c>SharedEngine.Notes</c>.
    /// </summary>
    public void Open(Component owner, int bank, int preset)
    {
        SharedEngine.Notes.Claim(owner);
        // The first track changes hands between the screens.
        if (!MidiToolbox.isCreated) MidiToolbox.create(SoundFonts.Default, 0, 0);
        if (synthesiser == MidiToolbox.Number) return;
        MidiToolbox.addTrack(preset, bank);
        (Index, synthesiser) = (MidiToolbox.midiToolbox_getTrackCount() - 1, MidiToolbox.Number);
    }
}
