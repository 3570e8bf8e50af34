/*
 * Supplies the top bar with the title and the actions of the current sessions view. The title adds
 * the focused workspace when the view is scoped to it. The actions join the buttons the view
 * brings with one that moves it to a window of its own; once the shared window state lists the
 * view as detached, both are gone from this bar.
 */
import { kernelWindowsObject } from '@vorn/kernel';
import { ContributionView, useContextKey, useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { UNSCOPED_FOCUS, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { Button, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { SquareArrowOutUpRight } from 'lucide-react';
import { openDetachedSessionsView, useCurrentSessionsView } from '../window/sessionsViews';
import { useWindowFocus } from '../window/windowFocus';
import { LocationBreadcrumb } from './LocationBreadcrumb';
import { useWorkspaceContext } from '../workspaces/useWorkspaceContext';
import type { SessionsView } from './SessionsViewHost';
import { useSessionsViewProps } from './useSessionsViewProps';

/** Names a view, and the workspace whose sessions it shows. */
export function SessionsViewTitle({ view: { metadata } }: { view: SessionsView }) {
  const { workspaces } = useWorkspaceContext();
  const focus = useWindowFocus();
  const isScoped = metadata.scope === 'focused-workspace';
  const workspace = isScoped ? workspaces.find(({ id }) => id === focus) : undefined;
  // A scoped view shows "No workspace" for the unscoped focus and otherwise the name of the
  // workspace found. With a focus that matches no workspace, or a view that is not scoped, this is
  // undefined and the title stands alone.
  const location = isScoped && focus === UNSCOPED_FOCUS ? 'No workspace' : workspace?.name;
  return (
    <div data-qa-id="sessions-view-title" className="min-w-0">
      <LocationBreadcrumb locationLabel={location} locationColor={workspace?.color} title={metadata.title} />
    </div>
  );
}

/** The buttons that a view brings for its header. */
export const SessionsViewOwnActions = ({ view, detached = false }: { view: SessionsView; detached?: boolean }) => (
  <ContributionView
    contribution={view}
    select={({ headerActions }) => headerActions}
    props={useSessionsViewProps(view.key, detached)}
  />
);

function PopOutButton({ view: { key, metadata, implementation } }: { view: SessionsView }) {
  const windows = useDomainObject(kernelWindowsObject);
  const sessionWindow = useDomainObject(sessionsWindowObject);
  const sdk = useSdk();
  const isDesktop = useContextKey('kernel/zudovuz');
  // Stands after all the hooks, and also assures popOut that windows is defined.
  if (!metadata.detachable || !isDesktop || !windows) return null;
  const popOut = async () => {
    try {
      // The width is undefined when the view has no implementation or names no preferred width.
      await openDetachedSessionsView(windows, {
        key,
        title: metadata.title,
        width: implementation?.preferredWidth?.(),
      });
      // Runs after the opening has succeeded. If that fails, control goes straight to the catch
      // and this window keeps its view.
      await sessionWindow?.methods.showView({ view: null });
    } catch (error) {
      tellFailure(sdk, 'Could not pop out the view', 'Please try again.')(error);
    }
  };
  // Passed to TooltipTrigger as its render element, so the tooltip and the click share one button.
  // The icon has no text, hence the aria-label. The click can drop the promise because popOut
  // catches its own failures.
  const button = (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label="Pop out"
      data-qa-id="sessions-view-pop-out"
      onClick={() => void popOut()}
      className="text-muted-foreground"
    />
  );
  return (
    <Tooltip>
      <TooltipTrigger render={button}>
        <SquareArrowOutUpRight />
      </TooltipTrigger>
      <TooltipContent side="bottom">Pop out</TooltipContent>
    </Tooltip>
  );
}

/** A view in a window of its own has its actions there. */
function SessionsViewActions({ view }: { view: SessionsView }) {
  const detachedViews = useDomainState(sessionsWindowObject, (state) => state.detachedViews);
  // While the state is not available, detachedViews is undefined and the view counts as not
  // detached, so its actions show.
  if (detachedViews?.includes(view.key)) return null;
  return (
    <>
      <SessionsViewOwnActions view={view} />
      <PopOutButton view={view} />
    </>
  );
}

/** The title in the top bar while a view is shown. */
export function ActiveViewTitle() {
  const view = useCurrentSessionsView();
  return view && <SessionsViewTitle view={view} />;
}

/** The actions in the top bar while a view is shown. */
export function ActiveViewActions() {
  // The same hook as in ActiveViewTitle, so that the title and the actions belong to the same
  // view.
  const view = useCurrentSessionsView();
  return view && <SessionsViewActions view={view} />;
}
