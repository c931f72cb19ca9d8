/*
 * Holds the two word lists by which a sound recipe names an instrument or a drum. A word's place
 * in its array is its meaning: SoundRecipe finds it with Array.IndexOf and uses the index as the
 * program number, or adds 35 to get a drum's key. A word added, dropped or moved therefore changes
 * what the words after it stand for.
 */
namespace ContentBuild;

/// <summary>Names for recipes, in the order of the General MIDI numbers.</summary>
static class Instruments
{
    /// <summary>
    /// Index 0 is piano, 24 is nylonguitar. Each piece but the last must end in a space, or two
    /// names melt into one and the later ones move down by one; a doubled space would add an empty
    /// name and move them up.
    /// </summary>
    public static readonly string[] Names = (
        "piano brightpiano electricgrand honkytonk epiano epiano2 harpsichord clavinet celesta glockenspiel musicbox "
            + "vibraphone marimba xylophone bells dulcimer "
            +
        "drawbarorgan percussiveorgan rockorgan churchorgan reedorgan accordion harmonica bandoneon nylonguitar steelguitar "
            + "jazzguitar cleanguitar mutedguitar overdriven distortion harmonics "
        + "bass fingerbass pickbass fretless slapbass slapbass2 synthbass synthbass2 violin viola cello contrabass tremolo pizzicato harp timpani "
        + "strings slowstrings synthstrings synthstrings2 choir voice synthvoice orchestrahit trumpet trombone tuba "
            + "mutedtrumpet horn brass synthbrass synthbrass2 "
        + "sopranosax altosax tenorsax baritonesax oboe englishhorn bassoon clarinet piccolo flute recorder panflute bottle shakuhachi whistle ocarina "
        + "squarelead sawlead calliope chiff charang voicelead fifths basslead newage warm polysynth choirpad bowed metallic halo sweep "
        + "rain soundtrack crystal atmosphere brightness goblins echoes scifi sitar banjo shamisen koto kalimba bagpipe fiddle shanai "
        + "tinklebell agogo steeldrums woodblock taiko melodictom synthdrum reversecymbal fretnoise breath seashore bird "
            + "phone helicopter applause gunshot").Split(
            ' ');

    /// <summary>From key 35 on.</summary>
    public static readonly string[] Drums = ("kick2 kick sidestick snare clap snare2 lowfloortom closedhat highfloortom pedalhat lowtom openhat lowmidtom "
        + "highmidtom crash hightom ride china ridebell tambourine splash cowbell crash2 vibraslap "
        + "ride2 highbongo lowbongo mutedconga openconga lowconga hightimbale lowtimbale highagogo lowagogo cabasa maracas "
        + "shortwhistle longwhistle shortguiro longguiro claves highwoodblock lowwoodblock mutedcuica opencuica mutedtriangle opentriangle").Split(' ');
}
