/*
 * Shows one question and its answers from a packaged score, all drawn by fragments that share a
 * single manager. The manager must have read the score and the question before a fragment is
 * initialised with it.
 */
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>The workbench of tablature questions: one question of a packaged score, and its answers to look at and to hear.</summary>
public sealed class StaveFragmentScene : Component
{
    [TemplateField] Text questionText;
    [TemplateField] CCStaveFragment question;
    [TemplateField] CCStaveFragment[] answers;

    [NotCopied] StaveMultipleChoiceManager manager;
    TopicInfor topic;

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
        manager = new(Object);
    }

    protected override void OnFirstFrame()
    {
        manager.parseBgt(Platform.PackagedFolder + "/bgt/tabQuestions.bgt");
        // Treats the whole score as one block, stored as topic 0.
        manager.setTopicIndex(0, 0, manager.measureRenderArr.Length);
        topic = manager.getTopicInfor(0);
        questionText.Value = topic.text;
        question.init(manager);
        question.showStave(topic);
        // Zip stops at the shorter side, so surplus fragments stay untouched.
        foreach ((CCStaveFragment fragment, AnserInfor answer) in answers.Zip(topic.ansers))
        {
            fragment.init(manager);
            fragment.showStave(answer);
        }
    }

    protected override void OnDestroyed() => manager.free();

    public void OnListen(int answer)
    {
        // Cancels the stop still pending from the previous answer, which would cut this one short.
        Tween.Kill(this);
        Tween.Delay(manager.playMidi(topic.ansers[answer]), manager.stopMIDI, this);
    }

    public void OnBack() => CSceneManager.BackScene();
}
