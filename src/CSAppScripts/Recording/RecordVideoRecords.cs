using StageEngine;

namespace CSAppScripts;

// What a practice screen lends the RecordVideoController.

public struct SetVideoInfo
{
    public Action OnReplayClickCallBack, OnShareClickCallBack, OnCompleteClickCallBack;
    /// <summary>The recording is homework.</summary>
    public bool isJob;
}

public struct UploadVideoInfo
{
    /// <summary>Its parent is the overlay that shows during the upload.</summary>
    public Slider progressSlider;
    public Text uploadingText;
    public string materialId, lessonId;
    /// <summary>Seconds.</summary>
    public float videoDuration;
    public int gameType;
}

public struct CameraInfo
{
    /// <summary>A capture is open; the camera runs.</summary>
    public bool isVideoRecording, isVideoRecordEnable;
    public SceneObject videoRecordDispalyNode, videoRecordDisplayBg;
    public Texture videoRecordTexture;
    public RawImage videoRecordDispalyImage, videoRecordDisplayBgImage;
}
