namespace Larkfield.Engine;

/// <summary>Finds the exact shortest path, as seen from above, with an A* search over the edges of the polygons. The
/// path bends only at corners of the mesh's border.</summary>
sealed class NavSearch(NavMap map)
{
    struct Step
    {
        // The left and right end of the part of `Edge` that is visible from the last bend of the path.
        public double LeftX, LeftZ, RightX, RightZ;
        // The length of the path from the start to its last bend, `Root`.
        public double Length;
        // The corners that limit the view through this edge on the left and right. The path may have to bend there.
        public int Left, Right;
        // The corner where the path last bends, or None if it hasn't bent yet.
        public int Root;
        // The edge through which the path enters the next polygon. It belongs to that polygon.
        public int Edge;
        public int Before;
    }

    const int None = NavMap.None;

    Step[] steps = new Step[1024];
    int stepCount;
    (double Least, int Step)[] heap = new (double, int)[1024];
    int heapCount;

    // For each corner, the length of the shortest path found to it in the current search.
    double[] lengths = [];
    int[] searches = [];
    int search;

    double startX, startZ, goalX, goalZ;
    int goalPolygon;

    /// <summary>Finds the path between two points. Returns false if they aren't connected.</summary>
    public bool Find(NavSpot start, NavSpot goal, NavPath path)
    {
        path.Add(goal.Position);
        if (start.Polygon != goal.Polygon)
        {
            var last = Search(start, goal);
            if (last == None)
                return false;
            AddBends(last, path);
        }
        path.Add(start.Position);
        path.TurnRound();
        return true;
    }

    int Search(NavSpot start, NavSpot goal)
    {
        if (lengths.Length < map.Corners.Length)
            (lengths, searches) = (new double[map.Corners.Length], new int[map.Corners.Length]);
        search++;
        stepCount = heapCount = 0;
        (startX, startZ) = map.Inwards(start);
        (goalX, goalZ) = (goal.Position.X, goal.Position.Z);
        goalPolygon = goal.Polygon;
        ref readonly var first = ref map.Polygons[start.Polygon];
        for (var edge = first.First; edge < first.First + first.Count; edge++)
            AddWhole(edge, None, 0, None);
        while (heapCount > 0)
        {
            var at = Pop();
            if (map.Edges[steps[at].Edge].Polygon == goalPolygon)
                return at;
            if (steps[at].Root == None || steps[at].Length <= lengths[steps[at].Root] + 1e-9)
                Expand(at);
        }
        return None;
    }

    (double X, double Z) PositionOf(int root) => root == None ? (startX, startZ) : (map.Corners[root].X, map.Corners[root].Z);

    static double Cross(double ax, double az, double bx, double bz) => ax * bz - az * bx;

