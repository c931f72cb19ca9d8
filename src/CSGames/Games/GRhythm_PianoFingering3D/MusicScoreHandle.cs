/*
 * Finds the .bgt scores, loads one into the scrolling layer and turns the layer's micro-beat
 * collisions into fingerings for the two hands. Init lists the files and Load picks one;
 * _setMSScoreData then hooks up the layer, builds it and works out keyArrArr, which PlayBgt reads
 * at each collision. The flag isCanPlay, set by the panel, decides whether Play and dragging may
 * run the score. When the score ends, EndScore clears that flag and rewinds.
 */
using MultiScore;
using pianoFinger.code;

namespace CSGames;

public sealed partial class GRhythm_PianoFingering3D
{
    /// <summary>The scores, the scrolling layer, and what its beats mean for the hands.</summary>
    public sealed class MusicScoreHandle
    {
        const string tag = "GRhythm_PianoFingering3D", ScoreFolder = "Assets/Art/fileCopyDir/bgt/PianoFingering";
        const float StartProgress = 0.1f;

        public MultiScoreLayer msLayer;
        /// <summary>The steps of the right hand, then of the left, by beat.</summary>
        public FingeringData[][] keyArrArr;
        GRhythm_PianoFingering3D emplayer;
        /// <summary>
        /// While false, Play does not start the layer and MsDragCheck ignores touches; PlayBgt,
        /// Pause and SetProgress still work, which stepping by hand relies on.
        /// </summary>
        public bool isCanPlay;
        /// <summary>
        /// Divides the time of a beat: at 2, a beat time of 1 reaches the hand as 0.5.
        /// </summary>
        public float playSpeed = 1;
        public string[] bgtPathArr;
        public Dictionary<string, FilePath> nameKey_bgtPathDic;
        public int currLoadBgtIndex;
        public string currBgtName;
        /// <summary>
        /// Runs at the end of each load that has a layer, even if the fingering analysis failed.
        /// </summary>
        Action bgtLoadCallback;

        public void Init(MultiScoreLayer msLayer, GRhythm_PianoFingering3D emplayer, Action bgtLoadCallback)
        {
            (this.msLayer, this.emplayer, this.bgtLoadCallback) = (msLayer, emplayer, bgtLoadCallback);
            // Until an update has brought that folder, the scores that came with the program serve.
            string[] folders = [MainAssetsManager.GetCopyDirPath(ScoreFolder, true), $"{Platform.PackagedFolder}/{ScoreFolder}"];
            // With neither folder there, the list is empty and Load starts nothing.
            string folder = folders.FirstOrDefault(Directory.Exists);
            bgtPathArr = folder == null ? [] : Directory.GetFiles(folder, "*.bgt", SearchOption.AllDirectories);
            // Passed by ref, so the helper can replace the list. ChangeNextBgt uses file.index as
            // an index into the list as it stands after this call.
            nameKey_bgtPathDic = FilePathUtil.GetPathNameKey(ref bgtPathArr);
            Load(currLoadBgtIndex);
        }

        /// <summary>The score of that number, or else the next one.</summary>
        public void ChangeNextBgt(string nameKey) =>
            Load(nameKey_bgtPathDic.TryGetValue(nameKey, out FilePath file) ? file.index : currLoadBgtIndex + 1);

        void Load(int index)
        {
            // Past the last score it starts over: with three scores, index 3 becomes 0.
            currLoadBgtIndex = index < bgtPathArr.Length ? index : 0;
            if (bgtPathArr.Length > 0) _setMSScoreData(bgtPathArr[currLoadBgtIndex], "", 0, false, 0);
        }

