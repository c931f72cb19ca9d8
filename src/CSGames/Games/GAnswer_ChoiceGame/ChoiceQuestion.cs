using System.Collections;

namespace CSGames;

public sealed partial class ChoiceGameMain
{
    /// <summary>An option: a text, a picture or a sound.</summary>
    public sealed class ChoiceItem(int index, string innderText, string url, string audioUrl)
    {
        public readonly int index = index;
        public readonly string url = url, audioUrl = audioUrl, innderText = innderText;
    }

    /// <summary>A question with the pictures and sounds it has loaded.</summary>
    public sealed class ChoiceQuestion
    {
        public readonly ChoiceItem[] choiceItems;
        public readonly string titleText = "", titleImgUrl = "", titleAudioUrl = "", typeStr = "", tipAudioUrl = "";
        public readonly int index, rightIndex, id;
        public readonly bool hasTitleImage, hasTipAudio, hasTitleAudio, isImageItem, isAudioItem;
        public bool isLoadLittleGameAssetsTools, isLoading;
        /// <summary>In some pass.</summary>
        public bool isRight;

        readonly Dictionary<string, Sprite> spDic = [];
        readonly Dictionary<string, AudioClip> acDic = [];
        readonly List<string> spList = [], acList = [];
        Routine loading;

        public ChoiceQuestion(int index, JsonNode node)
        {
            JsonNode material = node.At("material_data").At(0);
            this.index = index;
            id = node.Int("game_id");
            rightIndex = material.Int("answer", -1);
            typeStr = material.Text("testPoint");
            titleText = material.Text("topic_request");

            string main = material.Text("topic_main"), voice = material.Text("topic_main_voice"), tip = material.Text("topic_voice");
            if (IsSound(main)) titleAudioUrl = UrlToLessonPath(main);
            else if (main != "") titleImgUrl = UrlToLessonPath(main);
            if (IsSound(voice)) titleAudioUrl = UrlToLessonPath(voice);
            if (tip != "") tipAudioUrl = UrlToLessonPath(tip);
            (hasTitleAudio, hasTitleImage, hasTipAudio) = (titleAudioUrl != "", titleImgUrl != "", tipAudioUrl != "");

            choiceItems = [.. material.At("options").Items().Select((option, i) => ItemOf(i, option.AsText()))];
            isAudioItem = choiceItems.Any(item => item.audioUrl != "");
            isImageItem = choiceItems.Any(item => item.url != "");

            acList.AddRange([tipAudioUrl, .. choiceItems.Select(item => item.audioUrl), titleAudioUrl]);
            spList.AddRange([.. choiceItems.Select(item => item.url), titleImgUrl]);
            acList.RemoveAll(path => path == "");
            spList.RemoveAll(path => path == "");
        }

        static ChoiceItem ItemOf(int index, string option)
        {
            if (!WebCall.IsWebAddress(option)) return new(index, option, "", "");
            string path = UrlToLessonPath(option);
            return IsSound(option) ? new(index, "", "", path) : new(index, "", path, "");
        }

        static bool IsSound(string url) => MediaText.KindOf(Path.GetExtension(url.Trim().Split('?')[0])) == MediaKind.Sound;

        public static string UrlToLessonPath(string url) => LessonUtil.URLtoLessonPath(url, false);

        public static string DealPath(string path) => path.StartsWith("file:///", StringComparison.Ordinal) ? path : "file:///" + path;

        /// <summary>Is this option as good as the answer?</summary>
        public bool IsRight(int option) =>
            LookAlikes.IsRight(option, rightIndex, [.. choiceItems.Select(item => item.innderText + item.url + item.audioUrl)]);

        public Sprite Picture(string path) => spDic.GetValueOrDefault(path);
        public AudioClip Sound(string path) => acDic.GetValueOrDefault(path);

        /// <summary>Calls back at once when everything is there already.</summary>
        public void LoadResource(Action onLoaded)
        {
            if (isLoading) return;
            isLoading = true;
            loading = CMono.mono.StartRoutine(Load(onLoaded));
        }

        IEnumerator Load(Action onLoaded)
        {
            foreach (string path in spList) if (!spDic.ContainsKey(path)) yield return LoadPicture(path);
            foreach (string path in acList) if (!acDic.ContainsKey(path)) yield return LoadSound(path);
            isLoadLittleGameAssetsTools = true;
            isLoading = false;
            onLoaded();
        }

        IEnumerator LoadPicture(string path)
        {
            Begin(path);
            bool isDone = false;
            ImageLoader.Instance.DownloadImageFile(path, null, (_, _, texture, _) =>
            {
                isDone = true;
                if (texture == null) Fail(path);
                // Its question may have been cleared meanwhile.
                else if (!isLoading) EngineObject.Destroy(texture);
                else spDic[path] = new Sprite(texture, new Rect(0, 0, texture.Width, texture.Height), Vector2.zero);
            });
            yield return Wait.Until(() => isDone);
        }

        IEnumerator LoadSound(string path)
        {
            Begin(path);
            bool isDone = false;
            SoundClips.Load(path, (clip, error) =>
            {
                isDone = true;
                if (clip == null) Fail(error);
                else if (!isLoading) EngineObject.Destroy(clip);
                else acDic[path] = clip;
            });
            yield return Wait.Until(() => isDone);
        }

        static void Begin(string path) => CLog.i("ChoiceGameMain", "LoadResource   :" + DealPath(path));
        static void Fail(string error) => CLog.E("ChoiceGameMain", "failed" + error);

        public void Clear()
        {
            if (isLoading) CMono.mono.StopRoutine(loading);
            isLoading = isLoadLittleGameAssetsTools = false;
            foreach (Sprite picture in spDic.Values)
            {
                EngineObject.Destroy(picture.Texture);
                EngineObject.Destroy(picture);
            }
            foreach (AudioClip clip in acDic.Values) EngineObject.Destroy(clip);
            spDic.Clear();
            acDic.Clear();
        }
    }
}
