using Larkfield;

namespace HalvernS.Internal
{
    /// <summary>Stores the functions that handle replies from the SDK. Each has a number, which the SDK repeats in its
    /// replies. They stay registered, because some receive many replies.</summary>
    public static class CallbackManager
    {
        /// <summary>Handles a reply from the SDK. Called on the main thread.</summary>
        public delegate void OnResponse(CallbackMessage message);

        static readonly Dictionary<int, OnResponse> sHandlerDic = [];
        static readonly object lockObject = new();
        static int sHandlerNum;
        static HVGameObject? hvGameObject;

        /// <summary>Registers a handler for a reply of the publisher's SDK. Returns the number by which the SDK refers
        /// to it, or 0 (no reply wanted) if `handler` is null. Thread-safe.</summary>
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

        // Removes all handlers when the program ends. In tests, which start many programs in one process, the sign-in
        // handler would otherwise keep about 25 MB of title images alive for each.
        [ResetAt(Moment.Exit)]
        static void ForgetHandlers()
        {
            lock (lockObject)
                sHandlerDic.Clear();
        }

        /// <summary>The object that receives the SDK's replies. Created when it is first needed.</summary>
        public static HVGameObject? HalvernGameObject
        {
            get
            {
                if (hvGameObject.Alive())
                    return hvGameObject;
                hvGameObject = World.FindComponent<HVGameObject>();
                if (!hvGameObject.Alive())
                    // `HVGameObject.OnCreated` sets `hvGameObject` to the new component.
                    World.Keep(new SceneObject(nameof(HVGameObject)).AddComponent<HVGameObject>().Object);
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
    /// <summary>Receives the replies of the publisher's SDK, and passes each to its handler.</summary>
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
