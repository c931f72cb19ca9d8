using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>The teacher congratulates, or asks for another try.</summary>
public sealed class LessonResultPanel : LessonEndPanel
{
    [TemplateField] Image teacherAvatarImage;
    [TemplateField] Text desText, contentText;

    protected override bool hasDiploma => Course.level == 0 && Course.type == "one";

    protected override void Describe(Outcome outcome)
    {
        desText.Value = outcome switch
        {
            Outcome.Failed => "本节课中你还有未过关的练习哦，努力练习再挑战一次吧！",
            Outcome.NextLesson => "恭喜你通过本课的学习，我在下一课等你哦！",
            Outcome.CourseOver => "恭喜你通过本课的学习！",
            _ => "恭喜你通过本课程的学习！",
        };
        contentText.Value = Course.courseName + "  " + LessonData.Instance.lessonName;
        if (Course.teacherUserData.avatar_url is { Length: > 0 } avatar) ImageLoader.Instance.LoadImage(avatar, teacherAvatarImage);
    }

    protected override void onBackClick()
    {
        CEventManager.Instance.Send("BackCoursePage");
        base.onBackClick();
    }
}
