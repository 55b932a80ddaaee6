using System.Numerics;
using System.Xml.Linq;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>
/// Creates animation clips from key poses:
/// <code><![CDATA[
///     <Motion name="Walk" length="1" loop="true" mirror="true" drag="0.02">
///       <Key at="0" pose="Stand" foot.R="0 0 0.3 -15" />
///       <Event at="0.1" call="PlaySound" text="Step" />
///     </Motion>
/// ]]></code>
/// `mirror`: the second half repeats the first one with left and right exchanged.
/// `drag`: each bone follows its parent bone with this delay, in seconds.
/// `like`: starts with a copy of another motion. The keys given here replace its keys for the same controls.
/// `impact`: the keys are stretched so that the one at `peak` (0.5 by default) is reached after this many seconds.
/// A control whose name ends in ".RL" is set for the right side and mirrored for the left one.
/// </summary>
sealed class MotionMaker(Bones bones, Rig rig, Dictionary<string, Node> poses, Dictionary<string, Node> motions)
{
    // The attributes that set the time of a `<Key>`, its pose, and whether that is mirrored. Each other attribute moves
    // one part of the figure.
    static readonly string[] keyAttributes = ["at", "pose", "mirror"];

    public DraftClip Make(Node node)
    {
        node.AllowOnly("name", "length", "loop", "mirror", "drag", "pose", "like", "impact", "peak");
        node = Resolve(node, motions);
        var (length, loops) = (node.Number("length", 1), node.Text("loop", "false") == "true");
        var tracks = new Dictionary<string, MotionTrack>(StringComparer.Ordinal);
        if (node.Has("pose"))
            AddPose(node, 0);
        foreach (var key in node.Children.Where(n => n.Kind == "Key"))
            AddKey(key, TimeOf(key));
        foreach (var keep in node.Children.Where(n => n.Kind == "Keep"))
            foreach (var control in keep.Element.Attributes().Select(a => a.Name.LocalName))
            {
                tracks.Remove(control);
                Put(control, 0, Read(keep, control), rig.SizeOf(control));
            }
        var drag = node.Number("drag", 0);
        var steps = Math.Max(1, (int)MathF.Round(length * AnimationClip.PosesPerSecond));
        var frames = new BonePose[steps + 1][];
        var cloth = new ClothMotion(bones, rig);
        // Simulate a loop three times, so that the cloth's movement at the end fits the start.
        for (var round = loops ? 3 : 1; round > 0; round--)
            for (var step = loops ? 1 : 0; step <= steps; step++)
            {
                var time = step * length / steps;
                var (turns, positions) = rig.Solve(ValueOf);
                cloth.Follow(turns, positions, Rig.VectorOf(ValueOf("wind")), length / steps);
                frames[step] = ToLocal(turns, positions, ValueOf);

                float[]? ValueOf(string control)
                    => tracks.TryGetValue(control, out var track) ? track.Evaluate(time - drag * DepthOf(control)) : null;
            }
        if (loops)
            frames[0] = frames[steps];
        var events = node.Children.Where(n => n.Kind == "Event").Select(e => (TimeOf(e), e.Text("call"), e.Text("text", "")));
        return new(node.Text("name"), loops, length, frames, [.. events]);

        float TimeOf(Node key)
        {
            var (at, peak) = (key.Number("at", 0), node.Number("peak", 0.5f));
            var impact = node.Number("impact", peak * length);
            return !node.Has("impact") ? at * length
                : at <= peak ? at / peak * impact : float.Lerp(impact, length, (at - peak) / (1 - peak));
        }

        void AddKey(Node key, float time)
        {
            if (key.Has("pose"))
                AddPose(key, time);
            foreach (var attribute in key.Element.Attributes())
                if (!keyAttributes.Contains(attribute.Name.LocalName))
                    Set(key, attribute.Name.LocalName, time);
        }

        void AddPose(Node at, float time)
        {
            if (!poses.TryGetValue(at.Text("pose"), out var pose))
                throw at.Error($"There is no <Pose name=\"{at.Text("pose")}\">.{TypeTable.Suggest(at.Text("pose"), poses.Keys)}");
            if (pose.Has("pose"))
                AddPose(pose, time);
            foreach (var attribute in pose.Element.Attributes())
                if (attribute.Name.LocalName is not ("name" or "pose"))
                    Set(pose, attribute.Name.LocalName, time);
        }

        void Set(Node from, string control, float time)
        {
            var values = Read(from, control);
            var isBoth = control.EndsWith(".RL", StringComparison.Ordinal);
            control = RightOf(control);
            var size = rig.SizeOf(control);
            if (isBoth)
                Put(Bones.Twin(control), time, Mirrored(control, values), size);
            Put(control, time, values, size);
            if (from.Text("mirror", node.Text("mirror", "false")) == "true")
                Put(Bones.Twin(control), time + length / 2, Mirrored(control, values), size);
        }

        void Put(string control, float time, float[] values, int size)
        {
            if (!tracks.TryGetValue(control, out var track))
                tracks[control] = track = new(size, length, loops);
            track.Add(time >= length && loops ? time - length : time, values);
        }
    }

