import { type ReactNode, useEffect, useRef } from 'react';
import { focusComposerInput } from '../panes/focusComposerInput';
import { useChatInteractions } from '../panels/interactions/ChatInteractionsProvider';
import { subagentOrigin } from '../panels/interactions/collectChatInteractions';
import { useIsActiveChat } from './enterToAllow';
import { PermissionCard } from './PermissionCard';

/** What the agent or one of its subagents has waited for the longest. */
function PendingRequestCard({ children }: { children: ReactNode }) {
  const interactions = useChatInteractions();
  const [request] = interactions.permissions;
  if (!request) return children;
  const origin = subagentOrigin(interactions, request.sessionId);
  return <PermissionCard key={request.id} allowsByEnter {...{ request, origin }} />;
}

/** The composer, or in its place what the agent asks. */
export function PendingRequestSlot({ children }: { children: ReactNode }) {
  const slot = useRef<HTMLDivElement>(null);
  const isAsked = useChatInteractions().permissions.length > 0;
  const isActive = useRef(false);
  isActive.current = useIsActiveChat();

  // Who answered goes on typing where they were.
  useEffect(() => {
    const place = slot.current;
    if (!isAsked) return undefined;
    return () =>
      void requestAnimationFrame(() => {
        if (isActive.current && document.activeElement === document.body) focusComposerInput(place);
      });
  }, [isAsked]);
  return (
    <div ref={slot} className="contents">
      <PendingRequestCard>{children}</PendingRequestCard>
    </div>
  );
}
