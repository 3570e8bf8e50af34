import { isRecord } from '@vorn/kernel';
import { useServerMessageParts } from '../parts/activity-view/useMessageWork';

/** What the agent has to say of a reply, such as what the provider did not take. It is no part of the answer. */
export function ReplyNotes() {
  const parts = useServerMessageParts() ?? [];
  const notes = parts.flatMap((part) =>
    isRecord(part) && part.type === 'text' && part.ignored === true && typeof part.text === 'string' && part.text !== ''
      ? part.text
      : [],
  );
  if (notes.length === 0) return null;
  return (
    <div
      role="note"
      data-qa-id="vorn-reply-notes"
      className="mt-2 max-h-60 overflow-y-auto text-xs wrap-anywhere whitespace-pre-wrap text-muted-foreground"
    >
      {notes.join('\n')}
    </div>
  );
}
