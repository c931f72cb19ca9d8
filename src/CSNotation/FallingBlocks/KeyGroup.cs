namespace CSNotation;

/// <summary>The registers of a piano, as its keys' names end; the last stands for all keys.</summary>
public enum KeyGroup { 大字2组, 大字1组, 大字组, 小字组, 小字1组, 小字2组, 小字3组, 小字4组, 小字5组, 所有组 }
