/*
 * Replies `once` to permission requests where the mode and the sign-in policy allow it. A single
 * request is taken up when its event arrives; in auto mode the whole backlog is also walked when
 * the mode changes, when the chats object appears and when it becomes ready. Both ways end in
 * `answer`, which looks the request up, holds it out of sight if it qualifies, and then replies.
 * The held ids are published as `holding` in the object's state, beside the mode.
 */
import { type DomainObjectHandle, hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { chatsObject, SIGNED_IN_CONTEXT_KEY, toolPoint } from '@vorn/plugin-core/contracts';
import {
  type ApprovalMode,
  autoApproveMode,
  autoApproveObject,
  chatPlugin,
  isPersonOnlyRequest,
  shouldAutoApprove,
} from '../../contracts';
import { chatPluginGuard } from '../callers';
import { HeldRequests } from './HeldRequests';

type Chats = DomainObjectHandle<typeof chatsObject>;

const requireChatPlugin = chatPluginGuard('Only vorn.chat can change auto-approve.');

/** The keys of the tools that only a signed-in person can use. */
export function signInToolKeys(sdk: PluginSdk): Set<string> {
  const tools = sdk.extensions.list(toolPoint).filter(({ metadata }) => metadata.requiresSignIn);
  return new Set(tools.map(({ key }) => key));
}

/** Answers the agent's permission requests for the person, as far as they allowed that. */
export function provideAutoApprove(sdk: PluginSdk): void {
  const store = hostServicesOf(sdk).storage.kv<{ mode: ApprovalMode }>({
    namespace: 'auto-approve',
    defaults: { mode: 'manual' },
  });
  let chats: Chats | undefined;
  /** Grows when the person changes their mind: what began before that answers nothing any more. */
  let generation = 0;

  // The callback names `object` before it is declared. That works because it first runs on a hold
  // or release, after the object has been provided. Spreading the state keeps the mode.
  const held = new HeldRequests((holding) => object.setState({ ...object.state, holding }));

  const object = sdk.domainObjects.provide(autoApproveObject, (context) => ({
    initialState: { mode: store.get('mode') === 'auto' ? 'auto' : 'manual', holding: [] },
    methods: {
      setMode({ mode }, caller) {
        requireChatPlugin(caller);
        store.set({ mode });
        // Setting the same mode again must not raise the generation, or answers under way would be
        // dropped.
        if (mode === context.state.mode) return;
        generation++;
        context.setState({ ...context.state, mode });
        // Not awaited, so the caller does not wait for the agent. After a change to manual this
        // returns at once, and the raised generation is what stops earlier answers.
        void answerAllPending();
      },
    },
  }));

  async function answer({ methods }: Chats, chatId: string, permissionId: string): Promise<void> {
    const { mode } = object.state;
    const signedIn = sdk.context.get(SIGNED_IN_CONTEXT_KEY);
    const signInTools = signInToolKeys(sdk);
    if (autoApproveMode({ mode, signedIn, hasSignInTools: signInTools.size > 0 }) === 'off') return;
    // Taken before the first await and compared after it: a mode change during the lookup makes
    // this answer void, so the `mode` read above still holds when it is used.
    const started = generation;
    try {
      const requests = await methods.permissionRequests({ id: chatId });
      const request = requests.find(({ id }) => id === permissionId);
      // The request may also have been settled during the lookup, and is then no longer in the
      // list.
      if (generation !== started || !request || isPersonOnlyRequest(request.metadata)) return;
      const matchesSignInTool = request.toolKey !== undefined && signInTools.has(request.toolKey);
      // Held before the reply goes out, so that it is out of sight while the answer is on its way.
      // In auto mode a request that does not qualify for holding is still answered, but in view;
      // in manual mode it is left to the person.
      if (shouldAutoApprove(request.metadata, { mode, signedIn, matchesSignInTool })) held.hold(permissionId);
      else if (mode !== 'auto') return;
      await methods.replyPermission({ chatId, permissionId, reply: 'once' });
    } catch (error) {
      sdk.logger.warn(`Could not answer permission request ${permissionId} for the person`, error);
      // Shows the request again at once. Does nothing if the failure came before the hold.
      held.release(permissionId);
    }
  }

  /** One after another, so that a change of mind stops it. */
  async function answerAllPending(): Promise<void> {
    const asked = chats;
    const started = generation;
    if (!asked || object.state.mode !== 'auto' || !asked.getState().ready) return;
    for (const { id, activity } of Object.values(asked.getState().chats)) {
      for (const permissionId of activity.pendingPermissionIds) {
        // Needed besides the check in `answer`, which would start from the new generation and see
        // no change. Switching to manual and back to auto would otherwise leave two walks running.
        if (generation !== started) return;
        await answer(asked, id, permissionId);
      }
    }
  }

  sdk.extensions.implement(chatPlugin.toolApprovals['auto-approve'], () => 'proceed');

  sdk.domainObjects.track(chatsObject, {
    added(handle) {
      chats = handle;
      let { ready: wasReady } = handle.getState();
      handle.on('permission-requested', ({ chatId, permissionId }) => void answer(handle, chatId, permissionId));
      handle.on('permission-resolved', ({ permissionId }) => held.resolved(permissionId));
      handle.subscribe(({ ready }) => {
        // Reacts to the step from not ready to ready, not to every change of state. Chats that are
        // ready from the start are covered by the call below.
        if (ready && !wasReady) void answerAllPending();
        wasReady = ready;
      });
      void answerAllPending();
    },
    removed() {
      chats = undefined;
      held.releaseAll();
    },
  });
  sdk.onDispose(() => {
    // Makes lookups still in flight give up. The timers are then cleared without publishing,
    // unlike when the chats go away.
    generation++;
    held.dispose();
  });
}
