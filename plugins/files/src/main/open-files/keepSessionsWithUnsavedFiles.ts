/*
 * Votes to keep a work session while the open-files state lists a dirty document of it, answers
 * null otherwise, and wakes the rule's listeners when the list of such sessions changes.
 */
import { Listeners, type PluginSdk } from '@vorn/kernel';
import { filesPlugin, openFilesObject } from '../../contracts';

/** No cleanup takes what was typed into a file and not saved, nor the folder where it would be saved. */
export function keepSessionsWithUnsavedFiles(sdk: PluginSdk): void {
  const changed = new Listeners((error) => sdk.logger.error('A listener of unsaved files failed.', error));
  const unsavedSessions = () => {
    const { documents = [] } = sdk.domainObjects.get(openFilesObject)?.getState() ?? {};
    return documents.filter(({ dirty }) => dirty).map(({ workSessionId }) => workSessionId);
  };
  let known = '';
  sdk.domainObjects.track(openFilesObject, {
    added: (openFiles) =>
      void openFiles.subscribe(() => {
        // Joined ids let two lists compare by value: typing on in a file that is already dirty
        // leaves the string alike and wakes nobody, while a second dirty file turns 'a' into 'a,a'
        // and notifies.
        const unsaved = unsavedSessions().join();
        if (unsaved === known) return;
        known = unsaved;
        changed.notify();
      }),
  });
  sdk.extensions.implement(filesPlugin.sessionCleanupRules['unsaved-files'], {
    evaluate: ({ workSession: { id } }) => (unsavedSessions().includes(id) ? { verdict: 'keep' } : null),
    subscribe: (listener) => changed.add(listener),
  });
}
