/*
 * Drives a KeyboardManager on a piano built by hand and reads back its scroll position, the
 * pitches it reports and the sound it makes. The constructor builds the 88 key nodes under the
 * names in PianoKeys, by which the tests also find them through GetKeyForPitch. The stage and the
 * audio device are field initialisers, so both exist before the first node is made, and Dispose
 * takes them down again.
 */
using com.quorble.Midi;
using CSAppScripts;
using MusicEngine.Audio;
using StageEngine;
using Xunit;

namespace Tests.Staff;

[Collection("stage")]
public sealed class KeyboardTests : IDisposable
{
    readonly StageFixture stage = new();
    readonly ManualAudioDevice device = ManualAudioDevice.Install();
    readonly KeyboardManager piano;

    public KeyboardTests()
    {
        Platform.PackagedFolder = PackagedContent.Root + "/content/packaged";
        var canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(PointerCaster));
        var root = New("Piano", canvas, 1334, 300);
        // The root stays inactive until the manager has its content, keys, pressed mark and tip,
        // so that it does not become active with unset references.
        root.Active = false;
        SceneObject content = New("content", root, 2107, 300);
        SceneObject keys = New("pianoCom", content, 2107, 300);
        SceneObject white = New("whiteKeyGroup", keys, 2107, 300);
        SceneObject black = New("blackKeyGroup", keys, 2107, 300);
        content.Rect.Pivot = new Vector2(0, 0.5f);
        for (int i = 0; i < PianoKeys.Count; i++)
        {
            // White and black keys go to their own groups, except the black key at index 1, which
            // hangs directly under pianoCom.
            SceneObject key = New(PianoKeys.Names[i], PianoKeys.IsBlack(i) ? i == 1 ? keys : black : white, 41.5f, 300);
            key.Add<Image>();
            key.Add<Button>();
            New("Text", New("SongName", key, 10, 10), 10, 10);
        }
        piano = root.Add<KeyboardManager>();
        (piano.contentRect, piano.pianoComTrans) = (content.Rect, keys);
        (piano.keydownObj, piano.keyTipsObj) = (New("Pressed", root, 10, 10), New("Tip", root, 10, 10));
        root.Active = true;
    }

    static SceneObject New(string name, SceneObject parent, float width, float height)
    {
        var node = new SceneObject(name, typeof(UiRect));
        node.Transform.SetParent(parent.Transform, false);
        node.setContentSize(width, height);
        return node;
    }

    public void Dispose()
    {
        stage.Dispose();
        AudioSystem.Use(null);
    }

    /// <summary>
    /// Index 0 is key number 01, so index 39 is 40-C, the middle C of pitch 60. The spaces are part
    /// of the name: 02-A# has one before the next hyphen, 10-F# has none.
    /// </summary>
    [Fact]
    public void Names_tell_number_letter_and_octave() =>
        Assert.Equal(["01-A    -大字2组", "02-A# -大字2组", "10-F#-大字1组", "40-C  -小字1组", "88-C  -小字5组"],
            new[] { 0, 1, 9, 39, 87 }.Select(i => PianoKeys.Names[i]));

    [Fact]
    public void Seven_keys_from_middle_C_fill_the_width()
    {
        // 23 white keys lie below middle C, and seven keys share the width of 1334, so the content
        // moves left by 23 * 1334 / 7 = 4383.14. Pitch 61 is black and gets the index of the white
        // key below it; 20 lies under the lowest key and gives -1.
        piano.InitKeyboard(23, 7);
        stage.Steps(2);
        Assert.Equal(-4383.14f, piano.contentRect.AnchoredPosition.x, 0.01f);
        Assert.Equal([23, 23, 0, -1], new[] { 60, 61, 21, 20 }.Select(piano.CalWhiteIndex));
    }

    [Fact]
    public void A_key_counts_as_pressed_until_it_comes_up()
    {
        void Press(int pitch) => piano.KeyPressDown(piano.GetKeyForPitch(pitch).Object);
        Press(60);
        Press(64);
        int[] told = null;
        piano.onKeyDownToPitch = pitches => told = pitches;
        Press(67);
        // The newest key comes first.
        Assert.Equal([67, 64, 60], told);
        piano.KeyUp(piano.GetKeyForPitch(64).Object);
        Press(72);
        Assert.Equal([72, 67, 60], told);
        // While clicks are off a press reports nothing, so the list told earlier stands. A release
        // still counts: 67 is missing from the last list.
        piano.isCanClickKey = false;
        piano.KeyUp(piano.GetKeyForPitch(67).Object);
        Press(62);
        Assert.Equal([72, 67, 60], told);
        piano.isCanClickKey = true;
        Press(62);
        Assert.Equal([62, 72, 60], told);
    }

    [Fact]
    public void Shown_again_after_bells_it_is_a_piano_of_which_no_key_is_held()
    {
        SceneObject key = piano.GetKeyForPitch(60).Object;
        float[] Strike()
        {
            // The three seconds let earlier sound die away before the record is cleared, so what
            // is returned is the half second after this press.
            stage.Steps(1);
            device.Advance(3);
            device.Heard.Clear();
            piano.KeyPressDown(key);
            device.Advance(0.5);
            return [.. device.Heard];
        }
        float[] first = Strike();
        // The first strike was never released, so the piano is hidden with key 60 still down.
        piano.Object.Active = false;
        MidiToolbox.midiToolbox_stopNode([60], [0], 0);
        MidiToolbox.create(SoundFonts.Default, 1, 1);
        piano.Object.Active = true;
        Assert.False(key.getChildByName("keydownTips").Active);

        int[] told = null;
        piano.onKeyDownToPitch = pitches => told = pitches;
        float[] second = Strike();
        Assert.Equal([60], told);
        float Energy(IEnumerable<float> sound) => sound.Sum(sample => sample * sample);
        // The strikes are compared sample by sample, and the difference may hold less than a
        // hundredth of the first one's energy. Two silent strikes fail as well, since 0 is not
        // less than 0.
        Assert.True(Energy(first.Zip(second, (a, b) => a - b)) < 0.01f * Energy(first),
            $"{Energy(first.Zip(second, (a, b) => a - b))} {Energy(first)}");
    }
}
