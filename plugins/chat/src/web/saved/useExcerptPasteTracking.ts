import { largeCountBucket, trackEvent } from '@vorn/kernel';
import { useSdk } from '@vorn/kernel/react';
import { chatTelemetryEvents } from '@vorn/plugin-chat/contracts';
import { findCopiedText } from '@vorn/ui/reading';
import type { ClipboardEvent } from 'react';

/** Answers what to do when something is pasted: what was copied while reading and goes into a prompt is counted. */
export function useExcerptPasteTracking(): (event: ClipboardEvent) => void {
  const sdk = useSdk();
  return ({ target, clipboardData }) => {
    if (!(target instanceof Element && target.closest('[data-slot="aui_composer-shell"] [contenteditable]'))) return;
    const text = clipboardData.getData('text/plain');
    const copied = findCopiedText(text);
    if (copied) {
      trackEvent(sdk, chatTelemetryEvents.focusExcerptUsedInPrompt, {
        ...copied,
        length: largeCountBucket(text.length),
      });
    }
  };
}
