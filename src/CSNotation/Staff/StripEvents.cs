using com.quorble.BGT.structs;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>The cursor has entered a beat; x is where the content stands.</summary>
public delegate void BeatCollisionDelegate(float x, int trackIndex, int beatIndex);
/// <summary>All sounding beats entered in one frame: 0 is the upper staff's, 1 the lower one's.</summary>
public delegate void CombineBeatCollisionDelegate(float x, Dictionary<int, BeatRender> collisionBeatRenders);
public delegate void MeasureCollisionDelegate(float x, int measureIndex);
/// <summary>The cursor has passed a pulse.</summary>
public delegate void TempoCollisionDelegate(float x, int tempoIndex);
public delegate void VoidDelegate();
/// <summary>The content has moved; progress goes from 0 to 1.</summary>
public delegate void ScrollViewChangedDelegate(float offest, float progress);
/// <summary>A beat was tapped on the upper (0) or lower staff; (-1, -1) when the choice was taken back.</summary>
public delegate void BeatSelectedDelegate(int trackIndex, int beatIndex);
/// <summary>Asks for an object to hang on a beat or pulse, or tells that it has left the view; -1 means all of the track.</summary>
public delegate SceneObject CustomNodeDelegate(int trackIndex, int index);
/// <summary>False leaves the beat's node empty.</summary>
public delegate bool IsCreateBeatNodeDelegate(TrackRender tr, int index, BeatRender br);
/// <summary>False leaves the measure with its bar line alone.</summary>
public delegate bool IsCreateMeasureNodeDelegate(TrackRender tr, int index, MeasureRender measureRender);
public delegate void CreateBeatNodeDelegate(TrackRender tr, int index, SceneObject beatObj, BeatRender br);
public delegate void CreateMeasureNodeDelegate(TrackRender tr, int index, SceneObject measureObj, MeasureRender br);
/// <summary>Colours a judged beat in place of the strip.</summary>
public delegate void ChangeBeatColorDelegate(int status, SceneObject beatNodeTrans, BeatRender br, int index, int trackIndex);