    // Continues the path search from this step, across the other edges of the polygon that it has entered.
    void Expand(int at)
    {
        var step = steps[at];   // Copies the step, because the array may be reallocated.
        ref readonly var polygon = ref map.Polygons[map.Edges[step.Edge].Polygon];
        var (rootX, rootZ) = PositionOf(step.Root);
        double rightX = step.RightX - rootX, rightZ = step.RightZ - rootZ, leftX = step.LeftX - rootX, leftZ = step.LeftZ - rootZ;
        if (IsEdgeOn(leftX, leftZ, rightX, rightZ))
        {
            ExpandFromEnd(at, Distance(leftX, leftZ), Distance(rightX, rightZ));
            return;
        }
        var edge = map.Next(step.Edge);
        var corner = map.Edges[edge].Corner;
        double x = map.Corners[corner].X, z = map.Corners[corner].Z;
        var (toRight, toLeft) = Sides(x, z);
        for (var i = 1; i < polygon.Count; i++)
        {
            var next = edge + 1 < polygon.First + polygon.Count ? edge + 1 : polygon.First;
            var nextCorner = map.Edges[next].Corner;
            double nextX = map.Corners[nextCorner].X, nextZ = map.Corners[nextCorner].Z;
            var (nextToRight, nextToLeft) = Sides(nextX, nextZ);
            if (map.Edges[edge].Twin != None)
            {
                double fromX = x, fromZ = z, toX = nextX, toZ = nextZ;
                int from = corner, to = nextCorner;
                var isSeen = true;
                // The edge is at least partly hidden on the right, as seen from the path's last corner. Find the
                // visible part.
                if (toRight > Tiny || nextToRight > Tiny)
                {
                    if (nextToRight > Tiny)
                        isSeen = false;
                    else
                        (fromX, fromZ, from) = Between(toRight, nextToRight);
                    if (step.Right != None)
                        Bend(step.Right, step.RightX, step.RightZ, x, z, corner, isSeen ? fromX : nextX,
                            isSeen ? fromZ : nextZ, isSeen ? from : nextCorner);
                }
                if (nextToLeft > Tiny || toLeft > Tiny)
                {
                    if (toLeft > Tiny)
                        isSeen = false;
                    else
                        (toX, toZ, to) = Between(toLeft, nextToLeft);
                    if (step.Left != None)
                        Bend(step.Left, step.LeftX, step.LeftZ, toLeft > Tiny ? x : toX, toLeft > Tiny ? z : toZ,
                            toLeft > Tiny ? corner : to, nextX, nextZ, nextCorner);
                }
                if (isSeen)
                    Add(edge, fromX, fromZ, from, toX, toZ, to, step.Root, step.Length, at);
            }
            (edge, corner, x, z, toRight, toLeft) = (next, nextCorner, nextX, nextZ, nextToRight, nextToLeft);

            // Returns x and z of the point where the border of the field of view crosses the edge. The third value is
            // the index of the mesh's corner at this point, or `None` if the point lies between two corners.
            (double, double, int) Between(double before, double after)
            {
                var share = before / (before - after);
                if (share < 1e-9)
                    return (x, z, corner);
                return share > 1 - 1e-9 ? (nextX, nextZ, nextCorner) : (x + (nextX - x) * share, z + (nextZ - z) * share, None);
            }

            void Bend(int root, double bendX, double bendZ, double fromX, double fromZ, int from, double toX, double toZ, int to)
                => Add(edge, fromX, fromZ, from, toX, toZ, to, root, step.Length + Distance(bendX - rootX, bendZ - rootZ), at);
        }

        // Returns how far a point lies outside the field of view, to the right and to the left.
        (double, double) Sides(double px, double pz)
            => (-Cross(rightX, rightZ, px - rootX, pz - rootZ), Cross(leftX, leftZ, px - rootX, pz - rootZ));
    }

    const double Tiny = 1e-8;

    // Whether the polygon edge points straight at the last bend of the path, so that nothing is visible through it from
    // there.
    static bool IsEdgeOn(double leftX, double leftZ, double rightX, double rightZ)
    {
        double left = Distance(leftX, leftZ), right = Distance(rightX, rightZ);
        return Math.Min(left, right) > 1e-6 && leftX * rightX + leftZ * rightZ > 0
            && Math.Abs(Cross(leftX, leftZ, rightX, rightZ)) < 1e-7 * Math.Max(left, right);
    }

    // Continues a path towards an edge that is seen exactly end-on. The path bends at the nearer end of this edge,
    // because the whole polygon behind it is visible from there.
    void ExpandFromEnd(int at, double toLeft, double toRight)
    {
        int left = steps[at].Left, right = steps[at].Right;
        var (root, length) = left != None && (toLeft < toRight || right == None) ? (left, toLeft) : (right, toRight);
        if (root == None)
            return;
        length += steps[at].Length;
        for (var edge = map.Next(steps[at].Edge); edge != steps[at].Edge; edge = map.Next(edge))
            AddWhole(edge, root, length, at);
    }

    void AddWhole(int edge, int root, double length, int before)
    {
        int right = map.Edges[edge].Corner, left = map.Edges[map.Next(edge)].Corner;
        Add(edge, map.Corners[right].X, map.Corners[right].Z, right, map.Corners[left].X, map.Corners[left].Z, left, root,
            length, before);
    }

