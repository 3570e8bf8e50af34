/*
 * Draws a view of the work sessions in the main area, or a notice in its place while the view has
 * a window of its own. `SessionsViewHost` chooses between the two by the `detachedViews` of the
 * sessions window, so the contributed component is mounted here only while the view is docked.
 * `SessionsViewBody` gathers the props and renders the contribution, and serves the detached
 * window as well.
 */
import { type ContributionOf, kernelWindowsObject, logFailure } from '@vorn/kernel';
import { ContributionView, useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { sessionsWindowObject, type workSessionsViewPoint } from '@vorn/plugin-work-sessions/contracts';
import { Button, Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyTitle } from '@vorn/ui';
import { useKeyboardInFront } from '../keyboard/keyboardInFront';
import { detachedSessionViews } from '../window/sessionsViews';
import { useSessionsViewProps } from './useSessionsViewProps';

export type SessionsView = ContributionOf<typeof workSessionsViewPoint>;

/** Stands in the main area while the view has a window of its own. */
function PoppedOutViewNotice({ view }: { view: SessionsView }) {
  const sdk = useSdk();
  const windows = useDomainObject(kernelWindowsObject);
  // The window id is looked up at the click, because the notice knows only the key of its view. If
  // the windows object is absent or the window is already gone, the click does nothing.
  const onWindow = (method: 'focus' | 'close') => () => {
    const entry = windows && detachedSessionViews(windows.getState()).find((detached) => detached.view === view.key);
    if (entry)
      windows.methods[method]({ windowId: entry.windowId }).catch(
        logFailure(sdk, 'Could not reach the window of a view'),
      );
  };
  return (
    <Empty data-qa-id="sessions-view-popped-out" className="h-full">
      <EmptyHeader>
        <EmptyTitle>{view.metadata.title}</EmptyTitle>
        <EmptyDescription>This view is open in a separate window.</EmptyDescription>
      </EmptyHeader>
      <EmptyContent className="flex-row flex-wrap justify-center">
        <Button variant="outline" size="sm" onClick={onWindow('focus')}>
          Bring to front
        </Button>
        <Button variant="outline" size="sm" onClick={onWindow('close')}>
          Dock
        </Button>
      </EmptyContent>
    </Empty>
  );
}

/** The view itself, in the main area or in a window of its own. */
export function SessionsViewBody({ view, detached = false }: { view: SessionsView; detached?: boolean }) {
  const props = useSessionsViewProps(view.key, detached);
  useKeyboardInFront(view.key);
  return <ContributionView contribution={view} select={({ component }) => component} props={props} />;
}

/** A view of the work sessions in the main area. */
export function SessionsViewHost({ view }: { view: SessionsView }) {
  // With `detachedViews` at `['vorn.trial/board']`, only the view with that key gives way to the
  // notice; another one still renders here.
  const isDetached = useDomainState(sessionsWindowObject, ({ detachedViews }) => detachedViews.includes(view.key));
  return (
    <div data-qa-id="sessions-view" data-view={view.key} className="size-full min-h-0 min-w-0">
      {isDetached ? <PoppedOutViewNotice view={view} /> : <SessionsViewBody view={view} />}
    </div>
  );
}
