namespace Larkfield.Engine;

public sealed partial class Animator
{
    // The states that one layer is playing. A new state fades in over the previous ones.
    sealed class Layer(Animator animator, AnimationGraph.Layer plan)
    {
        struct Playing
        {
            public AnimationGraph.State State;
            // The playback position, now and in the last frame, where 1 is the whole clip. This relative time keeps
            // blended clips of different lengths in step.
            public float Time, LastTime;
            // How far the state has been faded in, from 0 to 1, and the increase per second.
            public float Share, Growth;
        }

        // The maximum number of animation states that are blended at once. A further one removes the oldest.
        const int MostPlaying = 6;

        readonly Playing[] playing = new Playing[MostPlaying];
        readonly Dictionary<AnimationGraph.State, AnimationMark[]> marks = [];
        int count;
        AnimationGraph.State? announced;
        bool isRestarted;
        bool[]? boneMask;

        public int Current => count > 0 ? playing[0].State.Hash : 0;
        public float Time => count > 0 ? playing[0].Time : 0;
        public bool IsFading => count > 1;

        // Continues the states that `other` is playing. Both layers belong to the same controller, but have different
        // clips.
        public void GoOnFrom(Layer other)
        {
            (count, isRestarted) = (other.count, other.isRestarted);
            for (var i = 0; i < count; i++)
                playing[i] = other.playing[i] with { State = Same(other.playing[i].State) };
            announced = other.announced != null ? Same(other.announced) : null;

            AnimationGraph.State Same(AnimationGraph.State state) => plan.States[plan.ByHash[state.Hash]];
        }

        public void Restart()
        {
            count = 0;
            if (plan.States.Length > 0)
                Push(plan.States[0], 0, 0);
        }

        public bool Play(int hash, float fade, float? from)
        {
            if (!plan.ByHash.TryGetValue(hash, out var index))
                return false;
            if (from != null || count == 0 || playing[count - 1].State != plan.States[index])
                Push(plan.States[index], fade, from ?? 0);
            return true;
        }

        void Push(AnimationGraph.State state, float fade, float from)
        {
            if (fade <= 0)
                count = 0;
            if (count == MostPlaying)
                Drop(1);
            // `LastTime` is slightly before `Time`, so that animation events at exactly this time are raised too.
            playing[count++] = new()
            {
                State = state, Time = from, LastTime = from - 1e-4f, Share = count == 1 ? 1 : 0, Growth = fade > 0 ? 1 / fade : 0
            };
            isRestarted = true;
        }

        void Drop(int oldest)
        {
            Array.Copy(playing, oldest, playing, 0, count -= oldest);
            playing[0].Share = 1;
        }

        // If an animation advances by more than this many seconds at once, the time is divided at each change of state,
        // so that no state is skipped.
        const float LongStep = 0.25f;

        public void Step(float seconds)
        {
            // Limit the number of iterations, because two states may lead to each other endlessly.
            for (var i = 0; i < MostPlaying * 2 && seconds > LongStep; i++)
            {
                var left = UntilNextState();
                if (left >= seconds)
                    break;
                Advance(left);
                seconds -= left;
            }
            Advance(seconds);
        }

        // Returns for how many seconds the current state still plays before the next one starts.
        float UntilNextState()
        {
            var least = float.PositiveInfinity;
            if (count == 0)
                return least;
            ref var p = ref playing[count - 1];
            foreach (var transition in p.State.Transitions)
                if (p.State.Speed > 0 && animator.AllHold(transition.When))
                    least = Math.Min(least, Math.Max(0, transition.After - p.Time + 1e-4f) * LengthOf(p.State.Root) / p.State.Speed);
            return least;
        }

        void Advance(float seconds)
        {
            TellMarks();
            for (var i = 0; i < count; i++)
            {
                ref var p = ref playing[i];
                var length = LengthOf(p.State.Root);
                p.Time += length > 0 ? seconds * p.State.Speed / length : 0;
                if (i > 0)
                    p.Share = Math.Min(1, p.Share + seconds * p.Growth);
            }
            for (var i = count - 1; i > 0; i--)
                if (playing[i].Share >= 1)
                {
                    Drop(i);
                    break;
                }
            RaiseEvents();
            FollowTransition();
            TellMarks();
        }

        void TellMarks()
        {
            if (!isRestarted || count == 0)
                return;
            isRestarted = false;
            var now = playing[count - 1].State;
            var before = announced;
            announced = now;
            foreach (var mark in MarksOf(before))
                mark.OnLeave(animator);
            foreach (var mark in MarksOf(now))
                mark.OnEnter(animator);
        }