    static double Distance(double x, double z) => Math.Sqrt(x * x + z * z);

    void Add(int edge, double rightX, double rightZ, int right, double leftX, double leftZ, int left, int root,
        double length, int before)
    {
        var twin = map.Edges[edge].Twin;
        if (twin == None || Math.Abs(leftX - rightX) + Math.Abs(leftZ - rightZ) < 1e-6)
            return;
        var polygon = map.Edges[twin].Polygon;
        if (map.Polygons[polygon].Exits == 1 && polygon != goalPolygon)
            return;   // a dead end: the polygon has no other exit and doesn't contain the goal
        if (root != None)
        {
            if (searches[root] == search && length > lengths[root] + 1e-9)
                return;
            (searches[root], lengths[root]) = (search, length);
        }
        if (stepCount == steps.Length)
            Array.Resize(ref steps, stepCount * 2);
        steps[stepCount] = new()
        {
            LeftX = leftX, LeftZ = leftZ, RightX = rightX, RightZ = rightZ, Length = length, Root = root, Edge = twin,
            Before = before,
            Left = left != None && map.Corners[left].Bends ? left : None,
            Right = right != None && map.Corners[right].Bends ? right : None,
        };
        Push(length + Remaining(steps[stepCount], out _), stepCount++);
    }

    // Estimates the distance from the path's last bend, through the edge of this step, to the goal. Ignores obstacles.
    double Remaining(in Step step, out int bend)
    {
        bend = None;
        var (rootX, rootZ) = PositionOf(step.Root);
        double x = goalX, z = goalZ, edgeX = step.RightX - step.LeftX, edgeZ = step.RightZ - step.LeftZ;
        var beyond = Cross(edgeX, edgeZ, x - step.LeftX, z - step.LeftZ);
        if (beyond < 0)
        {
            var back = 2 * beyond / (edgeX * edgeX + edgeZ * edgeZ);
            (x, z) = (x + edgeZ * back, z - edgeX * back);
        }
        double leftX = step.LeftX - rootX, leftZ = step.LeftZ - rootZ, rightX = step.RightX - rootX, rightZ = step.RightZ - rootZ;
        if (Cross(leftX, leftZ, x - rootX, z - rootZ) > 0)
        {
            bend = step.Left;
            return Distance(leftX, leftZ) + Distance(x - step.LeftX, z - step.LeftZ);
        }
        if (Cross(rightX, rightZ, x - rootX, z - rootZ) < 0)
        {
            bend = step.Right;
            return Distance(rightX, rightZ) + Distance(x - step.RightX, z - step.RightZ);
        }
        return Distance(x - rootX, z - rootZ);
    }

    void AddBends(int last, NavPath path)
    {
        Remaining(steps[last], out var bend);
        Add(bend);
        var root = None;
        for (var at = last; at != None; at = steps[at].Before)
            if (steps[at].Root != root)
                Add(root = steps[at].Root);

        void Add(int corner)
        {
            if (corner != None)
                path.Add(new((float)map.Corners[corner].X, map.Corners[corner].Y, (float)map.Corners[corner].Z));
        }
    }

    void Push(double least, int step)
    {
        if (heapCount == heap.Length)
            Array.Resize(ref heap, heapCount * 2);
        var at = heapCount++;
        while (at > 0 && (at - 1) / 4 is var above && heap[above].Least > least)
        {
            heap[at] = heap[above];
            at = above;
        }
        heap[at] = (least, step);
    }

    int Pop()
    {
        var top = heap[0].Step;
        var last = heap[--heapCount];
        var at = 0;
        while (at * 4 + 1 is var child && child < heapCount)
        {
            var end = Math.Min(child + 4, heapCount);
            for (var other = child + 1; other < end; other++)
                if (heap[other].Least < heap[child].Least)
                    child = other;
            if (heap[child].Least >= last.Least)
                break;
            heap[at] = heap[child];
            at = child;
        }
        heap[at] = last;
        return top;
    }
}
