import type { DomainObjectHandle } from '@vorn/kernel';
import type { draftsObject, DraftsState, DraftText } from '@vorn/plugin-chat/contracts';

/**
 * Runs once the main process has the words in a draft of the session, or in a prompt that was sent meanwhile. Until then
 * they must not go from where they were: the program may end at any moment.
 */
export function onceInDraft(
  drafts: Pick<DomainObjectHandle<typeof draftsObject>, 'getState' | 'subscribe'>,
  { workSessionId = '', text }: DraftText,
  run: () => void,
): void {
  const isThere = (state: DraftsState) => {
    const written = Object.values(state.drafts[workSessionId]?.panes ?? {});
    const sent = Object.values(state.sent ?? {}).map((prompt) => prompt.text);
    return [...written, ...sent].some((words) => words.includes(text));
  };
  if (isThere(drafts.getState())) return run();
  const stop = drafts.subscribe((state) => {
    if (!isThere(state)) return;
    void stop();
    run();
  });
}
