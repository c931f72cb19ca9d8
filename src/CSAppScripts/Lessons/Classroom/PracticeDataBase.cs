namespace CSAppScripts;

/// <summary>One step of a pupil's practice, as a live class is told of it.</summary>
public class PracticeDataBase { public int end; }

public sealed class PracticeChordData : PracticeDataBase
{
    public int index, time, needTime, status;
    public int[] statusArr;
    public float[] freArr;
    public int validStatus;
    public string name;
}

public sealed class PracticeTunerData : PracticeDataBase
{
    public int index;
    public float fre;
    public int off, realIndex;
    public string name;
}

/// <summary>The track is 0 for the upper row and 1 for the lower one.</summary>
public sealed class PracticeStaveData : PracticeDataBase
{
    public int beatIndex, status, totalScore;
    public float percent;
    public int trackIndex;
}

public sealed class PracticeQuizData : PracticeDataBase
{
    public string qid;
    public int[] aswArr;
    public int status;
}
