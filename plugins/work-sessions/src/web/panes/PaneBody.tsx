/*
 * Chooses what stands in a pane: a notice that it is unavailable, nothing, or the component its
 * kind contributes, with a spinner while that loads. The memo comparison takes the kind by
 * identity and hands the remaining props to `isSameRecord`.
 */
import { ContributionView } from '@vorn/kernel/react';
import type { PaneKindImplementation, PaneProps } from '@vorn/plugin-work-sessions/contracts';
import { Empty, EmptyDescription, EmptyHeader, EmptyIcon, EmptyTitle, Spinner } from '@vorn/ui';
import { Unplug } from 'lucide-react';
import { memo } from 'react';
import type { PaneKindContribution } from './paneKinds';
import { useKeyboardRef } from '../keyboard/keyboardInFront';
import { isSameRecord } from './sessionPanes';

const PaneUnavailable = ({ title }: { title: string }) => (
  <Empty data-qa-id="pane-unavailable" className="h-full">
    <EmptyHeader>
      <EmptyIcon variant="icon">
        <Unplug />
      </EmptyIcon>
      <EmptyTitle role="heading" aria-level={2}>
        {title} isn't available
      </EmptyTitle>
      <EmptyDescription>The plugin that provides this pane isn't installed, or didn't load.</EmptyDescription>
    </EmptyHeader>
  </Empty>
);

/** Shown only once it takes a moment: most panes are there before anyone could read it. */
const PaneLoading = ({ title }: { title: string }) => (
  <div
    data-qa-id="pane-loading"
    data-awaited
    className="grid h-full place-items-center text-muted-foreground transition-opacity delay-300 starting:opacity-0"
  >
    <Spinner aria-label={`Loading ${title}`} />
  </div>
);

/**
 * Defined once outside the component, so `ContributionView` gets the same `select` function on
 * every render.
 */
const componentOf = ({ component }: PaneKindImplementation) => component;

/**
 * Callers do not pass `keyboardRef`; the body makes it from the pane id.
 */
interface PaneBodyProps extends Omit<PaneProps, 'keyboardRef'> {
  kind: PaneKindContribution | undefined;
}

/** What a pane shows. Bodies are expensive, so one is drawn again only when something about it changed. */
export const PaneBody = memo(
  function PaneBody({ kind, ...pane }: PaneBodyProps) {
    // The hook has to run before the early returns below, so that hooks are called in the same
    // order on each render.
    const props = { ...pane, keyboardRef: useKeyboardRef(pane.pane.id) };
    if (!kind?.implementation) return <PaneUnavailable title={props.pane.title} />;
    // A hidden pane is unmounted and loses its component state unless its kind asks for
    // `keepAlive`.
    if (!props.visible && !kind.metadata.keepAlive) return null;
    const loading = <PaneLoading title={props.pane.title} />;
    return <ContributionView contribution={kind} select={componentOf} props={props} loading={loading} />;
  },
  ({ kind, ...before }, { kind: nextKind, ...next }) => kind === nextKind && isSameRecord(before, next),
);
