/*
 * Joins the views to the kernel's updater and to the system's way of opening links. `useUpdater`
 * merges the live state with the updater's methods into one object, which `installUpdate` and the
 * views take. Failures end in toasts here, so callers needn't catch them.
 */
import { kernelOsObject, kernelUpdaterObject, type UpdateResult, messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { toast } from '@vorn/ui';

export const failureText = (error: unknown): string => messageOf(error, 'An unexpected error occurred.');

/** The program's updates; undefined where there are none. */
export function useUpdater() {
  const updater = useDomainObject(kernelUpdaterObject);
  // May still be undefined while the updater exists, so users of the hook check both.
  const state = useDomainState(kernelUpdaterObject, (current) => current);
  return updater && { state, ...updater.methods };
}

export type Updater = NonNullable<ReturnType<typeof useUpdater>>;

/** The program closes when this succeeds, so only a refusal is to be told. */
export async function installUpdate({ install }: Pick<Updater, 'install'>): Promise<void> {
  const title = 'Could not install update';
  try {
    const { accepted, state }: UpdateResult = await install();
    const description = state.message ?? 'The update is no longer ready to install.';
    // A message is shown even when the install was accepted.
    if (!accepted || state.message) toast.error(title, { description });
  } catch (error) {
    toast.error(title, { description: failureText(error) });
  }
}

/** Opens a download in the person's browser. */
export function useOpenDownloadLink(): (url: string) => Promise<void> {
  const system = useDomainObject(kernelOsObject);
  return async (url) => {
    const fail = (description: string) => toast.error('Could not open the download link', { description });
    try {
      // A missing system object counts as failure too. The toast then shows the URL, so the person
      // can still use it.
      if (!(await system?.methods.openExternal({ url }))) fail(url);
    } catch (error) {
      fail(messageOf(error, url));
    }
  };
}
