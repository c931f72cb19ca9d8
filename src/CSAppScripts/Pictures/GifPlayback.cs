using System.Collections;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Plays GIF files in raw images, for ever and at an even rate, whatever times the file names.</summary>
public static class GifPlayback
{
    /// <param name="done">Frames (null when the file can't be read), loop count, width and height. Not called for a missing file.</param>
    public static void LoadGif(
        string gifPath, Action<List<GifFrame>, int, int, int> done, bool pointFilter = false, bool repeats = false, bool debugLog = false)
    {
        if (!File.Exists(gifPath)) return;
        BackgroundWork.Fetch(() => GifFile.Decode(File.ReadAllBytes(gifPath)), (gif, error) =>
        {
            if (gif == null) CLog.E(nameof(GifPlayback), $"{gifPath}: {error}");
            else if (debugLog) CLog.i(nameof(GifPlayback), $"{gifPath}: {gif.Frames.Count} frames of {gif.Width} x {gif.Height}");
            foreach (GifFrame frame in gif?.Frames ?? []) (frame.Texture.PointFilter, frame.Texture.Repeats) = (pointFilter, repeats);
            done?.Invoke(gif?.Frames, gif?.LoopCount ?? 0, gif?.Width ?? 0, gif?.Height ?? 0);
        });
    }

    /// <param name="playSpeed">Frames a second.</param>
    public static void PlayGif(string gifPath, RawImage rawImage, float playSpeed,
        bool pointFilter = false, bool repeats = false, bool debugLog = false)
    {
        LoadGif(gifPath, Play, pointFilter, repeats, debugLog);

        void Play(List<GifFrame> frames, int count, int width, int height)
        {
            if (frames == null) return;
            var animation = new GifTextureData(rawImage, playSpeed);
            animation.Init(frames, count, width, height);
            animation.SetIsPlay(true);
        }
    }

    public sealed class GifTextureData(RawImage rawImage, float playSpeed)
    {
        public List<GifFrame> gifTexList = [];
        public int count, width, hight;
        int _playIndex;
        /// <summary>Counts starts and stops; a routine runs while it carries the newest number.</summary>
        int playId;

        /// <summary>Stays true when the animation ended because its image was hidden.</summary>
        public bool isPlaying { get; private set; }

        public void Init(List<GifFrame> frames, int count, int width, int hight) =>
            (gifTexList, this.count, this.width, this.hight) = (frames, count, width, hight);

        public void SetIsPlay(bool isPlay)
        {
            if (isPlay == isPlaying) return;
            isPlaying = isPlay;
            playId++;
            if (isPlay && rawImage != null && gifTexList.Count > 0) CMono.mono.StartRoutine(IPlay(playId));
        }

        public void IUpdate()
        {
            if (_playIndex >= gifTexList.Count) _playIndex = 0;
            rawImage.Texture = gifTexList[_playIndex++].Texture;
        }

        IEnumerator IPlay(int token)
        {
            do
            {
                IUpdate();
                yield return Wait.Seconds(1 / playSpeed);
            }
            while (token == playId && rawImage != null && rawImage.IsPresent);
        }
    }
}
