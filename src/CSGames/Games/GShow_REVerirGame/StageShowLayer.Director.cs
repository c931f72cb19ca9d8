namespace CSGames;

public abstract partial class StageShowLayer
{
    /// <summary>
    /// Leads the child from the intro to the preview. This one leaves beginning and end of a take to the button on the stage.
    /// </summary>
    protected class Director(StageShowLayer show)
    {
        public virtual bool HasCameraControls => true;
        public virtual SceneObject[] PreviewButtons => [show.re2BtnObj, show.ok2BtnObj, show.share2BtnObj];

        public virtual void OnMedia(MediaPlayerEvent what) { }

        /// <summary>The stage waits for the child to begin.</summary>
        public virtual void Invite()
        {
            show.currentAudioTime = 0;
            show.ShowTime();
            Show(true, show.timeText, show.playTg.Object);
            show.playTg.IsOn = true;
            show.SetRawImageToCenter(true);
        }

        public virtual void TakeAgain() => show.OnReStartClick();
        /// <summary>A pause has broken the countdown off.</summary>
        public virtual void CountAgain()
        {
            show.ShowHostBack();
            Invite();
        }

        /// <summary>The countdown is over.</summary>
        public virtual void Begin()
        {
            show.StartRecored();
            Show(true, show.timeText, show.playTg.Object);
            show.playTg.IsOn = false;
            // Without an accompaniment the take runs until the child stops it.
            AudioClip tune = show.audioSource.Clip;
            show.takeLength = tune == null ? 0 : tune.Length;
        }

        public virtual void ShowRecording(bool isRunning) => Show(isRunning, show.playTg.Object, show.timeText);
    }
}
