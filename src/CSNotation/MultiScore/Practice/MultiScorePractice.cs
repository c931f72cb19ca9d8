namespace MultiScore;

public sealed partial class MultiScorePractice
{
    public enum PlayMode { UnSet, PlayWait, Play, Section, Listen }
}
