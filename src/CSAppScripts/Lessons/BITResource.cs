namespace CSAppScripts;

/// <summary>The kinds of things that a lesson shows.</summary>
public enum ResourceType
{
    ResourceType_Null = -1,
    ResourceType_Text = 0,
    ResourceType_Image = 1,
    ResourceType_Audio = 2,
    ResourceType_Video = 3,
    ResourceType_Chord = 4,
    ResourceType_Tuner = 5,
    ResourceType_Stave = 6, ResourceType_VideoStaveInternal = 7, ResourceType_VideoStaveExternal = 8,
    ResourceType_Marker = 9, ResourceType_BlueTooth = 10,
    ResourceType_BranchTimeline = 11,
    ResourceType_Metronome = 12,
    ResourceType_TipsText = 13,
    ResourceType_Ex = 14,
    ResourceType_Quiz = 15,
    ResourceType_AIGamePractice = 16,
    ResourceType_NumberedScore = 17,
    ResourceType_NumberedScoreVideo = 18,
    ResourceType_ChordNew = 19,
    ResourceType_KalimbaTuner = 20,
    ResourceType_DrumGamePractice = 21,
    ResourceType_DrumStave = 22,
    ResourceType_DrumStavePractice = 23,
    ResourceType_MusicalNotation = 24,
    ResourceType_MusicalNotationVideo = 25,
    ResourceType_MusicalBasisGame = 26,
    ResourceType_GuideGame = 27, ResourceType_StaveGame = 28, Resourcetype_ImageAndAudio = 29, ResourceType_VideoStaveExternalGuitar = 30,
}

/// <summary>One thing that a lesson shows or plays.</summary>
public class BITResource
{
    public int id;
    public string name = "";
    public ResourceType type;
    /// <summary>The game type of a mini-game, the way a score is shown.</summary>
    public int sub_type;
    public int inlive_countdown;
    public string remarks = "", pre_guide_url = "";
    /// <summary>What the kind needs besides: one of the records of ResourceData.cs, or null.</summary>
    public object data;
    /// <summary>The view that shows it, put in by the player.</summary>
    public IBITResourceObject obj;
}

/// <summary>One block of a lesson that is a list of blocks instead of a video.</summary>
public sealed class BITMediaBlockResource : BITResource
{
    /// <summary>Milliseconds.</summary>
    public int duration, timeNode;
    public bool autoNextStep;
    public string imageUrl = "", audioUrl = "", videoUrl = "";
}
