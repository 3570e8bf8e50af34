/*
 * Lets many buttons share a single tooltip popup. The scope creates a handle and offers it through
 * context; each button inside registers as a trigger on that handle with its own text as payload,
 * and the popup renders the payload it receives.
 */
import { createTooltipHandle, SharedTooltipTrigger, Tooltip, TooltipContent, type TooltipHandle } from '@vorn/ui';
import { createContext, type ReactElement, type ReactNode, useContext, useState } from 'react';

/**
 * Undefined by default, so that use outside a scope can be detected.
 */
const HandleContext = createContext<TooltipHandle<string> | undefined>(undefined);

interface PaneTabTooltipScopeProps {
  /** While the tabs move under the pointer, nothing is explained. */
  isScrolling: boolean;
  children: ReactNode;
}

/** One tooltip for all buttons of a strip of tabs. */
export function PaneTabTooltipScope({ isScrolling, children }: PaneTabTooltipScopeProps) {
  // Created once per scope, so all triggers stay tied to the same popup across renders.
  const [handle] = useState(() => createTooltipHandle<string>());
  return (
    <HandleContext value={handle}>
      {children}
      <Tooltip handle={handle} disabled={isScrolling} disableHoverablePopup>
        {({ payload }) => (
          <TooltipContent side="bottom" positionMethod="fixed">
            {payload}
          </TooltipContent>
        )}
      </Tooltip>
    </HandleContext>
  );
}

interface PaneTabTooltipProps {
  content: string;
  /** The button that is explained. */
  children: ReactElement;
}

export function PaneTabTooltip({ content, children }: PaneTabTooltipProps) {
  const handle = useContext(HandleContext);
  // Without a scope no popup would ever show the text, so this fails loudly at render.
  if (!handle) throw new Error('PaneTabTooltip must be inside PaneTabTooltipScope');
  return <SharedTooltipTrigger handle={handle} payload={content} render={children} />;
}
