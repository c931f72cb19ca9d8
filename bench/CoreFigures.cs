/*
 * Times the scene engine with neither window nor built content: first a frame of the loop among
 * many sleeping objects, then the copying of a prototype. All of it happens in Measure, where
 * Frame moves the clock on before it runs the loop.
 */
using StageEngine;

namespace Bench;

sealed class CoreFigures : IFigures
{
    sealed class Clock : IClock { public double Now { get; set; } }
    sealed class Busy : Component
    {
        public int Steps;
        protected override void OnFrame() => Steps++;
    }
    /// <summary>
    /// Holds a text, a number, a colour, a reference and an array, so that a copy has several kinds
    /// of field to deal with.
    /// </summary>
    sealed class Part : Component
    {
        public string Title = "";
        public int Count;
        public Color Tint = Color.white;
        public SceneObject Target;
        public Part[] Others;
        protected override void OnCreated() => Count++;
    }

    public void Measure(Table table)
    {
        Clock clock = new();
        FrameLoop loop = new(clock);
        void Frame()
        {
            clock.Now += 1 / 60.0;
            loop.RunFrame();
        }

        // The objects below are not switched off themselves; they are inactive through this
        // parent.
        SceneObject sleeping = new("sleeping") { Active = false };
        for (int i = 0; i < 10000; i++) new SceneObject("inactive", typeof(Busy)).Transform.SetParent(sleeping.Transform, false);
        for (int i = 0; i < 2000; i++) new SceneObject("active", typeof(Busy));
        table.Time("frame with 2,000 active objects beside 10,000 inactive ones", Frame, "below 0.5, none allocated");

        loop = new(clock);
        SceneObject template = SceneObject.NewPrototype("template", typeof(Part));
        // Starts at 1 because the template itself is the first of the 50 objects.
        for (int i = 1; i < 50; i++)
        {
            SceneObject child = SceneObject.NewPrototype("child", typeof(Part));
            child.Transform.SetParent(template.Transform, false);
            child.Get<Part>().Target = template;
            child.Get<Part>().Others = [template.Get<Part>()];
        }
        SceneObject pool = new("pool");
        SceneObject copy = null;
        // These copies stay under the pool, so copying is timed without destroying; the next row
        // times both.
        table.Time("copy of a template of 50 objects", () => copy = EngineObject.Copy(template, pool.Transform), "below 0.1", 1000);
        table.Time("copy of a template of 50 objects, destroyed again",
            () => EngineObject.DestroyNow(EngineObject.Copy(template)), "", 1000);
    }
}
