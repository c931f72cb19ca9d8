using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>Fetches the guide of the song "scoreId", or of the instrument's own song, and shows its ranking and chords.</summary>
public sealed class SongStartScene : Component
{
    /// <summary>Seconds, for the words that say why there is no song.</summary>
    const float ReadingTime = 2;

    [TemplateField] RankingScript panel;

    string scoreId;
    [NotCopied] APIRequest asked;

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
    }

    protected override void OnFirstFrame()
    {
        scoreId = CSceneManager.GetStrParams("scoreId", ApplicationData.isGuitar ? "guitar" : "ukulele");
        panel.onReturnClick = _ => CSceneManager.BackScene();
        Dictionary<string, string> fields = new()
        {
            ["score_id"] = scoreId,
            ["instrument_type"] = ApplicationData.Instance.instrumentTypeInt.ToString(),
        };
        panel.SetSongName("正在找这首歌", "");
        asked = APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodGET, "score/guide", fields, (_, isSuccess, text) =>
        {
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            if (APIRequest.IsAgreed(answer))
            {
                Show(answer.At("data"));
                return;
            }
            PanelManager.ShowToast(1, APIRequest.RefusalOf(answer));
            After(ReadingTime, () => CSceneManager.BackScene());
        });
    }

    protected override void OnDestroyed() => asked?.Cancel();

    void Show(JsonNode data)
    {
        PracticeData guide = ScorePracticeData.parseGuideData(data) ?? new PracticeData();
        (ScorePracticeData.Instance.scoreId, ScorePracticeData.Instance.practiceData) = (scoreId, guide);
        panel.onGameClick = _ => Open("ScorePractice");
        panel.onMupaClick = _ => Open("StavePractice");
        panel.pageView.OnPageChanged = panel.pageChanged;
        panel.Init();
        panel.SetSongName(guide.title ?? "", data.Text("singer"));
        panel.GetRankingList(scoreId, true);
        panel.LikeIfAsked();
        for (int i = 0; i < guide.chordInforArr.Length; i++) panel.AddMupaItem(i);
        panel.SetPageCell();
    }

    void Open(string screen) => CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
    {
        ["redirect"] = screen,
        ["scoreId"] = scoreId,
        ["scoreLibrary"] = "true",
        ["isGuitar"] = ApplicationData.isGuitar ? "1" : "0",
    });
}
