/*
 * Small hooks that connect the marketplace to the window around it: the active workspace, links,
 * the clipboard and the chat. The objects they use may be absent, and each hook deals with that in
 * its own way.
 */
import { KernelError, kernelClipboardObject } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { openLink, runAction } from '@vorn/plugin-shell/contracts';
import { composerObject } from '@vorn/plugin-chat/contracts';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import type { InstallScope, MarketplaceItemRef } from '../../contracts';

/**
 * Turns null into undefined, so callers test for one empty value.
 */
export const useActiveWorkspaceId = (): string | undefined =>
  useDomainState(workspacesObject, ({ activeId }) => activeId) ?? undefined;

export const telemetryItemData = (
  { id, name, type }: MarketplaceItemRef & { name: string },
  target?: InstallScope,
) => ({
  itemId: id,
  itemName: name,
  itemType: type,
  ...(target && { target }),
});

export function useOpenExternal(): (url: string) => void {
  const sdk = useSdk();
  return (url) => void openLink(sdk, url);
}

export function useCopyText(): (text: string) => Promise<void> {
  // Checked when copying, not when rendering: without a clipboard the returned promise rejects.
  const clipboard = useDomainObject(kernelClipboardObject);
  return async (text) => {
    if (!clipboard) throw new KernelError('UNAVAILABLE', 'The clipboard is unavailable.');
    await clipboard.methods.writeText({ text });
  };
}

/** Null while there is no chat to start. */
export function useStartChat(): ((text: string) => void) | null {
  const sdk = useSdk();
  // Both hooks run before the early return, because React needs the same hooks on each render.
  const composer = useDomainObject(composerObject);
  if (!composer) return null;
  return (text) => void runAction(sdk, 'Could not start a chat', () => composer.methods.startChat({ text }));
}
