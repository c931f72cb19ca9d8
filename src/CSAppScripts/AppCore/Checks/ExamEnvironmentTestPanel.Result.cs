using StageEngine;

namespace CSAppScripts;

/// <summary>What the check found, and the promise that follows when all is well.</summary>
public sealed partial class ExamEnvironmentTestPanel
{
    const string RECORDTIME = "RECORDTIME", DoneKey = "ExamEnvironment__Test";
    const float PromiseSeconds = 30;

    void ShowResult()
    {
        ShowPage(reSultPanel);
        (string Name, CheckStatus Status)[] items = [("camera", cameraStatus), ("micphone", micphoneStatus), ("speaker", speakerStatus)];
        bool isAllWell = items.All(item => item.Status == CheckStatus.OK);
        foreach ((string name, CheckStatus status) in items)
        {
            SceneObject item = Child(reSultPanel, name);
            Fill(item, status == CheckStatus.OK);
            item.Active = !isAllWell;
        }
        Child(reSultPanel, "okImg").Active = Child(reSultPanel, "checkOver").Active = isAllWell;
        Child(reSultPanel, "recheck").Active = reSultPanel.Get<Image>().Enabled = !isAllWell;
        if (isAllWell)
        {
            Headline("恭喜您", orange, "您的检测已顺利通过");
            return;
        }
        Headline("亲爱的家长", green, "为了不影响您和孩子的上课体验，请选按照以下建议进行调整");
        Resize(210).OnEnd(() =>
        {
            cameraSetButton.Object.Active = cameraStatus != CheckStatus.OK && Platform.Code != PlatformCode.Phone;
            micphoneSetButton.Object.Active = micphoneStatus != CheckStatus.OK;
        });
    }

    void Fill(SceneObject item, bool isPassed)
    {
        Text result = Child(item, "result").Get<Text>();
        (result.Value, result.Color) = isPassed ? ("通过", new Color(0, 1, 0)) : ("未通过", orange);
        Child(item, "tip").Active = !isPassed;
        ShowStatus(Child(item, "icon").Get<Image>(), isPassed ? Passed : Failed);
    }

    void ShowPromise()
    {
        SceneObject Control(string name) => Child(recordExamPromisePanel, "Mask/RawImage/" + name);
        Text recordTimeText = Control("timeText").Get<Text>();
        void ShowRunning(bool isRunning)
        {
            Control("pauseBtn").Active = isRunning;
            Control("recordBtn").Active = Control("backBtn").Active = !isRunning;
        }
        void Finish()
        {
            ShowRunning(false);
            CSTimer.DelTimer(RECORDTIME);
            Preferences.Set(DoneKey, 1);
            Preferences.Save();
            End(onEnvironmentTestOverCall);
        }

        recordTimeText.Value = "0秒";
        ShowRunning(false);
        recordExamPromisePanel.Active = true;
        OnTap(Control("pauseBtn"), Finish);
        OnTap(Control("backBtn"), () => recordExamPromisePanel.Active = false);
        OnTap(Control("recordBtn"), () =>
        {
            ShowRunning(true);
            CSTimer.AddTimer(PromiseSeconds, RECORDTIME)
                .OnUpdated(progress => recordTimeText.Value = MathF.Ceiling(progress * PromiseSeconds) + "秒")
                .OnCompleted(Finish);
        });
    }
}
