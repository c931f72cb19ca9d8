using System.Collections;

namespace CSGames;

/// <summary>Fills the faces of the cards one after the other, while the child plays.</summary>
static class CardContents
{
    const string tag = "CardGame";

    /// <summary>
    /// Panels 0 to 2: the topic, the answer that is proposed, the right answer. The topic has its slots the other way round.
    /// </summary>
    public static IEnumerator LoadSource(CardGameData data, List<List<SceneObject>> cards)
    {
        for (int level = 0; level < cards.Count; level++)
            for (int i = 0; i < cards[level].Count; i++)
            {
                Transform front = cards[level][i].Transform.Child(0);
                yield return Fill(data.TopicUrl[level][i], front.Child(0), 2, 0);
                yield return Fill(data.AnswerUrl[level][i], front.Child(1), 0, 2);
                // The answer of a right card need not be given twice.
                bool isGivenOnce = data.RespondUrl[level][i] == "" && data.Status[level][i] == "true";
                yield return Fill((isGivenOnce ? data.AnswerUrl : data.RespondUrl)[level][i], front.Child(2), 0, 2);
            }
    }

    static IEnumerator Fill(string content, Transform panel, int words, int sound)
    {
        MediaKind kind = MediaText.KindOf(content);
        if (kind == MediaKind.Sound) return FillSound(content, panel.Child(sound).Object);
        if (kind == MediaKind.Picture) return FillPicture(content, panel.Child(1).Object);
        panel.Child(words).Object.setText(content);
        panel.Child(words).Object.setVisible(true);
        return Nothing();
    }

    static IEnumerator Nothing() { yield break; }

    static IEnumerator FillPicture(string address, SceneObject slot)
    {
        bool isDone = false;
        Sprite picture = null;
        ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(address), loaded => (picture, isDone) = (loaded, true));
        yield return Wait.Until(() => isDone);
        if (picture == null || slot == null) yield break;
        slot.Get<Image>().Sprite = picture;
        slot.setVisible(true);
    }

    static IEnumerator FillSound(string address, SceneObject slot)
    {
        (bool isDone, AudioClip clip, string error) = (false, null, null);
        AudioFiles.Load(address, LessonUtil.URLtoLessonPath(address, false),
            (loaded, fault) => (isDone, clip, error) = (true, loaded, fault));
        yield return Wait.Until(() => isDone);
        if (clip == null) CLog.E(tag, $"{address}: {error}");
        if (slot == null) yield break;
        slot.Get<AudioSource>().Clip = clip;
        slot.setVisible(true);
    }
}
