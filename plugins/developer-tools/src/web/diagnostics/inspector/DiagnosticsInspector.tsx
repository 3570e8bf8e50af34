/*
 * Shows the page for the last entry of a trail, under a back button and breadcrumbs for the
 * entries before it. The trail is owned outside and comes in as a prop; each navigation here
 * computes a shorter trail and hands it to `go` from the context. The new trail then returns as a
 * prop, which changes the page and moves scroll and focus to its top. Pages receive the trail
 * through `TrailScope`.
 */
import {
  Breadcrumb,
  BreadcrumbItem,
  BreadcrumbLink,
  BreadcrumbList,
  BreadcrumbPage,
  BreadcrumbSeparator,
  Button,
} from '@vorn/ui';
import { ArrowLeft } from 'lucide-react';
import { Fragment, type ReactNode, use, useEffect, useRef } from 'react';
import type { EntityRef } from '../describe/types';
import { type Trail, TrailContext, TrailScope } from '../kit/trail';
import { ContextKeyPage, FlagPage } from './keyPages';
import { DomainObjectPage, ObjectTypePage } from './objectPages';
import { type OwnerContext, PluginPage } from './PluginPage';
import { PointPage } from './PointPage';

/**
 * Plugin pages alone need the issues and turned-off plugins, so the rest of the props goes just
 * there. A new kind of `EntityRef` needs a case here, or its page stays blank.
 */
function EntityPage({ entity: { kind, id }, ...context }: OwnerContext & { entity: EntityRef }) {
  switch (kind) {
    case 'point':
      return <PointPage id={id} />;
    case 'domain':
      return <DomainObjectPage id={id} />;
    case 'objectType':
      return <ObjectTypePage id={id} />;
    case 'contextKey':
      return <ContextKeyPage id={id} />;
    case 'flag':
      return <FlagPage id={id} />;
    case 'owner':
      return <PluginPage id={id} {...context} />;
  }
}

/**
 * Rendered as a real button, because it changes state in place and has no address to point to.
 */
const TrailLink = ({ to, children }: { to: Trail; children: ReactNode }) => {
  const { go } = use(TrailContext);
  return <BreadcrumbLink render={<button type="button" onClick={() => go(to)} />}>{children}</BreadcrumbLink>;
};

interface DiagnosticsInspectorProps extends OwnerContext {
  /** Holds at least what is shown. */
  trail: Trail;
}

/** Shows the last entry of the trail, and the way that led there. */
export function DiagnosticsInspector({ trail, ...context }: DiagnosticsInspectorProps) {
  const { go } = use(TrailContext);
  const top = useRef<HTMLDivElement>(null);
  const back = useRef<HTMLButtonElement>(null);
  const current = trail.at(-1);
  // Kind and id together, since a flag and an owner may share an id. The effect depends on this
  // string, and as the page's React key it remounts the page, so local state does not pass from
  // one entity to the next.
  const key = current && `${current.kind} ${current.id}`;
  // Runs on mount and whenever another entity is shown, but not when the trail is merely a new
  // array with the same end. `preventScroll` keeps the focus from scrolling on its own after the
  // line before has placed the view.
  useEffect(() => {
    top.current?.scrollIntoView({ block: 'nearest' });
    // What was pressed to come here is gone.
    back.current?.focus({ preventScroll: true });
  }, [key]);
  // Must stay below the hooks, which have to run in the same order on each render.
  if (!current) return null;
  // With the trail a, b, c, the back button and the crumb `b` both go to a, b, the crumb `a` goes
  // to a alone, and Diagnostics empties the trail.
  return (
    <div data-qa-id="diagnostics-inspector" className="flex flex-col gap-6">
      <div ref={top} className="-mb-3 -ml-1.5 flex scroll-mt-4 items-center gap-1">
        <Button
          ref={back}
          variant="ghost"
          size="icon-xs"
          aria-label="Back"
          data-qa-id="diagnostics-back"
          onClick={() => go(trail.slice(0, -1))}
        >
          <ArrowLeft />
        </Button>
        <Breadcrumb data-qa-id="diagnostics-breadcrumbs">
          <BreadcrumbList>
            <BreadcrumbItem>
              <TrailLink to={[]}>Diagnostics</TrailLink>
            </BreadcrumbItem>
            {trail.map(({ kind, id }, index) => (
              <Fragment key={`${kind} ${id}`}>
                <BreadcrumbSeparator>/</BreadcrumbSeparator>
                <BreadcrumbItem className="font-mono text-xs wrap-anywhere">
                  {index === trail.length - 1 ? (
                    <BreadcrumbPage>{id}</BreadcrumbPage>
                  ) : (
                    <TrailLink to={trail.slice(0, index + 1)}>{id}</TrailLink>
                  )}
                </BreadcrumbItem>
              </Fragment>
            ))}
          </BreadcrumbList>
        </Breadcrumb>
      </div>
      <TrailScope trail={trail}>
        <EntityPage key={key} entity={current} {...context} />
      </TrailScope>
    </div>
  );
}
