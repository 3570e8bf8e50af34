/*
 * Draws a plan in the transcript as a card with its title, a short preview, any failure and, once
 * it is ready, the actions. PlanCard finds the plan that a tool call belongs to, and Card joins
 * the plan's status with its loaded text and the state of its approval. Viewing is left to the
 * pane opener, approving to PlanApproveButton.
 */
import { Alert, Button, mergeClasses, Skeleton } from '@vorn/ui';
import { MarkdownView } from '@vorn/ui/markdown';
import { ListTodo } from 'lucide-react';
import type { CSSProperties } from 'react';
import { usePlanPaneOpener } from '../usePaneOpeners';
import { chatAgentModes } from '../../selection/agents';
import type { PlanProjection } from '../../runtime/plans/derivePlanProjection';
import { PlanApproveButton } from './PlanApproveButton';
import { planPreviewLines, planTitle } from './planText';
import { usePlanApproval, usePlanProjections } from './usePlanApproval';
import { usePlanContent } from './usePlanContent';

/**
 * The cast is needed because CSSProperties has no custom properties. PlanTile mixes its background
 * and its icon colour from this one.
 */
const accent = { '--plan': chatAgentModes.find(({ name }) => name === 'plan')?.color } as CSSProperties;

const PlanTile = () => (
  <span
    aria-hidden
    style={accent}
    className="grid size-6 flex-none place-items-center rounded-sm bg-[color-mix(in_oklab,var(--plan)_16%,transparent)] text-[color-mix(in_oklab,var(--plan)_65%,var(--foreground))]"
  >
    <ListTodo />
  </span>
);

/** Stands in the transcript for all that the agent did to write its plan. */
export function PlanCard({ callId }: { callId: string }) {
  const plan = usePlanProjections().byCallId.get(callId);
  return plan ? <Card plan={plan} /> : null;
}

/**
 * Split from PlanCard so that the hooks which need a plan run only when there is one.
 */
function Card({ plan }: { plan: PlanProjection }) {
  const { status, anchorCallId } = plan;
  const { newest } = usePlanProjections();
  const openPane = usePlanPaneOpener();
  const approval = usePlanApproval(plan);
  const { markdown, isLoading, isError } = usePlanContent(plan);
  // planPreviewLines answers empty text with a fallback sentence, which would show up here while
  // the plan is still loading, so empty text is kept from it.
  const preview = markdown === '' ? '' : planPreviewLines(markdown, 6);
  const isFailed = status === 'error' || approval.error !== undefined || isError;
  // The most recent action comes first: a failed approval hides an error of the plan itself, and
  // that hides a failed load. Empty messages are passed over as well.
  const failure =
    approval.error || plan.error || (isError ? 'Could not load the plan file.' : 'Vorn could not complete the plan.');
  const isReady = status === 'ready';
  // Records which ready plan was the newest when the pane was opened, the value
  // projectionForPlanPane compares with. If A is opened while B is ready, B is passed and the pane
  // can stay on A. If B is still being written, A is passed, and the pane can move to B once it is
  // ready.
  const newestAnchorCallId = newest?.status === 'ready' ? newest.anchorCallId : anchorCallId;

  return (
    <section
      data-slot="vorn-plan-card"
      data-qa-id="vorn-plan-card"
      data-plan-status={status}
      aria-label="Plan"
      className="on-tint my-3 overflow-hidden rounded-lg bg-pane-raised"
    >
      <header className={mergeClasses('flex items-center gap-2.5 px-3 pt-3 font-medium', !isReady && 'last:pb-3')}>
        <PlanTile />
        {status === 'writing' ? (
          <h3 role="status" aria-label="Writing plan" data-qa-id="vorn-plan-writing" className="text-shimmer">
            Writing Plan
          </h3>
        ) : (
          <h3 className="truncate">{planTitle(markdown) ?? 'Implementation plan'}</h3>
        )}
      </header>
      {isLoading && (
        <div
          role="status"
          aria-busy
          aria-label="Loading plan"
          data-qa-id="vorn-plan-loading"
          className="grid gap-2 px-3.5 pt-3"
        >
          <Skeleton className="h-3 w-3/4" />
          <Skeleton className="h-3 w-1/2" />
        </div>
      )}
      {preview !== '' && (
        <div
          data-qa-id="vorn-plan-preview"
          className={mergeClasses(
            'mx-3.5 mt-2.5 max-h-40 overflow-hidden',
            isReady ? 'mask-[linear-gradient(black_6rem,transparent_10rem)]' : 'mb-3',
          )}
        >
          <MarkdownView
            data-slot="plan-markdown"
            text={preview}
            className="text-[calc(var(--text-sm)-1px)] leading-(--text-sm--line-height)"
          />
        </div>
      )}
      {isFailed && (
        <Alert variant="destructive" className="mx-3 my-2.5 w-auto">
          {failure}
        </Alert>
      )}
      {isReady && (
        <footer className="flex flex-wrap items-center justify-end gap-1 px-2 pt-1.5 pb-2">
          {openPane && (
            <Button
              size="sm"
              variant="ghost"
              data-qa-id="vorn-plan-view"
              onClick={() => openPane({ anchorCallId, newestAnchorCallId })}
            >
              View Plan
            </Button>
          )}
          <PlanApproveButton approval={approval} size="sm" />
        </footer>
      )}
    </section>
  );
}
