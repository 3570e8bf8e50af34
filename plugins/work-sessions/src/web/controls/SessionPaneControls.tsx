/*
 * Puts the pane controls of a session into its top bar: a menu for adding panes, buttons for
 * pinned kinds, and a toggle between tiles and carousel. The kinds and the launch function come
 * from the pane launcher, while the arrangement and the open panes come from the session's state.
 * Choosing a kind passes it up to the launcher; toggling writes the new arrangement through the
 * panes object, and the button follows the state.
 */
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { type Arrangement, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { Button, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { GalleryHorizontal } from 'lucide-react';
import type { ReactNode } from 'react';
import { usePaneLauncher } from '../panes/openPaneIn';
import type { PaneKindEntry } from '../panes/paneKinds';
import { setSessionArrangement, useSessionPanes } from '../panes/sessionPanes';
import { AddPaneMenu } from './AddPaneMenu';

interface LaunchProps {
  onLaunch: (kind: PaneKindEntry) => void;
}

/** A kind of pane with a button of its own. */
function PinnedPaneKindButton({ entry, onLaunch }: LaunchProps & { entry: PaneKindEntry }) {
  // An unavailable hint does two things: its presence disables the button, and its text replaces
  // the title in the tooltip. The button stays focusable, so the reason can be reached with the
  // keyboard too.
  const { id, title, Icon, unavailableHint } = entry;
  const button = (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={title}
      data-qa-id={`chat-pane-pinned-${id}`}
      disabled={unavailableHint !== undefined}
      focusableWhenDisabled
      onClick={() => onLaunch(entry)}
      className="text-muted-foreground"
    />
  );
  return (
    <Tooltip>
      <TooltipTrigger render={button}>
        <Icon />
      </TooltipTrigger>
      <TooltipContent side="bottom">{unavailableHint ?? title}</TooltipContent>
    </Tooltip>
  );
}

/**
 * Pinned kinds get a button in addition to their entry in the menu, as the menu receives the full
 * list. A pinned kind that is not addable gets no button.
 */
function PaneToolbar({ entries, onLaunch }: LaunchProps & { entries: readonly PaneKindEntry[] }) {
  return (
    <div
      role="toolbar"
      aria-label="Pane controls"
      data-qa-id="chat-pane-toolbar"
      className="flex h-control-sm flex-none items-center gap-1"
    >
      <AddPaneMenu placement="toolbar" entries={entries} onLaunch={onLaunch} />
      {entries
        .filter(({ addable, pinned }) => addable && pinned)
        .map((entry) => (
          <PinnedPaneKindButton key={entry.id} entry={entry} onLaunch={onLaunch} />
        ))}
    </div>
  );
}

interface ArrangementToggleProps {
  arrangement: Arrangement;
  onChange: (next: Arrangement) => void;
}

/**
 * Keeps no state of its own: it reports the opposite arrangement and shows as pressed only once
 * the new value comes back as a prop.
 */
function ArrangementToggle({ arrangement, onChange }: ArrangementToggleProps) {
  const isCarousel = arrangement === 'carousel';
  const button = (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label="Carousel"
      aria-pressed={isCarousel}
      data-qa-id="chat-pane-arrangement"
      onClick={() => onChange(isCarousel ? 'tiles' : 'carousel')}
      className="text-muted-foreground aria-pressed:text-foreground"
    />
  );
  return (
    <Tooltip>
      <TooltipTrigger render={button}>
        <GalleryHorizontal data-qa-id="chat-pane-arrangement-carousel" />
      </TooltipTrigger>
      <TooltipContent side="bottom" data-qa-id="chat-pane-carousel-hint">
        {isCarousel ? 'Carousel · Shift + scroll to pan' : 'Carousel'}
      </TooltipContent>
    </Tooltip>
  );
}

interface SessionPaneControlsProps {
  workSessionId: string;
  /** What plugins add to the header of a session. */
  children?: ReactNode;
}

/** Opens panes in the session and arranges them, from the top bar. */
export function SessionPaneControls({ workSessionId, children }: SessionPaneControlsProps) {
  const sdk = useSdk();
  const panes = useDomainObject(panesObject);
  // The open panes are renamed because panes already stands for the object with the methods.
  const { arrangement, panes: open } = useSessionPanes(workSessionId);
  const { kinds, launch } = usePaneLauncher(workSessionId);
  const changeArrangement = (next: Arrangement) => {
    // Until the panes object is available a click changes nothing. A failed change is told to the
    // person, and the toggle keeps showing the arrangement from the state.
    if (!panes) return;
    setSessionArrangement(sdk, panes, workSessionId, next).catch(
      tellFailure(sdk, 'Could not change the arrangement', 'Nothing changed.'),
    );
  };
  // The toolbar needs at least one addable kind, and the toggle at least one open pane. What
  // plugins add depends on neither. Panes launched from here are placed beside the others, after
  // them, rather than as a tab in a group.
  return (
    <>
      {kinds.inSession.some(({ addable }) => addable) && (
        <PaneToolbar entries={kinds.inSession} onLaunch={(kind) => launch(kind, { beside: 'after' })} />
      )}
      {children}
      {open.length > 0 && <ArrangementToggle arrangement={arrangement} onChange={changeArrangement} />}
    </>
  );
}
