namespace CSNotation;

/// <summary>How a question or its answers are put: in words, as a chord diagram, as tablature or as sound.</summary>
public enum TopicType { Unknow = -1, Text = 0, Chord = 1, Stave = 2, Midi = 3 }

/// <summary>A question that is written into a score, with its answers.</summary>
public struct TopicInfor
{
    public int index;
    /// <summary>The block of measures that holds the question and the answers, and how many of them are the question's.</summary>
    public int measureIndex, measureLength, topicLength;
    public int beatIndex, beatLength;
    public TopicType type, anserType;
    public string text;
    /// <summary>Null when the question fills its block.</summary>
    public AnserInfor[] ansers;
}

public struct AnserInfor
{
    public int index, measureIndex, measureLength, beatIndex, beatLength;
    public string text;
}
