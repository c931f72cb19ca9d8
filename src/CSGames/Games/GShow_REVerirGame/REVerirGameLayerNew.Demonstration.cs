/*
 * Directs the stage show when the material has a demonstration. Invite loops the demonstration
 * beside the begin button, a tap leads through CountAgain to the countdown, Begin starts the
 * recording with the demonstration running along, and TakeAgain drops the take and returns to
 * Invite. It holds no state but the show, whose player, buttons and current state it works on
 * directly.
 */
namespace CSGames;

public sealed partial class REVerirGameLayerNew
{
    /// <summary>Shows how it is done, over and over until the child begins, and then once more beside the take.</summary>
    sealed class Demonstration : Director
    {
        readonly REVerirGameLayerNew show;

        public Demonstration(REVerirGameLayerNew show) : base(show)
        {
            this.show = show;
            OnTap(show.Btn_RecordBegin, OnRecordBeginClick);
        }

        /// <summary>There is a button for the camera during the take.</summary>
        public override bool HasCameraControls => false;
        public override SceneObject[] PreviewButtons => [show.Btn_Replay, show.Btn_Complete, show.Btn_Share];

        public override void OnMedia(MediaPlayerEvent what)
        {
            if (!show.isIntroOver && show.isPlay && what == MediaPlayerEvent.MetaDataReady) show.VideoPlay();
            // The length of the demonstration replaces the limit from the material: 45000
            // milliseconds make 45 seconds, against which OnRecordedFrame fills the slider and
            // ends the take.
            if (show.IsDemoShown && what == MediaPlayerEvent.FirstFrameReady) show.recordDuration = show.player.DurationMs / 1000;
        }

        public override void Invite()
        {
            show.slider_Progress.Value = 0;
            Show(true, show.Panel_RecordTip, show.slider_Progress.Object);
            Show(false, show.playTg.Object, show.Btn_RotateCamera, show.Btn_RecordComplete);
            // An earlier pulse is ended and the size set back first, so that the new one doesn't
            // start from a button that is half grown.
            RestBeginButton();
            Tween.Scale(show.Btn_RecordBegin.Transform, 1.3f, 0.3f).SetDelay(1).Loops(4, LoopKind.ThereAndBack);
            show.SetRawImageToCenter(true);
            show.ShowDemo(true);
            string video = show.material.demoVideoUrl;
            show.player.Stop();
            show.player.Loop = video != "";
            if (video != "") show.player.OpenMedia(video, true);
        }

        void RestBeginButton()
        {
            Tween.Kill(show.Btn_RecordBegin.Transform);
            show.Btn_RecordBegin.Transform.LocalScale = Vector3.one;
        }

        void OnRecordBeginClick()
        {
            if (!show.isPlay || !show.CheckCamera()) return;
            RestBeginButton();
            show.Panel_RecordTip.Active = false;
            show.currentState = State.CountDown;
            CountAgain();
        }

        public override void CountAgain()
        {
            show.Btn_RotateCamera.Active = true;
            // The looping ends and the video goes back to its start, so that it runs just once
            // beside the take, from its first picture.
            show.player.Loop = false;
            show.player.Pause();
            show.player.SeekMs(0);
            show._countDownPanel.Play(0);
        }

        public override void Begin()
        {
            ShowRecording(true);
            show.StartRecored();
        }

        public override void ShowRecording(bool isRunning)
        {
            show.Btn_RecordComplete.Active = isRunning;
            // Without a video to show the player is paused even while the recording runs.
            if (isRunning && show.HasVideoToShow) show.player.Play();
            else show.player.Pause();
        }

        public override void TakeAgain()
        {
            show.DropTake();
            Invite();
        }
    }
}
