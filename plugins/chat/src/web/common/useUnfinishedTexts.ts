import { useDomainObject } from '@vorn/kernel/react';
import { draftsObject, type UnfinishedText } from '@vorn/plugin-chat/contracts';
import { useMemo } from 'react';

/** What the main process has not confirmed yet. A view may go and come back meanwhile. */
const onTheWay = new Map<string, UnfinishedText>();

interface UnfinishedTexts {
  read(place: string): UnfinishedText | undefined;
  /** Empty text removes what was there. */
  keep(place: string, text: string, belongsTo?: Omit<UnfinishedText, 'text'>): void;
}

/** Words that are being written beside the composer. They are kept as drafts are, by what they belong to. */
export function useUnfinishedTexts(): UnfinishedTexts {
  const drafts = useDomainObject(draftsObject);
  return useMemo(() => {
    const read = (place: string) => onTheWay.get(place) ?? drafts?.getState().unfinished?.[place];
    return {
      read,
      keep(place, text, belongsTo) {
        if (!drafts || (read(place)?.text ?? '') === text) return;
        const kept = { text, ...belongsTo };
        onTheWay.set(place, kept);
        void drafts.methods
          .setUnfinished({ place, ...kept })
          .catch((error: unknown) => console.warn('[vorn.chat] Could not keep what is being written', error))
          .then(() => onTheWay.get(place) === kept && onTheWay.delete(place));
      },
    };
  }, [drafts]);
}

/** Where the new words of a sent prompt are kept. */
export const editPlace = (messageId: string): string => `edit:${messageId}`;

/** Where the answer to a question of the agent is kept. */
export const answerPlace = (questionId: string): string => `answer:${questionId}`;
