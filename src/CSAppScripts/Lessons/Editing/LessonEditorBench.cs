/*
 * Opens the editor's timeline, mark bar, setting dialogs, result cards and media views with fixed
 * samples and prints what their callbacks deliver in one text field. OnFirstFrame fills the
 * timeline and the bar; the other public methods start the trials, apart from OnBack, which leaves
 * the scene. Dialogs go through Make, which keeps one at a time, the end panels through End and
 * the playable views through Operate. Dialogs and playable views get their callbacks before they
 * are shown, and each call of Tell replaces the former report.
 */
using StageEngine;
using StgComm;
using StgUtils;
using TimeLine;
using static CSAppScripts.BITEventType;

namespace CSAppScripts;

/// <summary>
/// The workbench of the lesson editor's parts and of the result cards:
/// each is opened with samples, and a line tells what it reported.
/// </summary>
public sealed class LessonEditorBench : Component
{
    /// <summary>
    /// Passed to show and handed back by the setting callbacks, so a report that starts with 7
    /// proves that the key came through.
    /// </summary>
    const int Key = 7;

    [TemplateField] TimeLineSlider timeline;
    [TemplateField] TimeLineBar bar;
    [TemplateField] Text report;
    [TemplateField] LessonResultPanel lessonResult;
    [TemplateField] LessonSharePanel lessonShare;
    [TemplateField] Transform dialogs;
    /// <summary>Where a view stands as in an editor, with the bar of buttons below it.</summary>
    [TemplateField] SceneObject stand;
    int cards;

    protected override void OnCreated() => ScreenResolution.setOrientation(false);

    protected override void OnFirstFrame()
    {
        BITEventNodeInfo[] events =
        [
            new() { serialNum = 1, absoluteTime = 20000, eventType = BITEventType_Show, resName = "图片" },
            new() { serialNum = 2, absoluteTime = 50000, eventType = BITEventType_BranchTimeline, resName = "和弦练习" },
            new() { serialNum = 3, absoluteTime = 80000, eventType = BITEventType_Show, resName = "曲谱" },
        ];
        // Comes before the event marks because it sets the timeline's total time to 100000, by
        // which they are placed: the event at 20000 then stands at a fifth of the length. The
        // group's own mark lands at 65000 * 800 / 100000 = 520, and a tap on it hides the mark of
        // the event at 80000.
        timeline.showEventGroupFlag([new() { groupName = "第二段", timeTag = 65000, allEventAbsTime = [80000] }]);
        timeline.showEventLineFlag(events);
        timeline.setEventRemoveCallback(time => Tell("删除", time));
        timeline.setGroupEventRemoveCallback(time => Tell("删除组", time));
        // Of the three, the bar lets only the second be picked, since it accepts BranchTimeline
        // events alone.
        bar.showEventLineFlag(events, 0);
        bar.setEventRemoveCallback(time => Tell("删除", time));
    }

    void Tell(params object[] values) => report.Value = string.Join(' ', values);

    T Make<T>(string folder = "Setting/") where T : Component
    {
        dialogs.Object.removeAllChildren();
        // The prefab's path is built from the type's name, as in
        // Prefabs/Setting/StavePracticeSetting, so renaming a dialog class means renaming its
        // prefab.
        SceneObject dialog = Copy(MainAssetsManager.Load<SceneObject>("Prefabs/" + folder + typeof(T).Name), dialogs);
        dialog.Name = typeof(T).Name;
        return dialog.Get<T>();
    }

    public void OnStave()
    {
        var dialog = Make<StavePracticeSetting>();
        dialog.setStavePracticeSettingCallback((key, lockMode, times, level, voff) => Tell(key, lockMode, times, level, voff));
        dialog.show(Key, new());
    }

    public void OnChord()
    {
        var dialog = Make<ChordPracticeSetting>();
        dialog.setChordPracticeSettingCallback((key, lockMode, times, voff) => Tell(key, lockMode, times, voff));
        dialog.show(Key, new());
    }

    public void OnTuner()
    {
        var dialog = Make<TunerPracticeSetting>();
        // The strings' flags are joined without gaps: six ticked strings read 111111.
        dialog.setSettingCallback((key, lockMode, strings, voff) => Tell(key, lockMode, string.Concat(strings), voff));
        dialog.show(Key, new(), 0);
    }

    public void OnRecognize()
    {
        var dialog = Make<RecognizeSettingDialog>();
        dialog.setRecognizeCallback((type, index, before) => Tell((int)type, index, before));
        dialog.show(ResourceType.ResourceType_Chord, 1);
    }

