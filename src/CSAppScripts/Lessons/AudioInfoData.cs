using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>The prompts of the class screens.</summary>
public static class AudioInfoData
{
    public const string AudioBasePath = "mp3", WithinClassAudioDirName = "WithinClassAudio/";

    public const string
        WaitForStartLesson = WithinClassAudioDirName + "1",
        LearningCertificate = WithinClassAudioDirName + "2",
        CompleteStudyTaskGetLearningCertificate = WithinClassAudioDirName + "3",
        StudyReport = WithinClassAudioDirName + "4",
        CompleteStudyTaskGetStudyReport = WithinClassAudioDirName + "5",
        Mytrophy = WithinClassAudioDirName + "6",
        NotTimeToHighLight = WithinClassAudioDirName + "7",
        NotTimeToHaveClass = WithinClassAudioDirName + "8",
        DownLoading = WithinClassAudioDirName + "9",
        DownLoadingOther = WithinClassAudioDirName + "10",
        CompleteBeforeCourse = WithinClassAudioDirName + "11",
        Uploading = WithinClassAudioDirName + "12";

    public static string GetAudioClip(string name) => $"{Platform.PackagedFolder}/{AudioBasePath}/{name}.mp3";

    /// <summary>In place of the prompt that plays now.</summary>
    public static void PlayAudio(string name, Action onEnd)
    {
        AudioManager.Instance.StopMp3();
        AudioManager.Instance.Play(MainAssetsManager.Load<AudioClip>(name), onEnd);
    }
}
