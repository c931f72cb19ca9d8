/*
 * Times a sprite batch at work; the two arguments give the number of sprites and of frames. Peer
 * makes the tints when it is built and the texture in LoadContent, so that Draw, which the game
 * loop calls, holds little but the drawing it times. After the last frame Draw ends the program.
 */
using Bench;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

// Draws the sprites of the drawing figures with another sprite batch and prints the processor time of each frame in milliseconds.
using var peer = new Peer(int.Parse(args[0]), int.Parse(args[1]));
peer.Run();

sealed class Peer : Game
{
    readonly int count, frames;
    readonly Color[] tints;
    SpriteBatch batch;
    RenderTarget2D screen;
    Texture2D atlas;
    int frame;

    public Peer(int count, int frames)
    {
        (this.count, this.frames) = (count, frames);
        _ = new GraphicsDeviceManager(this)
        {
            SynchronizeWithVerticalRetrace = false,
            PreferredBackBufferWidth = 64,
            PreferredBackBufferHeight = 64,
        };
        // With the wait for the screen switched off as well, frames follow each other without a
        // pause.
        IsFixedTimeStep = false;
        tints = new Color[count];
        for (int i = 0; i < count; i++) tints[i] = new Color(i % 256, i / 3 % 256, i / 7 % 256, 200);
    }

    protected override void LoadContent()
    {
        batch = new SpriteBatch(GraphicsDevice);
        screen = new RenderTarget2D(GraphicsDevice, 1334, 750);
        atlas = new Texture2D(GraphicsDevice, 512, 512);
        atlas.SetData(Enumerable.Repeat(Color.White, 512 * 512).ToArray());
    }

    protected override void Draw(GameTime time)
    {
        double start = ProcessorTime.Now;
        GraphicsDevice.SetRenderTarget(screen);
        GraphicsDevice.Clear(Color.White);
        batch.Begin();
        var middle = new Vector2(32, 32);
        for (int i = 0; i < count; i++)
        {
            var at = new Vector2((i * 13 + frame) % 1334, (i * 7 + frame * 2) % 750);
            // Sprite 10 takes the cell at (128, 64), column 2 of row 1. The cells lie in one
            // texture, so no change of texture splits the batch.
            batch.Draw(atlas, at, new Rectangle(i % 8 * 64, i / 8 % 8 * 64, 64, 64), tints[i], 0, middle, 0.12f, SpriteEffects.None, 0);
        }
        batch.End();
        // The time is read while the text is being made, so writing it out is not counted.
        Console.WriteLine(FormattableString.Invariant($"{ProcessorTime.Now - start:0.0000}"));
        GraphicsDevice.SetRenderTarget(null);
        if (++frame == frames) Exit();
    }
}