        public void _setMSScoreData(string bgtPath, string audioPath, int isTieLyrics, bool isStaves, int headNum)
        {
            // Set before the return below, so the name is known even without a layer.
            currBgtName = Path.GetFileNameWithoutExtension(bgtPath);
            if (msLayer == null) return;
            // The handlers are assigned, not added, so loading another score replaces them instead
            // of stacking a second set.
            msLayer.onGamePausedDelegate = () => Trace("onGamePausedDelegate");
            msLayer.onGameWaitDelegate = () => Trace("onGameWaitDelegate");
            msLayer.onGameGoOnDelegate = () => Trace("onGameGoOnDelegate");
            msLayer.onSectionOverDelegate = () => Trace("onSectionOverDelegate");
            msLayer.onGameOverDelegate = EndScore;
            msLayer.onMicroBeatCollisionDelegate = (microBeatIndex, _) => PlayBgt(microBeatIndex);
            msLayer.initData(bgtPath, audioPath, isTieLyrics, isStaves, headNum);
            msLayer.initUI(ShowMode.Horizontal, ScoreType.MusicalNotation, -1, false, true, new MultiScoreLayer.MSLayerParams
            {
                topMargin = 20,
                baseNoteWidth = 60,
                spaceHeight = 10,
                cursorOffset = 200,
                resetToFirst = false,
                isShowVoice = false,
            });
            msLayer.SetProgress(StartProgress);
            msLayer.setEnableScroll(true);

            // An analysis failure is only logged, so the layer stays usable and the callback still
            // runs.
            try
            {
                BgtExtend.BgtLog(msLayer.MusicScoreRender);
                keyArrArr = PianoFingerProcess.ProcessMusicScoreRender(msLayer.MusicScoreRender, -1, -1);
            }
            catch (Exception failure) { CLog.Ex(tag, "Kendrup.数据解析错误..." + currBgtName, failure); }
            Trace("初始化完成......." + bgtPath);
            bgtLoadCallback?.Invoke();
        }

        static void Trace(string text) => Platform.Log(LogKind.Log, "msLayer......" + text);

        void EndScore()
        {
            Trace("onGameOverDelegate...曲谱结束");
            // The play button flips this flag, so clearing it makes the next click start the score
            // instead of stopping it.
            emplayer._testUi.IsPlaying(false);
            isCanPlay = false;
            // The last fingering stays in view for a moment before score and hands go back to the
            // start.
            emplayer.After(1, () =>
            {
                msLayer.SetProgress(StartProgress);
                emplayer.artMgr.SetHandInitDefState();
            });
        }

        /// <summary>Track 0 is the right hand, track 1 the left; only their first voices count.</summary>
        public void PlayBgt(int microBeatIndex)
        {
            // Stays null until a first score has been analysed.
            if (keyArrArr == null)
            {
                Platform.Log(LogKind.Error, "错误..Kendrup的数据==null....keyArrArr=null.....");
                return;
            }
            try
            {
                // A hand with no beat here keeps null, which the panel's log shows as a blank
                // step.
                var steps = new FingeringData[2];
                msLayer.getBeatIndexWithMicroBeatIndex(microBeatIndex, out int[] tracks, out int[] voices, out int[] beats);
                // The three arrays run in parallel. Tracks 0, 1, 1 with voices 0, 0, 1 and beats
                // 4, 2, 3 give the right hand its step 4 and the left its step 2; the third entry
                // is skipped.
                foreach ((int track, int voice, int beat) in tracks.Zip(voices, beats))
                {
                    // A track of 2 or more would overrun steps.
                    if (voice != 0 || track >= steps.Length) continue;
                    FingeringData step = steps[track] = keyArrArr[track][beat];
                    emplayer.artMgr.SetFingering(track, step.keyArr, step.type,
                        msLayer.getBeatRender(track, beat).beatTime / playSpeed, false);
                }
                emplayer._testUi.LogShow(microBeatIndex, steps[0], steps[1]);
            }
            catch (Exception failure) { CLog.Ee("LittleGameBase", "致命错误..", failure, true); }
        }

        /// <summary>A progress above 0 goes there first.</summary>
        public void Play(float progress)
        {
            // The jump is made even when playing is not allowed; callers pass -1 to stay where the
            // score is.
            if (progress > 0) msLayer.SetProgress(progress);
            if (!isCanPlay) return;
            // Handed over again here, because setSpeed only stores the value while the score may
            // not play.
            msLayer.speedValue = playSpeed;
            msLayer.Play();
        }

        public void setSpeed(float playSpeed)
        {
            this.playSpeed = playSpeed;
            if (isCanPlay) msLayer.speedValue = playSpeed;
        }

        public void SetProgress(int microBeatIndex) => msLayer.setProgressMicroBeatIndex(microBeatIndex);
        public void Pause() => msLayer.Pause();

        /// <summary>The score waits while a finger is anywhere on the screen, so that it can be dragged.</summary>
        public void MsDragCheck()
        {
            if (!isCanPlay) return;
            // Lifting the finger resumes from wherever the drag left the score, as -1 asks for no
            // jump.
            if (PointerPhase == TouchPhase.Began) Pause();
            else if (PointerPhase is TouchPhase.Ended or TouchPhase.Cancelled) Play(-1);
        }
    }
}
