using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>Shows how far the course has come; its shared picture names the learner and the teacher.</summary>
public sealed class LessonSharePanel : LessonEndPanel
{
    [TemplateField] Text TitleText, SubTiltleText, UserNameText, TeacherNameText, ProgressText, AppTipsText;
    [TemplateField] Image progressImg, teacherAvatarImg, userAvatarImg;
    [TemplateField] Sprite unLoginUserAvatarsp;
    [TemplateField] SceneObject shareContainerObj;

    protected override bool hasDiploma => Course.diploma;

    protected override void Describe(Outcome outcome) => show();

    protected override void OnFirstFrame()
    {
        show();
        Pose(false);
    }

    protected override void Pose(bool isPosing)
    {
        base.Pose(isPosing);
        shareContainerObj.Active = isPosing;
    }

    public void show()
    {
        (LessonData lesson, UserData user) = (LessonData.Instance, UserHelper.Instance.myUserData);
        if (Course == null) return;
        updateProgress(isLessonPassed);
        if (user == null || string.IsNullOrEmpty(lesson.lessonName)) return;
        bool isGuitar = ApplicationData.isGuitar, isLogin = UserHelper.Instance.isLogin;
        TitleText.Value = lesson.share_title is { Length: > 0 } title ? title : isGuitar ? "耶！我已通过吉他课程学习" : "耶！我已通过尤克里里课程";
        AppTipsText.Value = lesson.share_slogan is { Length: > 0 } slogan ? slogan : isGuitar ? "跟我一起七天学会吉他弹唱" : "跟我一起七天学会尤克里里";
        SubTiltleText.Value = lesson.lessonName;
        TeacherNameText.Value = Course.teacherUserData.nickname;
        UserNameText.Value = isLogin ? user.nickname : "请登陆";
        if (!isLogin) userAvatarImg.Sprite = unLoginUserAvatarsp;
        else if (!string.IsNullOrEmpty(user.avatar_url)) ImageLoader.Instance.LoadImage(user.avatar_url, userAvatarImg);
        if (Course.teacherUserData.avatar_url is { Length: > 0 } avatar) ImageLoader.Instance.LoadImage(avatar, teacherAvatarImg);
    }

    void updateProgress(bool passed)
    {
        int done = Course.completed_lessons_count + (passed && !LessonData.Instance.completed ? 1 : 0), all = Course.lessons_count;
        progressImg.FillAmount = all > 0 ? done / (float)all : 0;
        ProgressText.Value = $"已经完成进度: {(all > 0 ? done * 100 / all : 0)}%";
    }
}
