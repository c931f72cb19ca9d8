/*
 * Draws solids with one shared shader program and keeps their meshes on the graphics card.
 * DrawSolids sets up program, camera, lights and render state, then draws each entry; if some are
 * outlined, DrawRims follows and paints around them with the help of the stencil. Resolve uploads
 * a mesh when it is first drawn in the current context. Places no longer wanted wait in a queue
 * until TidyMeshes deletes them. The setters and DrawSolid write to the program in use, so they
 * count on the set-up in DrawSolids.
 */
using System.Collections.Concurrent;
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>A mesh on the graphics card.</summary>
sealed record MeshPlace(int Context, uint VertexArray, uint Vertices, uint Indices);

static unsafe partial class Gpu
{
    /// <summary>Of an outline: its width in pixels of the device, and how much of its colour the part itself takes on.</summary>
    const float RimWidth = 4, GlowShare = 0.3f;

    /// <summary>
    /// Mesh finalizers add to this from their own thread, where no graphics call may be made.
    /// </summary>
    static readonly ConcurrentQueue<MeshPlace> forgottenMeshes = new();
    /// <summary>
    /// Scratch space shared by the skinned draws; only as many entries as Pose reports belong to
    /// the current one.
    /// </summary>
    static Matrix4x4[] pose = [];
    static SolidProgram lit;

    public static void Forget(MeshPlace place)
    {
        // A mesh that was never drawn has no place to give back.
        if (place != null) forgottenMeshes.Enqueue(place);
    }

    static void TidyMeshes()
    {
        while (forgottenMeshes.TryDequeue(out MeshPlace place))
        {
            // Numbers from another context may name something else in this one, so they are
            // dropped without a delete.
            if (place.Context != context) continue;
            gl.DeleteVertexArray(place.VertexArray);
            gl.DeleteBuffer(place.Vertices);
            gl.DeleteBuffer(place.Indices);
        }
    }

