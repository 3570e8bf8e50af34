import { useDomainObject } from '@vorn/kernel/react';
import { draftsObject, type UnfinishedText } from '@vorn/plugin-chat/contracts';
import { useMemo } from 'react';

/** What the main process has not confirmed yet. A view may go and come back meanwhile. */
const onTheWay = new Map<string, UnfinishedText>();

/** Words that are being written beside the composer. They are kept as drafts are, by what they belong to. */
export function useUnfinishedText(place: string): {
  read(): string;
  keep(text: string, leftTo?: UnfinishedText['leftTo']): void;
} {
  const drafts = useDomainObject(draftsObject);
  return useMemo(() => {
    const read = () => (onTheWay.get(place) ?? drafts?.getState().unfinished?.[place])?.text ?? '';
    return {
      read,
      keep(text, leftTo) {
        if (!drafts || read() === text) return;
        const kept = { text, ...(leftTo && { leftTo }) };
        onTheWay.set(place, kept);
        void drafts.methods
          .setUnfinished({ place, ...kept })
          .catch((error: unknown) => console.warn('[vorn.chat] Could not keep what is being written', error))
          .then(() => onTheWay.get(place) === kept && onTheWay.delete(place));
      },
    };
  }, [drafts, place]);
}

/** The new words of a sent prompt. */
export const useUnfinishedEdit = (messageId: string) => useUnfinishedText(`edit:${messageId}`);
