using Larkfield;

namespace HalvernS.Internal
{
    /// <summary>The handlers that wait for replies, by number. They are never removed, for listeners get many replies
    /// under one number.</summary>
    public static class CallbackManager
    {
        /// <summary>Called on the main thread.</summary>
        public delegate void OnResponse(CallbackMessage message);

        static readonly Dictionary<int, OnResponse> sHandlerDic = [];
        static readonly object lockObject = new();
        static int sHandlerNum;
        static HVGameObject? hvGameObject;

        /// <summary>Registers a handler and returns the number to hand to the SDK; 0, "no reply wanted", for none. Any
        /// thread may call.</summary>
        public static int AddHandler(OnResponse? handler)
        {
            if (handler == null)
                return 0;
            lock (lockObject)
            {
                var number = GetetHandlerNum();
                sHandlerDic[number] = handler;
                return number;
            }
        }

        public static int GetetHandlerNum()
        {
            lock (lockObject)
                return ++sHandlerNum;
        }

        public static OnResponse? GetHandler(int handlerNum)
        {
            lock (lockObject)
                return sHandlerDic.GetValueOrDefault(handlerNum);
        }

        public static void RemoveHandler(int handlerNum)
        {
            lock (lockObject)
                sHandlerDic.Remove(handlerNum);
        }

        // Removes all handlers at the end of a program. The sign-in's one holds the first title with its pictures, 25
        // MB for each program that a test starts.
        [ResetAt(Moment.Exit)]
        static void ForgetHandlers()
        {
            lock (lockObject)
                sHandlerDic.Clear();
        }

        /// <summary>The object that replies are sent to, found or made when it is missing. Of two, the first
        /// stays.</summary>
        public static HVGameObject? HalvernGameObject
        {
            get
            {
                if (hvGameObject.Alive())
                    return hvGameObject;
                hvGameObject = World.FindComponent<HVGameObject>();
                if (!hvGameObject.Alive())
                    World.Keep(new SceneObject(nameof(HVGameObject)).AddComponent<HVGameObject>().Object);   // registers itself
                return hvGameObject;
            }
            set
            {
                if (value == hvGameObject)
                    return;
                if (value.Alive() && hvGameObject.Alive())
                    value.Object.Destroy();
                else
                    hvGameObject = value;
            }
        }

        internal static bool IsReceiver(HVGameObject component) => ReferenceEquals(component, hvGameObject);
        internal static void ForgetReceiver() => hvGameObject = null;
    }
}

namespace Larkfield
{
    /// <summary>Receives the publisher's replies and passes each to its handler.</summary>
    public class HVGameObject : Component
    {
        protected override void OnCreated()
        {
            if (HalvernS.Internal.CallbackManager.HalvernGameObject != this)
                HalvernS.Internal.CallbackManager.HalvernGameObject = this;
            if (this.Alive())
                World.Keep(Object);
        }

        protected override void OnDestroyed()
        {
            if (HalvernS.Internal.CallbackManager.IsReceiver(this))
                HalvernS.Internal.CallbackManager.ForgetReceiver();
        }

        public void Callback(string res)
        {
            var message = new HalvernS.Internal.CallbackMessage(res);
            HalvernS.Internal.CallbackManager.GetHandler(message.GetHandlerNum())?.Invoke(message);
        }
    }
}
