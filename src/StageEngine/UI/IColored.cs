namespace StageEngine;

/// <summary>What can be tinted and faded: graphics of a canvas, sprites and texts of the world.</summary>
public interface IColored { Color Color { get; set; } }
