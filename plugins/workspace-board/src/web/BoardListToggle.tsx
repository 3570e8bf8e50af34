/*
 * Renders the header button from the state of the sessions window object: whether the board is the
 * current view, and whether it is among the detached views. A click hands the window to
 * `toggleBoard`, which reads that state afresh, so the component itself derives just the hint and
 * the pressed state.
 */
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { Button, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { SquareKanban } from 'lucide-react';
import { BOARD_TITLE, BOARD_VIEW_KEY } from '../contracts';
import type { BoardServices } from './services';

/** Shows and hides the board from the header of the session list. */
export function BoardListToggle({ actions }: Pick<BoardServices, 'actions'>) {
  const sessionWindow = useDomainObject(sessionsWindowObject);
  const isDetached = useDomainState(sessionsWindowObject, ({ detachedViews }) =>
    detachedViews.includes(BOARD_VIEW_KEY),
  );
  const isShown = useDomainState(sessionsWindowObject, ({ view }) => view === BOARD_VIEW_KEY);
  // React needs the same hooks on each render, so this return stays below them.
  if (!sessionWindow) return null;
  // The detached case is tested first: Show and Hide, like `aria-pressed`, apply to a board that
  // is not detached.
  const hint = isDetached ? `Bring ${BOARD_TITLE} to front` : `${isShown ? 'Hide' : 'Show'} ${BOARD_TITLE}`;
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={BOARD_TITLE}
            aria-pressed={isDetached ? undefined : isShown}
            onClick={() => actions.toggleBoard(sessionWindow, 'toggle')}
            className="text-muted-foreground aria-pressed:bg-state-selected aria-pressed:text-foreground"
          />
        }
      >
        <SquareKanban />
      </TooltipTrigger>
      <TooltipContent side="bottom">{hint}</TooltipContent>
    </Tooltip>
  );
}
