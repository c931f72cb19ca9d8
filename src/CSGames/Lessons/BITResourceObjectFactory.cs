using com.quorble.Tuner;
using CSNotation;
using static CSAppScripts.ResourceType;

namespace CSGames;

/// <summary>The view for each kind of resource.</summary>
public static class BITResourceObjectFactory
{
    public static IBITResourceObject CreateObject(ResourceType resuorceType, int subType)
    {
        switch (resuorceType)
        {
            case ResourceType_Text: return ScrollText.Create();
            case ResourceType_Image or Resourcetype_ImageAndAudio: return BITImage.Create();
            case ResourceType_Audio: return BITAudioPlayer.Create();
            case ResourceType_BlueTooth: return BLEInfo.Create();
            case ResourceType_Ex: return BITExpand.Create();
            case ResourceType_TipsText: return TipsText.Create();
            case ResourceType_Metronome: return Metronome.Create();
            case ResourceType_Stave or ResourceType_VideoStaveInternal or ResourceType_VideoStaveExternal:
                return CCStaveLayer.Create(false);
            case ResourceType_DrumGamePractice: return DrumGamePractice.Create();
            case ResourceType_DrumStave or ResourceType_DrumStavePractice: return DrumDjembePractice.Create();
            case ResourceType_StaveGame or ResourceType_VideoStaveExternalGuitar: return CourseFishDemoGameLayer.Create();
            case ResourceType_NumberedScore or ResourceType_NumberedScoreVideo: return NumberedScorePractice.Create();
            case ResourceType_MusicalBasisGame: return BITMusicalBasisGame.Create(subType);
            case ResourceType_Video: return BITVideoPlayer.Create();
            case ResourceType_MusicalNotation or ResourceType_MusicalNotationVideo: return MusicalNotationBIT.Create();

            case ResourceType_Chord or ResourceType_ChordNew: return ChordScroll.Create();

            case ResourceType_Tuner: return GuitarTuner.Create();
            case ResourceType_KalimbaTuner: return KalimbaTuner.Create();

            default: return BITQuiz.Create();
        }
    }
}