    static string RightOf(string control) => control.EndsWith(".RL", StringComparison.Ordinal) ? control[..^1] : control;

    float[] Read(Node from, string control)
    {
        if (rig.SizeOf(RightOf(control)) == 0)
            throw from.Error($"There is no bone or control {control}.{TypeTable.Suggest(control, rig.Controls)}");
        return from.Numbers(control, from.Text(control).Split(' ', StringSplitOptions.RemoveEmptyEntries).Length);
    }

    /// <summary>If the motion refers to another one with the attribute `like`, returns a new motion with the key frames
    /// of both. Otherwise returns it unchanged.</summary>
    public static Node Resolve(Node node, Dictionary<string, Node> motions)
    {
        if (!node.Has("like"))
            return node;
        if (!motions.TryGetValue(node.Text("like"), out var model))
            throw node.Error(
                $"There is no <Motion name=\"{node.Text("like")}\">.{TypeTable.Suggest(node.Text("like"), motions.Keys)}");
        if (model.Element == node.Element)
            throw node.Error("A motion can't be like itself");
        model = Resolve(model, motions);
        var joined = new XElement(model.Element);
        var replaced = node.Element.Elements("Key").Attributes().Select(a => a.Name.LocalName)
            .Where(n => !keyAttributes.Contains(n)).ToHashSet();
        joined.Elements("Key").Attributes().Where(
            a => replaced.Contains(a.Name.LocalName) || replaced.Contains(Bones.Twin(a.Name.LocalName))).Remove();
        // Copy the `mirror` setting of the other motion into each of its key frames, because this motion's own key
        // frames, which are added below, may need a different setting.
        foreach (var key in joined.Elements("Key"))
            key.SetAttributeValue("mirror", (string?)key.Attribute("mirror") ?? model.Text("mirror", "false"));
        joined.SetAttributeValue("mirror", null);
        foreach (var attribute in node.Element.Attributes())
            joined.SetAttributeValue(attribute.Name, attribute.Value);
        joined.SetAttributeValue("like", null);
        joined.Add(node.Element.Elements());
        return new(node.File, joined);
    }

    // Converts the values that pose a part of the body, such as a foot, so that the other side makes the same movement.
    float[] Mirrored(string control, float[] values)
    {
        var mirrored = (float[])values.Clone();
        if (control.StartsWith("arm", StringComparison.Ordinal) || control.StartsWith("size.", StringComparison.Ordinal))
            return mirrored;
        if (control is "hips" or "jump" or "wind" || control.StartsWith("move.", StringComparison.Ordinal)
            || rig.SizeOf(control) == 5)
        {
            mirrored[0] = -mirrored[0];
            if (mirrored.Length > 4)
                mirrored[4] = -mirrored[4];
            return mirrored;
        }
        for (var i = 1; i < mirrored.Length; i++)
            mirrored[i] = -mirrored[i];
        return mirrored;
    }

    int DepthOf(string control)
    {
        if (control.StartsWith("arm", StringComparison.Ordinal))
            return 3;
        if (control == "look")
            return 2;
        var depth = 0;
        for (var i = bones.Find(control); i > 0; i = bones.All[i].Parent)
            depth++;
        return Math.Min(depth, 3);
    }

    BonePose[] ToLocal(Quaternion[] turns, Vector3[] positions, Func<string, float[]?> value)
    {
        var result = new BonePose[turns.Length];
        for (var i = 0; i < result.Length; i++)
        {
            var bone = bones.All[i];
            var (move, size) = (Rig.VectorOf(value("move." + bone.Name)), Rig.VectorOf(value("size." + bone.Name), 1));
            result[i] = bone.Parent < 0 ? new(turns[i], positions[i] - bone.Start + move, size)
                : new(Quaternion.Normalize(Quaternion.Conjugate(turns[bone.Parent]) * turns[i]), move, size);
        }
        return result;
    }
}
