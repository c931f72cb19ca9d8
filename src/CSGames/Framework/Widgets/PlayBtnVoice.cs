namespace CSGames;

/// <summary>Lets the waves of a speaker button come one by one: while a sound plays that it says, or between Play and Stop.</summary>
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

    /// <summary>Plays a file or an address, and moves the waves as long as it is heard.</summary>
    public void Say(string path)
    {
        AudioManager audio = AudioManager.Instance;
        // The sound before tells its end, too.
        audio.StopMp3();
        Play();
        audio.PlayMp3(path, null, End);

        void End()
        {
            if (this != null) Stop();
        }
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
