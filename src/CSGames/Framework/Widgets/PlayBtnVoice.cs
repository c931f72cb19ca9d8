namespace CSGames;

/// <summary>Lets the waves of a speaker button come one by one while its sound plays.</summary>
public sealed class PlayBtnVoice : Component
{
    /// <summary>Its children are the waves.</summary>
    public SceneObject voiceImageParent;
    public float intervalTime = 0.3f;
    /// <summary>How long all waves stay; as long as one takes when it is 0.</summary>
    public float restTime;

    [NotCopied] public List<SceneObject> List_voiceImage { get; private set; } = [];
    [NotCopied] public bool isCanPlay { get; private set; }
    int currenIndex;
    float timer;

    protected override void OnFirstFrame()
    {
        if (voiceImageParent == null) return;
        List_voiceImage = voiceImageParent.getChildren();
        // It may have been told to play before.
        if (isCanPlay) ResetImageState(false);
    }

    public void Play()
    {
        ResetImageState(false);
        isCanPlay = true;
        currenIndex = 0;
    }

    public void Stop()
    {
        isCanPlay = false;
        ResetImageState(true);
    }

    public void ResetImageState(bool state)
    {
        foreach (SceneObject image in List_voiceImage) image.Active = state;
    }

    protected override void OnFrame()
    {
        if (!isCanPlay || List_voiceImage.Count == 0) return;
        timer += Time.Delta;
        if (timer <= (currenIndex == List_voiceImage.Count && restTime > 0 ? restTime : intervalTime)) return;
        timer = 0;
        if (currenIndex < List_voiceImage.Count) List_voiceImage[currenIndex++].Active = true;
        else
        {
            ResetImageState(false);
            currenIndex = 0;
        }
    }
}
