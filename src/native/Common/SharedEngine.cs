using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.Midi;
using StageEngine;

namespace com.quorble.common;

/// <summary>
/// An engine of which there is one for all screens, hidden ones included: it is freed when the last of its users has gone,
/// never when just one of them goes.
/// </summary>
public sealed class SharedEngine
{
    readonly HashSet<object> users = new(ReferenceEqualityComparer.Instance);
    readonly Action free;

    SharedEngine(Action free)
    {
        this.free = free;
        FrameLoop.Beginning += users.Clear;
    }

    public static SharedEngine Scores { get; } = new(BGTParse.bgt_free);
    public static SharedEngine Scorer { get; } = new(GameScoreClass.free);
    public static SharedEngine ScorePlayer { get; } = new(MidiPlayer.free);
    public static SharedEngine Notes { get; } = new(MidiToolbox.midiToolbox_free);
    public static SharedEngine Ear { get; } = new(() =>
    {
        if (AudioProcess.AudioPtr == 0) return;
        AudioProcess.stopAllTracks();
        AudioProcess.pause();
        AudioProcess.free();
    });

    /// <summary>Makes the ear unless another screen has; that one is shared, whatever it was made for.</summary>
    public static void OpenEar(object user, APMode mode)
    {
        Ear.Claim(user);
        if (AudioProcess.AudioPtr == 0) AudioProcess.create(32000, mode);
    }

    /// <summary>To be called before the engine is made or used; calling again changes nothing.</summary>
    public void Claim(object user) => users.Add(user);

    public void Release(object user)
    {
        if (users.Remove(user) && users.Count == 0) free();
    }
}
