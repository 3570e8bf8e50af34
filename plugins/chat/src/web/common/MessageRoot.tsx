import { useAuiState } from '@assistant-ui/react';
import { mergeClasses, type PartProps } from '@vorn/ui';

/**
 * The element around a message. The chat kit has one too, which tells the whole chat over which message the pointer is:
 * whoever scrolls moves one message after another under it.
 */
export function MessageRoot({ className, ...props }: PartProps<'div'>) {
  const messageId = useAuiState(({ message }) => message.id);
  return <div data-message-id={messageId} className={mergeClasses('group/message', className)} {...props} />;
}
