import { useAuiState } from '@assistant-ui/react';
import { mergeClasses, type PartProps } from '@vorn/ui';

/** Whose words they are is seen by where they stand. */
const AUTHORS = { user: 'You', assistant: 'Agent' };

/**
 * The element around a message. The chat kit has one too, which tells the whole chat over which message the pointer is:
 * whoever scrolls moves one message after another under it.
 */
export function MessageRoot({ className, ...props }: PartProps<'div'> & { 'data-role'?: keyof typeof AUTHORS }) {
  const messageId = useAuiState(({ message }) => message.id);
  const author = props['data-role'];
  return (
    <div
      data-message-id={messageId}
      {...(author && { role: 'article', 'aria-label': AUTHORS[author] })}
      className={mergeClasses('group/message', className)}
      {...props}
    />
  );
}