        AnimationMark[] MarksOf(AnimationGraph.State? state)
        {
            if (state == null || state.Marks.Length == 0)
                return [];
            if (!marks.TryGetValue(state, out var found))
                marks[state] = found = [.. state.Marks.Select(t => (AnimationMark)Activator.CreateInstance(t)!)];
            return found;
        }

        // Raises the clip's events that were reached in this frame. In a transition, only the new animation raises
        // events.
        void RaiseEvents()
        {
            if (count == 0)
                return;
            ref var p = ref playing[count - 1];
            var (from, to) = (p.LastTime, p.Time);
            p.LastTime = to;
            var node = p.State.Root;
            while (node.Children.Length > 0)
            {
                var (a, b, fraction) = Blend(node);
                node = node.Children[fraction < 0.5f ? a : b];
            }
            if (node.Clip is { IsDestroyed: false } clip)
                clip.RaiseEvents(animator.Object, from * clip.length, to * clip.length);
        }

        void FollowTransition()
        {
            if (count == 0)
                return;
            var (state, time) = (playing[count - 1].State, playing[count - 1].Time);
            if (!TryFollow(state.Transitions, time, except: null))
                TryFollow(plan.Transitions, time, except: state);
        }

        bool TryFollow(AnimationGraph.Transition[] transitions, float time, AnimationGraph.State? except)
        {
            foreach (var transition in transitions)
            {
                if (time < transition.After || !animator.AllHold(transition.When) || plan.States[transition.To] == except)
                    continue;
                foreach (var condition in transition.When)
                    if (condition.Kind == AnimationGraph.Kind.Trigger)
                        animator.values[condition.Parameter] = 0;
                Push(plan.States[transition.To], transition.Fade, 0);
                return true;
            }
            return false;
        }

        float LengthOf(AnimationGraph.Node node)
        {
            if (node.Children.Length == 0)
                return node.Clip is { IsDestroyed: false } clip ? clip.length : 1;
            var (a, b, fraction) = Blend(node);
            var length = LengthOf(node.Children[a]);
            return fraction == 0 ? length : float.Lerp(length, LengthOf(node.Children[b]), fraction);
        }

        // Returns the two animations to mix for the parameter's value, and the weight of the second one.
        (int A, int B, float Fraction) Blend(AnimationGraph.Node node)
        {
            var (value, thresholds) = (animator.values[node.Parameter], node.Thresholds);
            var next = 0;
            while (next < thresholds.Length && thresholds[next] <= value)
                next++;
            if (next == 0 || next == thresholds.Length)
                return (Math.Max(0, next - 1), Math.Max(0, next - 1), 0);
            return (next - 1, next, (value - thresholds[next - 1]) / (thresholds[next] - thresholds[next - 1]));
        }

        public void MakeBoneMask(Transform?[] bones)
        {
            if (plan.Bones.Length > 0)
                boneMask = [.. bones.Select(b => IsBelow(b, plan.Bones))];
        }

        static bool IsBelow(Transform? bone, string[] names)
        {
            for (var o = bone.Alive() ? bone.Object : null; !ReferenceEquals(o, null); o = o.Parent)
                if (names.Contains(o.Name))
                    return true;
            return false;
        }

        public void Mix()
        {
            var weight = plan.Weight < 0 ? 1 : Math.Clamp(animator.values[plan.Weight], 0, 1);
            if (weight == 0)
                return;
            var share = 1f;
            for (var i = count - 1; i >= 0 && share > 0; i--)
            {
                var own = i == 0 ? share : share * Ease(playing[i].Share);
                Add(playing[i].State.Root, playing[i].Time, own);
                share -= own;
            }
            mixer.Flush(weight, boneMask);
        }

        static float Ease(float t) => t * t * (3 - 2 * t);

        void Add(AnimationGraph.Node node, float time, float share)
        {
            if (node.Children.Length > 0)
            {
                var (a, b, fraction) = Blend(node);
                if (fraction < 1)
                    Add(node.Children[a], time, share * (1 - fraction));
                if (fraction > 0)
                    Add(node.Children[b], time, share * fraction);
            }
            else if (node.Clip is { IsDestroyed: false } clip)
            {
                mixer.Add(clip, node.Map!, time * clip.length, share);
            }
        }
    }

    bool AllHold(AnimationGraph.Condition[] conditions)
    {
        foreach (var condition in conditions)
            if (!Holds(condition))
                return false;
        return true;
    }

    bool Holds(in AnimationGraph.Condition c) => c.Sign switch
    {
        '>' => values[c.Parameter] > c.Value,
        '<' => values[c.Parameter] < c.Value,
        '!' => values[c.Parameter] == 0,
        _ => values[c.Parameter] != 0,
    };
}
