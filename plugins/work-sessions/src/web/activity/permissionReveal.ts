/*
 * Holds permission requests back until it is clear that the person must answer them. sync compares
 * the pending requests with those shown or held and asks about each new one, which is then shown
 * at once or put on a timer. hideUnrevealedPermissions takes the held ones out of the chats that
 * views get. installPermissionReveal connects this to the plugins and makes it the window's
 * current reveal until disposal.
 */
import { createValue, type PluginSdk } from '@vorn/kernel';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { AUTO_ANSWER_REVEAL_MS, permissionAutoAnswerPoint } from '@vorn/plugin-work-sessions/contracts';
import type { Chats } from './sessionActivity';

type Shown = ReadonlySet<string>;

export interface PermissionReveal {
  readonly shown: Shown;
  sync(chats: Chats): void;
  subscribe(listener: () => void): () => void;
  dispose(): void;
}

interface RevealOptions {
  revealAfterMs: number;
  /** Whether a plugin is about to answer in the person's place. */
  answeredForPerson: (chatId: string, permissionId: string) => boolean | Promise<boolean>;
}

/** Shows permission requests once it is clear that the person must answer them. */
export function createPermissionReveal({ revealAfterMs, answeredForPerson }: RevealOptions): PermissionReveal {
  // A pending request is either held here or in `shown`, not both. Once it is no longer pending,
  // sync removes it from either.
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  const shown = createValue<Shown>(new Set());
  let isDisposed = false;

  function hold(permissionId: string, answer: Promise<boolean> | true): void {
    const reveal = () => {
      // The timer and the promise can both get here, and the first one wins. Comparing the timer
      // also stops a late promise from revealing a request that was dropped and then held anew
      // under the same id.
      if (isDisposed || timers.get(permissionId) !== timer) return;
      clearTimeout(timer);
      timers.delete(permissionId);
      shown.set((before) => new Set([...before, permissionId]));
    };
    const timer = setTimeout(reveal, revealAfterMs);
    timers.set(permissionId, timer);
    if (answer === true) return;
    // A true answer leaves the timer running, so a request still pending when the time is up shows
    // after all. A rejected promise reveals it at once.
    answer.then((isAnswered) => {
      if (!isAnswered) reveal();
    }, reveal);
  }

  function ask(chatId: string, permissionId: string): boolean | Promise<boolean> {
    try {
      return answeredForPerson(chatId, permissionId);
    } catch {
      // A check that throws counts as nobody answering, so the request is shown rather than held.
      return false;
    }
  }

  return {
    get shown() {
      return shown.get();
    },
    subscribe: shown.subscribe,
    sync(chats) {
      if (isDisposed) return;
      const pending = new Map(
        Object.values(chats).flatMap(({ id, activity }) =>
          activity.pendingPermissionIds.map((permissionId) => [permissionId, id] as const),
        ),
      );
      // Requests that were answered lose their timer before anything new is asked, so they never
      // show.
      for (const [permissionId, timer] of timers) {
        if (pending.has(permissionId)) continue;
        clearTimeout(timer);
        timers.delete(permissionId);
      }
      const before = shown.get();
      const next = new Set([...before].filter((id) => pending.has(id)));
      for (const [permissionId, chatId] of pending) {
        if (next.has(permissionId) || timers.has(permissionId)) continue;
        const answer = ask(chatId, permissionId);
        // Both true and a promise are truthy and are held; only a plain false shows the request
        // within this same sync.
        if (answer) hold(permissionId, answer);
        else next.add(permissionId);
      }
      // Listeners hear only of real changes. Size alone isn't enough: going from p to q keeps it
      // at 1, so the ids are compared too.
      if (next.size !== before.size || [...next].some((id) => !before.has(id))) shown.set(next);
    },
    dispose() {
      // Clearing timers doesn't stop promises that are still open; the flag makes their late
      // results do nothing.
      isDisposed = true;
      for (const timer of timers.values()) clearTimeout(timer);
      timers.clear();
    },
  };
}

/** The chats without the requests that nobody needs to see yet. Untouched chats keep their identity. */
export function hideUnrevealedPermissions(chats: Chats, shown: Shown): Chats {
  const hasHidden = ({ activity }: Chats[string]) => activity.pendingPermissionIds.some((id) => !shown.has(id));
  const changed = Object.values(chats).filter(hasHidden);
  // Returning the same object lets callers that memoize on `chats` skip their work.
  if (changed.length === 0) return chats;
  const withoutHidden = changed.map((chat) => {
    const pendingPermissionIds = chat.activity.pendingPermissionIds.filter((id) => shown.has(id));
    return [chat.id, { ...chat, activity: { ...chat.activity, pendingPermissionIds } }];
  });
  return { ...chats, ...Object.fromEntries(withoutHidden) };
}

/** Asks the plugins whether they answer the request. One that is gone already was answered. */
async function isAnsweredByPlugin(sdk: PluginSdk, chatId: string, permissionId: string): Promise<boolean> {
  const requests = await sdk.domainObjects.get(chatsObject)?.methods.permissionRequests({ id: chatId });
  const request = requests?.find(({ id }) => id === permissionId);
  // Without the chats object `requests` is undefined, which gives false and shows the request. A
  // list that lacks the id gives true, so it stays held until sync drops it or the timer ends.
  if (!request) return requests !== undefined;
  const answers = sdk.extensions
    .list(permissionAutoAnswerPoint)
    .map(async ({ implementation }) => implementation?.(request));
  // Every plugin is awaited, and only a literal true counts. If one of them rejects, the whole
  // check rejects, and hold then reveals the request.
  return (await Promise.all(answers)).includes(true);
}

/** While the plugin is not there, every request counts as not to be seen yet. */
const noReveal: PermissionReveal = {
  shown: new Set(),
  sync: () => {},
  subscribe: () => () => {},
  dispose: () => {},
};
let current = noReveal;

/** What the views of this window go by. */
export const currentPermissionReveal = (): PermissionReveal => current;

export function installPermissionReveal(sdk: PluginSdk): PermissionReveal {
  const reveal = createPermissionReveal({
    revealAfterMs: AUTO_ANSWER_REVEAL_MS,
    // Without chats or without any plugin that answers, this is a plain false, so the request
    // shows without waiting for a promise.
    answeredForPerson: (chatId, permissionId) =>
      sdk.domainObjects.get(chatsObject) !== null &&
      sdk.extensions.list(permissionAutoAnswerPoint).length > 0 &&
      isAnsweredByPlugin(sdk, chatId, permissionId),
  });
  current = reveal;
  sdk.onDispose(() => {
    reveal.dispose();
    // A later install may already have taken this place, and disposing of the earlier one must not
    // remove it.
    if (current === reveal) current = noReveal;
  });
  return reveal;
}