    public void OnLights()
    {
        var dialog = Make<BLEMessageSetting>();
        dialog.setSettingCallback((key, changed, _) => Tell(key, string.Join(',', ((BLEData)changed.data).ble_arr)));
        dialog.show(Key, new());
    }

    public void OnCaption()
    {
        var dialog = Make<TipsTextSetting>();
        dialog.setSettingCallback((key, changed, _) =>
        {
            // Report has already put the new caption into the resource; the third argument, the
            // copy of its former state, isn't needed here.
            var caption = (TipsTextData)changed.data;
            // The casts cut the fraction off: a place of 0.256 is told as 25.
            Tell(key, caption.tips_text, (int)(caption.tips_posx * 100), (int)(caption.tips_posy * 100));
        });
        dialog.show(Key, new());
    }

    /// <summary>Free, locked up to a time, locked.</summary>
    public void OnLock()
    {
        timeline.setMode((timeline.getCurrentMode() + 1) % 3);
        // At mode 0 the lock time isn't later than the start, so showLockStatus returns early and
        // the area that setMode has hidden stays hidden. In the other modes it covers 30000 of
        // 100000, three tenths of the length plus 10.
        timeline.setLockTime(timeline.getCurrentMode() == 0 ? 0 : 30000);
        timeline.showLockStatus();
    }

    /// <summary>The two kinds of card in turn.</summary>
    public void OnPractice()
    {
        ResultData result = ResultData.Instance;
        // The card gets its values through the shared ResultData, so they are set before Make
        // creates it. The type is cards++ % 2: 0, then 1, then 0 again.
        result.Clear();
        (result.resultTypeInt, result.scoreInt, result.rankInt, result.leve, result.passed) = (cards++ % 2, 95, 12, 0, true);
        result.playAgainButtonCallback = result.playNextButtonCallback = result.onClosePanelCallback = dialogs.Object.removeAllChildren;
        Make<ResultPanle>("").Object.Active = true;
    }

    public void OnResult() => End(lessonResult);
    public void OnShare() => End(lessonShare);

    void End(LessonEndPanel panel)
    {
        // The samples go into the shared LessonData and not to the panel itself, so they must be
        // there before Show.
        LessonData lesson = LessonData.Instance;
        (lesson.lessonName, lesson.next_lesson_id, lesson.completed) = ("强和弱", "2", false);
        (lesson.courseData.courseName, lesson.courseData.completed_lessons_count, lesson.courseData.lessons_count) = ("音乐启蒙", 9, 20);
        panel.Show(true, () => Tell("返回"), () => Tell("下一课"), () => Tell("继续挑战"), false, false);
    }

    public void OnFilm() => Operate(BITVideoPlayer.Create(), FileOfLesson("12/guide.mp4"));
    public void OnSound() => Operate(BITAudioPlayer.Create(), FileOfLesson("2/scale.mp3"));
    public void OnBeat() => Operate(Metronome.Create(), new MetronomeData { tempo = 90, numerator = 3, denominator = 4, tone = 5 });

    /// <summary>A file of a packaged lesson, put where views look for those of the open one.</summary>
    static SampleData FileOfLesson(string name)
    {
        string path = LessonUtil.URLtoLessonPath(name, false);
        // File.Copy creates no folders, so the target's folder is made first; overwriting lets the
        // same sample be opened again. A missing packaged file throws.
        Directory.CreateDirectory(Path.GetDirectoryName(path));
        File.Copy($"{Platform.PackagedFolder}/lessons/{name}", path, true);
        return new() { url = name };
    }

    void Operate(IBITResourcePlayObject view, object data)
    {
        // Film, sound and beat share the stand, so what the last one left there is removed first;
        // the removal callback below just reports and hides the stand.
        stand.removeAllChildren();
        stand.Active = true;
        ItemOperate buttons = ItemOperate.Create();
        view.registerOpreateCallback(buttons.getGameObject(), buttons, _ =>
        {
            Tell("移除");
            stand.Active = false;
        }, null);
        view.registerPlayCallback((_, speed, _, place, _) => Tell("播放", speed, (int)(place * 100)));
        view.registerPauseCallback((_, place) => Tell("暂停", (int)(place * 100)));
        view.Show(stand, new() { id = Key, data = data }, BITShowMode.BITShowMode_Editor);
    }

    public void OnBack() => CSceneManager.BackScene();
}
