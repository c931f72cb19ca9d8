/*
 * Switches between the ranking and the chord preview of a song, and passes taps on the practice
 * buttons to whoever set the delegates. Once the guide is in ScorePracticeData, Init adapts the
 * panel to the instrument; AddMupaItem then runs for each chord, and SetPageCell after the last,
 * since the pages are counted from the final content width. The heart works separately: a tap made
 * before the song is known waits for LikeIfAsked. Until the guide arrives, Guide may be null.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>The panel before a song's practice: its name, the ways to practise it, who plays it best and which chords it has.</summary>
public sealed partial class RankingScript : Component
{
    public delegate void EventHandler(SceneObject sender);

    static readonly Color chosenTab = Color.Parse("#8490FA"), otherTab = Color.Parse("#808080"), shownPage = Color.Parse("#BEB9F8");
    static readonly Color previewInk = Color.Parse("#696969");

    [NotCopied] public EventHandler onReturnClick, onExerciseClick, onGameClick, onMupaClick, onCollectClick;
    public PageView pageView;

    [TemplateField] SceneObject rankingView, preview, tip, rankingBtn, previewBtn, rankText, previewContent, pageNums;
    [TemplateField] SceneObject exerciseModelBtn, gameModelBtn, mupaModelBtn, mupaItem, pageItem;
    [TemplateField] Button lastBtn, nextBtn;
    [TemplateField] Text songName, singer;
    [TemplateField] Image collectSign;
    [TemplateField] Sprite collectBtnH, collectBtnD;

    readonly List<SceneObject> pageList = [];
    /// <summary>
    /// The index of the page now shown, from 0, and not a number of pages.
    /// </summary>
    int pageCount;
    /// <summary>
    /// True from sending until the answer, which keeps a second tap from undoing the first.
    /// </summary>
    bool isLikeSent;
    /// <summary>The heart was tapped before the song was known.</summary>
    bool isLikeWaiting;
    /// <summary>Of a tap on the heart that got no answer: the service may have counted it, and the next tap means the same.</summary>
    string likeId;

    static PracticeData Guide => ScorePracticeData.Instance.practiceData;
    static bool HasChords => ApplicationData.Instance.instrumentType is not (InstrumentType.kalimba or InstrumentType.piano);

    protected override void OnCreated()
    {
        // Goes past ChooseTab, which would play a sound and would do nothing while no song is
        // known.
        ShowTab(isRanking: true);
        if (!HasChords) exerciseModelBtn.Active = false;
    }

    public void Init()
    {
        exerciseModelBtn.Active = false;
        rankingBtn.Active = previewBtn.Active = HasChords;
        rankText.Active = !HasChords;
        // Reads the guide, so Init has to come after it was stored for the heart to be right.
        ShowCollected();
    }

    public void SetSongName(string name, string artist) => (songName.Value, singer.Value) = (name, artist);

    public void GoBackAction() => onReturnClick?.Invoke(Object);
    public void ExerciseModelAction() => onExerciseClick?.Invoke(exerciseModelBtn);
    public void GameModelAction() => onGameClick?.Invoke(gameModelBtn);
    public void MupaModelAction() => onMupaClick?.Invoke(mupaModelBtn);

    // Tabs

    public void RankAction() => ChooseTab(isRanking: true);
    public void PreviewAction() => ChooseTab(isRanking: false);

    void ChooseTab(bool isRanking)
    {
        // Which chords a song has is not known before the song.
        if (scoreid == null) return;
        AudioManager.Instance.PlayOpenSound();
        ShowTab(isRanking);
        // Coming back to this tab thus serves as a retry when the list is empty and no request is
        // running.
        if (isRanking) AskAgain();
    }

    void ShowTab(bool isRanking)
    {
        rankingView.Active = isRanking;
        // Without a guide the comparison with null is false, so the tip appears instead of the
        // preview.
        preview.Active = !isRanking && Guide?.chordInforArr.Length > 0;
        tip.Active = !isRanking && !preview.Active;
        MarkTab(rankingBtn, isRanking);
        MarkTab(previewBtn, !isRanking);
    }

    static void MarkTab(SceneObject tab, bool isChosen)
    {
        tab.getChildByName("Background").Active = isChosen;
        tab.GetInChildren<Text>(true).Color = isChosen ? chosenTab : otherTab;
    }

    // The chords

    public void AddMupaItem(int index)
    {
        // Call it with rising indexes from 0, since each call sets the content width anew to end
        // at its own chord.
        var item = Copy(mupaItem, previewContent.Transform).Get<ChordNodeItem>();
        item.Object.Active = true;
        // Has to precede the reading of CHORD_SIZE below, which PreviewStyle sets.
        item.configUI(PreviewStyle);
        item.showOutLine(false);
        item.setChordData(Guide.chordInforArr[index]);
        float step = item.CHORD_SIZE.x + PageView.Gap, page = pageView.Rect.Size.x + PageView.Gap;
        item.Object.setPosition(mupaItem.getPosition() + new Vector2(step * index, 0));
        // Rounds up to whole pages and drops the gap after the last. A chord takes 247 + 40 = 287,
        // so a view of 1108 (1148 with its gap) holds four; a fifth makes 1435 / 1148 round up to
        // 2, and the width 2 * 1148 - 40 = 2256. PageView.Init counts two pages from that.
        previewContent.setContentSizeX(MathF.Ceiling(step * (index + 1) / page) * page - PageView.Gap);
    }

    static void PreviewStyle(ChordNodeItem item)
    {
        (item.CHORD_DIRECTION, item.CHORD_SIZE) = (ChordNodeItem.ChordDirection.Vertical, new Vector2(247, 300));
        item.SHOW_FINGER_COLOR = true;
        (item.OOXX_WIDTH, item.FINGER_DOT_WIDTH, item.TONE_NAME_SIZE, item.CHORD_NAME_FONT_SIZE) = (15, 40, 10, 40);
        (item.BORDER_MARGIN_LEFT, item.BORDER_MARGIN_RIGHT, item.BORDER_MARGIN_TOP, item.BORDER_MARGIN_BOTTOM) = (30, 30, 80, 34);
        item.BORDER_COLOR = item.TEXT_COLOR = item.OOXX_COLOR = previewInk;
        item.BORDER_BG_COLOR = item.CHORD_BG_COLOR = Color.white;
        item.FINGER_COLOR = Color.Parse("#CC5FEF");
    }

    /// <summary>After the last chord was added.</summary>
    public void SetPageCell()
    {
        pageView.Init();
        // Starts at the dots already there, so a repeated call adds just the missing ones.
        for (int i = pageList.Count; i < pageView.totalPageCount; i++)
        {
            SceneObject dot = Copy(pageItem, pageNums.Transform);
            dot.Active = true;
            ClickListener.Get(dot).onClick = PageTriggerAction;
            pageList.Add(dot);
        }
        // Called directly, because PageView reports nothing until a page is chosen, and the
        // buttons and dots need their first state.
        pageChanged(0);
    }

    /// <param name="dot">One of the pages' dots.</param>
    public void PageTriggerAction(SceneObject dot)
    {
        CLog.i(nameof(RankingScript), "OnClick");
        // A dot that isn't in the list gives -1, which pageTo turns down with a warning.
        pageView.pageTo(pageList.IndexOf(dot));
    }

    public void pageChanged(int index)
    {
        // LastAction and NextAction step from this value, so changes of PageView's page must be
        // passed on to this method.
        pageCount = index;
        (lastBtn.Interactable, nextBtn.Interactable) = (index > 0, index < pageView.totalPageCount - 1);
        for (int i = 0; i < pageList.Count; i++) pageList[i].getChildByName("Dot").setColor(i == index ? shownPage : Color.white);
    }

    public void LastAction() => pageView.pageTo(Math.Max(0, pageCount - 1));
    /// <summary>
    /// Stays on the last page when already there; without pages it yields -1, which pageTo refuses.
    /// </summary>
    public void NextAction() => pageView.pageTo(Math.Min(pageView.totalPageCount - 1, pageCount + 1));

    // Favourites

    public void CollectAction()
    {
        AudioManager.Instance.PlayOpenSound();
        if (!UserHelper.Instance.isLogin)
        {
            PanelManager.ShowPanel("LoginPanel");
            return;
        }
        // The tap is kept and carried out by LikeIfAsked.
        if (scoreid == null) isLikeWaiting = true;
        else Like();
    }

    /// <summary>Once the song is here.</summary>
    public void LikeIfAsked()
    {
        // The request toggles, so for a song that is already a favourite the waiting tap is
        // dropped rather than removing it.
        if (isLikeWaiting && Guide?.collection != 1) Like();
        isLikeWaiting = false;
    }

    void Like()
    {
        // A second call would take the first one back.
        if (isLikeSent) return;
        CollectBtnClick(scoreid, Guide?.title, 0);
        // Tells the listener that the request was sent, not that it succeeded.
        onCollectClick?.Invoke(Object);
    }

    public void CollectBtnClick(string scoreId, string title, int outScore)
    {
        // Held for the callback, so that the answer changes the guide it was asked for even if
        // another song has been loaded since.
        PracticeData guide = Guide;
        Dictionary<string, string> fields = outScore != 0 ? [] : new()
        {
            ["instrument_type"] = ApplicationData.Instance.instrumentTypeInt.ToString(),
            ["score_id"] = scoreId,
            ["title"] = title ?? "",
            ["out_score"] = "0",
        };
        isLikeSent = true;
        // Reuses the id of an unanswered tap; otherwise a new one is made.
        APIRequest request = APIRequest.Create().Quiet().TakenOnce(likeId ??= Outbox.NewId());
        request.Send(APIRequest.kHttpMethodGET, "favor/click/", fields, (_, isSuccess, text) =>
        {
            isLikeSent = false;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            // A refusal is an answer too and uses up the id.
            if (answer != null) likeId = null;
            if (!APIRequest.IsAgreed(answer) && !request.WasLeft) PanelManager.ShowToast(1, APIRequest.RefusalOf(answer));
            if (!APIRequest.IsAgreed(answer) || guide == null) return;
            // Flipped here after agreement, to stay in step with the toggle on the service.
            guide.collection = guide.collection == 1 ? 0 : 1;
            // The panel may be destroyed by now; the guide is still updated, but nothing on screen
            // may be touched.
            if (this == null) return;
            ShowCollected();
            PanelManager.ShowToast(1, guide.collection == 1 ? "收藏成功" : "取消收藏", Object.getParent());
        });
    }

    void ShowCollected() => collectSign.Sprite = Guide?.collection == 1 ? collectBtnH : collectBtnD;
}
