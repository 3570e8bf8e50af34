import { Listeners, type PluginSdk } from '@vorn/kernel';
import { chatPlugin, draftsObject, promptQueuesObject } from '../contracts';

/**
 * Nobody's words are cleaned up: no draft, no file for a prompt, no prompt that waits, no new words of a sent one, and
 * no unfinished answer.
 * Typing alone does not make a session active.
 */
export function keepSessionsWithUnsentWords(sdk: PluginSdk): void {
  const changed = new Listeners((error) => sdk.logger.error('A listener of unsent words failed.', error));
  const writtenIn = () => {
    const { drafts = {}, unfinished = {}, sent = {} } = sdk.domainObjects.get(draftsObject)?.getState() ?? {};
    const sessions = [
      ...Object.values(unfinished).map(({ workSessionId, leftTo }) => workSessionId ?? leftTo?.workSessionId),
      ...Object.values(sent).map(({ workSessionId }) => workSessionId),
    ];
    return [...Object.keys(drafts), ...sessions.filter((id) => id !== undefined)];
  };
  const waitingChats = () =>
    Object.entries(sdk.domainObjects.get(promptQueuesObject)?.getState().queues ?? {})
      .filter(([, { items, sending }]) => items.length > 0 || sending)
      .map(([chatId]) => chatId);

  let known = '';
  const follow = () => {
    // Drafts change with each key. Only where words are matters here.
    const places = [...writtenIn(), ...waitingChats()].join();
    if (places === known) return;
    known = places;
    changed.notify();
  };
  for (const object of [draftsObject, promptQueuesObject]) {
    sdk.domainObjects.track(object, {
      added(handle) {
        handle.subscribe(follow);
        follow();
      },
    });
  }
  sdk.extensions.implement(chatPlugin.sessionCleanupRules['unsent-words'], {
    evaluate({ workSession: { id, chatIds } }) {
      const hasWords = writtenIn().includes(id) || waitingChats().some((chatId) => chatIds.includes(chatId));
      return hasWords ? { verdict: 'keep' } : null;
    },
    subscribe: (listener) => changed.add(listener),
  });
}
