/*
 * Replaces the click handlers of a button with one that turns its wave animation on and off.
 */
using CSGames;
using StageEngine;

namespace AppScripts;

/// <summary>Starts and stops the waves of a speaker button.</summary>
public sealed class TestVoice : Component
{
    public Button btn;
    bool type;
    PlayBtnVoice ani;

    protected override void OnFirstFrame()
    {
        ani = btn.Object.Get<PlayBtnVoice>();
        btn.Clicked.RemoveAll();
        btn.Clicked.Add(Toggle);
    }

    void Toggle()
    {
        type = !type;
        // The state flips even when the button carries no animation.
        if (ani == null) return;
        if (type) ani.Play();
        else ani.Stop();
    }
}
