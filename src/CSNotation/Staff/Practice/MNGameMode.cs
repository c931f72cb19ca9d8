/// <summary>What the staff layer does with a beat at the cursor.</summary>
public enum MNGameMode { Play, Listen, Study, BITEditor, BITMaster, BITBranch }

/// <summary>What the child plays on.</summary>
public enum MNPlayMode { VirtualKeyboard, OTGKeyboard, AudioProcess }
