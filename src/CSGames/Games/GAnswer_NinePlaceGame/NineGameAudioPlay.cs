/*
 * Starts the sound of a place on a click and, for as long as it plays, repeats a wave animation
 * over the button's first three children.
 */
using System.Collections;

namespace CSGames;

/// <summary>The sound button of a place: waves run out from it while it plays.</summary>
public sealed class NineGameAudioPlay : Component
{
    const float WaveTime = 0.7f;

    AudioSource aud;
    float timer;
    Image[] waves;

    protected override void OnFirstFrame()
    {
        aud = Get<AudioSource>();
        waves = [.. Enumerable.Range(0, 3).Select(i => Transform.Child(i).Get<Image>())];
        Get<Button>().Clicked.Add(() => { if (!aud.IsPlaying && !NineGameController.instance.isPause) aud.Play(); });
    }

    protected override void OnFrame()
    {
        // A pause ends the sound for good; afterwards the child must click again.
        if (NineGameController.instance.isPause && aud.IsPlaying) aud.Stop();
        foreach (Image wave in waves) wave.Object.Active = aud.IsPlaying;
        if (!aud.IsPlaying)
        {
            // A full timer makes the first wave start in the first frame of the sound.
            timer = WaveTime;
            return;
        }
        timer += Time.Delta;
        if (timer <= WaveTime) return;
        timer = 0;
        StartRoutine(Wave());
    }

    /// <summary>
    /// Takes 0.3 + 0.3 + 0.1 seconds, which is WaveTime, so one wave has faded when the next
    /// starts.
    /// </summary>
    IEnumerator Wave()
    {
        Tween.Fade(waves[1], 1, 0.3f);
        yield return Wait.Seconds(0.3f);
        Tween.Fade(waves[1], 0, 0.1f);
        Tween.Fade(waves[2], 1, 0.3f);
        yield return Wait.Seconds(0.3f);
        Tween.Fade(waves[2], 0, 0.1f);
    }
}