    static MeshPlace Resolve(Mesh mesh)
    {
        // Mesh.Set clears the place, so changed arrays fail this test and are uploaded anew.
        if (mesh.Place?.Context == context) return mesh.Place;
        var place = new MeshPlace(context, gl.GenVertexArray(), gl.GenBuffer(), gl.GenBuffer());
        // Bound before the buffers, because the vertex array records the index buffer and the
        // attribute layout.
        gl.BindVertexArray(place.VertexArray);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, place.Vertices);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, place.Indices);
        gl.BufferData<SolidVertex>(BufferTargetARB.ArrayBuffer, mesh.Vertices, BufferUsageARB.StaticDraw);
        gl.BufferData<int>(BufferTargetARB.ElementArrayBuffer, mesh.Triangles, BufferUsageARB.StaticDraw);
        uint stride = (uint)sizeof(SolidVertex);
        // The offsets follow the field order of SolidVertex: 12 bytes each for position and
        // normal, 8 for the uv, 4 for the colour, 8 for the bones and 4 for the weights. Colour
        // and weights are scaled from 255 to 1; bone numbers keep their value.
        gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, stride, (void*)0);
        gl.VertexAttribPointer(1, 3, VertexAttribPointerType.Float, false, stride, (void*)12);
        gl.VertexAttribPointer(2, 2, VertexAttribPointerType.Float, false, stride, (void*)24);
        gl.VertexAttribPointer(3, 4, VertexAttribPointerType.UnsignedByte, true, stride, (void*)32);
        gl.VertexAttribPointer(4, 4, VertexAttribPointerType.UnsignedShort, false, stride, (void*)36);
        gl.VertexAttribPointer(5, 4, VertexAttribPointerType.UnsignedByte, true, stride, (void*)44);
        for (uint i = 0; i < 6; i++) gl.EnableVertexAttribArray(i);
        return mesh.Place = place;
    }

    /// <summary>Leaves their depth behind, for the flat things that follow.</summary>
    public static void DrawSolids(ReadOnlySpan<SolidList.Entry> solids, Camera camera)
    {
        if (solids.IsEmpty) return;
        lit ??= new SolidProgram(gl);
        gl.UseProgram(lit.Handle);
        SetCamera(camera);
        SetLights(camera);
        gl.Enable(EnableCap.DepthTest);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.Enable(EnableCap.CullFace);
        // The source is added unscaled, so colours must come out of the shader already multiplied
        // by their alpha.
        gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);

        // The stencil remembers where an outlined part is seen; its rim is drawn only around that.
        gl.Enable(EnableCap.StencilTest);
        gl.StencilMask(0xFF);
        // Only a pixel that passes the depth test is marked, so a plain solid drawn later in front
        // of an outlined one sets it back to 0.
        gl.StencilOp(StencilOp.Keep, StencilOp.Keep, StencilOp.Replace);
        Color outline = camera.OutlineColor;
        bool hasOutlines = false;
        foreach (ref readonly SolidList.Entry entry in solids)
        {
            hasOutlines |= entry.IsOutlined;
            gl.StencilFunc(StencilFunction.Always, entry.IsOutlined ? 1 : 0, 0xFF);
            Set(lit.Glow, outline.WithAlpha(entry.IsOutlined ? GlowShare * outline.a : 0));
            DrawSolid(entry, entry.Surface.Color);
        }
        if (hasOutlines) DrawRims(solids, camera);

        // A sheer entry drawn last leaves depth writing off, which would also keep a later clear
        // from reaching the depth.
        gl.DepthMask(true);
        gl.Disable(EnableCap.StencilTest);
    }

    static void DrawRims(ReadOnlySpan<SolidList.Entry> solids, Camera camera)
    {
        Rect area = camera.ShownArea;
        // Clip space is 2 wide, so in an area 800 pixels wide a rim of 4 takes 8 / 800 = 0.01.
        gl.Uniform2(lit.Rim, 2 * RimWidth / area.width, 2 * RimWidth / area.height);
        gl.Disable(EnableCap.CullFace);
        gl.StencilFunc(StencilFunction.Equal, 0, 0xFF);
        // A painted pixel goes up to 1 and then fails the test for 0, so overlapping rims do not
        // blend twice.
        gl.StencilOp(StencilOp.Keep, StencilOp.Keep, StencilOp.Incr);
        Set(lit.Glow, camera.OutlineColor.WithAlpha(1));
        foreach (ref readonly SolidList.Entry entry in solids)
            if (entry.IsOutlined) DrawSolid(entry, camera.OutlineColor);
        // The next call counts on zeros where it draws nothing. Without outlines only zeros were
        // written, so the clear is needed only here.
        gl.Clear(ClearBufferMask.StencilBufferBit);
    }

    static void SetCamera(Camera camera)
    {
        Set(lit.ToClip, camera.ToClip);
        // Without perspective the eye lies in the same direction from everywhere.
        Vector3 eye = camera.Orthographic ? -camera.Transform.Forward : camera.Transform.Position;
        // The last number tells the two cases apart: 1 for a position, 0 for a direction.
        gl.Uniform4(lit.Eye, eye.x, eye.y, eye.z, camera.Orthographic ? 0 : 1);
        // Solids keep their true size until DrawRims sets a width.
        gl.Uniform2(lit.Rim, 0f, 0f);
        Set(lit.Fog, camera.FogColor);
        // The second number is one over the length of the range: fog from 10 to 60 gives 10 and
        // 0.02. The floor avoids a division by zero when both ends are equal.
        gl.Uniform2(lit.FogRange, camera.FogStart, 1 / MathF.Max(0.001f, camera.FogEnd - camera.FogStart));
    }

    static void SetLights(Camera camera)
    {
        Vector3* toLight = stackalloc Vector3[SolidProgram.MostLights], colors = stackalloc Vector3[SolidProgram.MostLights];
        // This default stays only if no light is running; otherwise the loop overwrites the first
        // slot.
        toLight[0] = camera.Transform.ToWorldDirection(new Vector3(-0.42f, 0.62f, -0.66f));
        colors[0] = new Vector3(0.58f, 0.56f, 0.52f);
        for (int i = 0; i < Math.Min(Light.Running.Count, SolidProgram.MostLights); i++)
        {
            Light light = Light.Running[i];
            toLight[i] = -light.Transform.Forward;
            colors[i] = new Vector3(light.Color.r, light.Color.g, light.Color.b) * light.Intensity;
        }
        gl.Uniform3(lit.ToLight, SolidProgram.MostLights, (float*)toLight);
        gl.Uniform3(lit.LightColor, SolidProgram.MostLights, (float*)colors);
        gl.Uniform3(lit.Ambient, Light.Ambient.r, Light.Ambient.g, Light.Ambient.b);
    }

    /// <summary>
    /// The paint comes separately, so that a rim can replace the surface's own colour.
    /// </summary>
    static void DrawSolid(in SolidList.Entry entry, Color paint)
    {
        Solid solid = entry.Solid;
        Matrix4x4 toWorld = solid.Transform.World;
        Set(lit.ToWorld, toWorld);
        Set(lit.NormalToWorld, MeshMaker.ForNormals(toWorld));
        // A mirroring scale such as (-1, 1, 1) has a negative determinant and reverses the
        // corners' order on screen; without the switch the wrong sides would be culled.
        gl.FrontFace(toWorld.GetDeterminant() < 0 ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);

        int bones = solid is SkinnedSolid skin ? skin.Pose(ref pose) : 0;
        gl.Uniform1(lit.IsSkinned, bones > 0 ? 1 : 0);
        if (bones > 0) lit.SendBones(gl, pose.AsSpan(0, bones));

        gl.Uniform1(lit.HasPicture, entry.Picture == null ? 0 : 1);
        if (entry.Picture is { } place)
        {
            Vector4 uv = entry.Surface.ShownPicture.Uv;
            gl.BindTexture(TextureTarget.Texture2D, place.Handle);
            // Fits the shown part into the picture's share of the texture. With U 0.5, ScaleU 0.25
            // and uv from 0.2 to 0.6, it starts at 0.55 and is 0.1 wide.
            gl.Uniform4(lit.PictureBox, place.U + uv.x * place.ScaleU, place.V + uv.y * place.ScaleV,
                (uv.z - uv.x) * place.ScaleU, (uv.w - uv.y) * place.ScaleV);
        }

        Vector4 finish = SolidProgram.ValuesOf(entry.Surface.Finish);
        gl.Uniform4(lit.Finish, finish.x, finish.y, finish.z, finish.w);
        Set(lit.Paint, paint);
        bool isSheer = paint.a < 1 || entry.Surface.IsSheer;
        if (isSheer) gl.Enable(EnableCap.Blend); else gl.Disable(EnableCap.Blend);
        // Sheer surfaces are tested against the depth but leave none, so what is drawn behind them
        // later still shows.
        gl.DepthMask(!isSheer);
        gl.BindVertexArray(Resolve(solid.Mesh).VertexArray);
        // First counts indices, but the call wants bytes: 6 becomes 24.
        gl.DrawElements(PrimitiveType.Triangles, (uint)entry.Surface.Count, DrawElementsType.UnsignedInt,
            (void*)(entry.Surface.First * sizeof(int)));
    }

    static void Set(int place, Color color) => gl.Uniform4(place, color.r, color.g, color.b, color.a);
    /// <summary>
    /// Numerics matrices are laid out by rows for row vectors, which is what the shader reads as
    /// columns for column vectors, so nothing is transposed.
    /// </summary>
    static void Set(int place, Matrix4x4 matrix) => gl.UniformMatrix4(place, 1, false, (float*)&matrix);
}
