/*
 * Forwards calls on any INotationView to the Item it holds at that moment; nothing is kept here,
 * so this code does not carry callbacks over to a later Item.
 */
using CSAppScripts;

namespace CSNotation;

/// <summary>How a lesson or a live class listens to a scrolling score.</summary>
public static class NotationViews
{
    extension(INotationView view)
    {
        // Assigns rather than adds, as do the other callback methods here: a second registration
        // replaces the first.
        public void registerPlayCallback(onPlayCallBack callback) => view.Item.playCallback = callback;
        public void registerPauseCallback(onPauseCallBack callback) => view.Item.pauseCallback = callback;
        public void registerEndCallback(onEndCallBack callback) => view.Item.endCallback = callback;
        // Goes to a different member than registerPlayCallback, so setting one leaves the other in
        // place.
        public void setOnPlayEventCallback(OnPlayEventCallback callback) => view.Item.onPlayEventCallback = callback;
        public void setOnPauseEventCallback(OnPauseEventCallback callback) => view.Item.onPauseEventCallback = callback;
        public void setOnGameOverEventCallback(OnGameOverEventCallback callback) => view.Item.onGameOverEventCallback = callback;
        public void setOnClearDataEventCallback(OnClearDataEventCallback callback) => view.Item.onClearDataEventCallback = callback;
        public void setPlayStatus(int status) => view.Item.setPlayStatus(status);
        public void setGameOver(bool isOver) => view.Item.isGameOver = isOver;
    }
}
