/*
 * Shows the result of a finished piece and reports the player's choice through
 * onButtonClickCallback. ShowResultPanel fills the view and keeps the path of the recording.
 * OnPlayBackHear swaps the view for the listening panel, where PlayAudioCallBack plays that path,
 * and OnBack stops the sound and swaps back.
 */
using System.Globalization;

namespace CSGames;

/// <summary>The end of a piece that was played by itself: points, stars, and a view to hear it again over its cards.</summary>
public sealed class MovePictureResultPanel : Component
{
    public enum ButtonType { GoNext = 0, PlayAgain = 1, backHear = 2 }

    const int AllStars = 5;

    [TemplateField] SceneObject view, playBackHearPanel;
    /// <summary>Overall, rhythm, pitch, completeness.</summary>
    [TemplateField] StarComponent[] rows = [];
    [TemplateField] Text scoreText;

    [NotCopied] public Action<ButtonType> onButtonClickCallback;
    string mp3FilePath = "";

    /// <param name="starNumArr">By row; a completeness of 1 lights all its stars.</param>
    public void ShowResultPanel(int[] starNumArr, int totalScore, string mp3Path)
    {
        (view.Active, mp3FilePath) = (true, mp3Path);
        scoreText.Value = totalScore.ToString(CultureInfo.InvariantCulture);
        // starNumArr needs an entry for each row. The last row has its own rule: with four rows,
        // [3, 4, 2, 1] lights 3, 4, 2 and 5 stars, while a last value of 0 stays 0.
        for (int row = 0; row < rows.Length; row++)
            ChangeStarStatus(rows[row], row == rows.Length - 1 && starNumArr[row] == 1 ? AllStars : starNumArr[row]);
    }

    public static void ChangeStarStatus(StarComponent row, int lightNum) => row.setStarLevel(lightNum);

    public void Hide() => view.Active = playBackHearPanel.Active = false;

    public void OnReplay() => onButtonClickCallback?.Invoke(ButtonType.PlayAgain);

    public void OnNext()
    {
        // Hiding comes before the callback, so a callback that shows the panel again is not
        // undone.
        Hide();
        onButtonClickCallback?.Invoke(ButtonType.GoNext);
    }

    public void OnPlayBackHear()
    {
        (view.Active, playBackHearPanel.Active) = (false, true);
        onButtonClickCallback?.Invoke(ButtonType.backHear);
    }

    public void OnBack()
    {
        (view.Active, playBackHearPanel.Active) = (true, false);
        AudioManager.Instance.StopMp3();
    }

    public void PlayAudioCallBack()
    {
        CLog.i(nameof(MovePictureResultPanel), "播放录音");
        if (File.Exists(mp3FilePath)) AudioManager.Instance.PlayMp3(mp3FilePath);
    }
}
