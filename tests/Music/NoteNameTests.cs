/*
 * Parses and renders a short score, then names the first note of each beat in three ways and
 * compares the strings of digits. The parser is called through static methods, so parsing must
 * come before rendering within each case.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;
using Xunit;

namespace Tests.Music;

[Collection("stage")]
public class NoteNameTests
{
    const string Ukulele = @"@Stave{\tune 69,64,60,67} ";

    /// <summary>1 for do up to 7 for ti, 0 for none; an open string is no do.</summary>
    [Theory]
    [InlineData("", "C", "c e f# b", "1347", "1307", "1307")]
    [InlineData("", "G", "g d f# f", "5244", "5204", "1570")]
    [InlineData("", "F", "f c bb b", "4177", "4107", "1540")]
    [InlineData("", "D", "d a c# c'", "2611", "2601", "1570")]
    [InlineData(Ukulele, "G", "4:0 3:0 1:2 2:0", "5173", "5173", "1436")]
    public void A_note_has_a_name_by_its_letter_its_sound_and_its_key(
        string stave, string key, string notes, string letter, string pitch, string degree)
    {
        BGTParse.parseStr($@"{stave}@M{{\time 4/4 \tempo 60 \key {key}}}, `4 4 4 4 `,{notes};");
        TrackRender track = BGTParse.render(new RenderInfor { spaceHeight = 10, baseNoteWidth = 20 }, null).trackRenderArr[0];
        string NamesBy(NameKind kind) => string.Concat(track.beatRenderArr.Select(beat =>
            NoteName.Of(beat, beat.noteRenderArr[0], track.measureRenderArr[0].key, kind)));
        string bells = string.Concat(track.beatRenderArr.Select(beat => NoteName.Of(NoteName.PitchOf(beat, beat.noteRenderArr[0]))));
        // In G, the notes g d f# f are 5244 by letter, since both kinds of f share one; 5204 by
        // sound, where f# has no name; and 1570 by degree, where f# is the seventh and f lies
        // outside the key.
        Assert.Equal((letter, pitch, degree), (NamesBy(NameKind.Letter), bells, NamesBy(NameKind.Degree)));
    }
}
