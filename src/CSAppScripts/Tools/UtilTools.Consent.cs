/*
 * Opens a consent dialog unless ApplicationData already records agreement. The dialog calls Answer
 * with a button number; agreement is recorded locally first and then posted to the server under
 * the user's id.
 */
using StgComm;

namespace CSAppScripts;

public static partial class UtilTools
{
    /// <summary>Asks once whether the child's video may be shown to others.</summary>
    public static void RecommendProductTip()
    {
        const int agreed = 1;
        if (ApplicationData.Instance.isRecommendProduction == agreed) return;

        PanelManager.ShowPanel("DialogPanel", null, new Dictionary<object, object>
        {
            [1] = "是否同意官方使用您的视频?",
            [2] = "有机会入选今日小明星，获得推荐哦",
            [3] = "同意",
            [4] = "残忍拒绝",
            [5] = (Action<int>)Answer,
            [8] = "交换颜色",
            [9] = 2,
            [11] = true,
        });

        static void Answer(int button)
        {
            PanelManager.PopPanel();
            // Any other button only closes the dialog. Nothing is stored, so the next call of
            // RecommendProductTip asks again.
            if (button != agreed) return;
            ApplicationData.Instance.isRecommendProduction = agreed;
            GameDataUnUploadManager.Post("user/update", new() { ["is_recommend_production"] = "1", ["uid"] = UserHelper.Instance.UID },
                isAwaited: false);
        }
    }
}
