/*
 * Shows one plan of a chat, with its approval button above the text. The outer component finds the
 * chat from the pane and sets up the services and the reading place. Inside them a plan is picked
 * from the chat's projections, by the anchors that the pane's metadata holds. As long as none is
 * found, the state of the history decides between a loading status and the empty note. The hooks
 * that pick the plan read the chat's session, so they have to run below the provider.
 */
import { paneChatId } from '@vorn/plugin-chat/contracts';
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import { Alert, EmptyState, FindScope, Spinner } from '@vorn/ui';
import { MarkdownView } from '@vorn/ui/markdown';
import { replyCode } from '../parts/code/CodeBlock';
import { ReadingContext, useReadingPlace } from '@vorn/ui/reading';
import { ListTodo } from 'lucide-react';
import type { PlanProjection } from '../runtime/plans/derivePlanProjection';
import { PlanApproveButton } from '../parts/plans/PlanApproveButton';
import { projectionForPlanPane } from '../runtime/plans/planProjections';
import { planBody, planTitle } from '../parts/plans/planText';
import { usePlanApproval, usePlanProjections } from '../parts/plans/usePlanApproval';
import { usePlanContent } from '../parts/plans/usePlanContent';
import { PlanReading } from '../reading/PlanReading';
import { useOlderHistoryStatus, useSessionState } from '../runtime/thread/sessionExtras';
import { HistoryStatus, OlderHistoryStatus } from '../transcript/HistoryStatus';
import { ChatServicesProvider } from './ChatServicesProvider';
import type { ChatViewServices } from './windowServices';

/** A chat's plan, to read and to approve. */
export function PlanPane({ services, ...props }: PaneProps & { services: ChatViewServices }) {
  const { pane, keyboardRef, workSessionId } = props;
  const chatId = paneChatId(pane);
  // Called before the check for a chat, since hooks must run in the same order on each render.
  // That is why it is also given a null chat id.
  const readingPlace = useReadingPlace(services.reading, { workSessionId, paneId: pane.id, chatId });
  return (
    <div data-qa-id="vorn-plan-pane" className="chat-text h-full">
      {chatId === null ? (
        <NoPlan />
      ) : (
        <ChatServicesProvider {...props} {...{ services, chatId }}>
          <ReadingContext value={readingPlace}>
            <ShownPlan {...{ pane, keyboardRef }} />
          </ReadingContext>
        </ChatServicesProvider>
      )}
    </div>
  );
}

/**
 * Decides in this order: a plan that was found is shown at once, even if the history is still
 * incomplete; then comes the empty note; last the status of the loading.
 */
function ShownPlan({ pane: { metadata }, keyboardRef }: Pick<PaneProps, 'pane' | 'keyboardRef'>) {
  // Metadata without these keys gives undefined, which becomes null here, so the lookup gets an
  // explicit "no anchor".
  const { planAnchorCallId = null, planNewestAnchorCallIdAtOpen = null } = metadata;
  const plan = projectionForPlanPane(usePlanProjections(), planAnchorCallId, planNewestAnchorCallIdAtOpen);
  const isLoaded = useSessionState(({ loadState }) => loadState.type === 'ready');
  // That there is no plan is certain only when the session is ready and its older history has been
  // read to the end. Before that the plan may still be in messages to come, and saying "No plan
  // yet" would be premature.
  const hasWholeChat = useOlderHistoryStatus() === 'complete' && isLoaded;
  // The key makes React mount a new view when the pane turns to another plan, so that local state
  // such as the approval's does not carry over from the previous one.
  if (plan) return <Plan key={plan.anchorCallId} {...{ plan, keyboardRef }} />;
  if (hasWholeChat) return <NoPlan />;
  return (
    <div className="p-6">
      <HistoryStatus />
      <OlderHistoryStatus />
    </div>
  );
}

const NoPlan = () => (
  <EmptyState
    data-qa-id="chat-pane-plan-empty"
    className="h-full"
    icon={<ListTodo />}
    title="No plan yet"
    description="A plan will appear here after the plan agent finishes writing."
  />
);

/**
 * The title and the body both come from the same markdown. While that is empty the header says
 * "Plan" if no title is found, and the body is left out.
 */
function Plan({ plan, keyboardRef }: { plan: PlanProjection } & Pick<PaneProps, 'keyboardRef'>) {
  const approval = usePlanApproval(plan);
  const { markdown, isLoading, isError } = usePlanContent(plan);
  // An approval error comes before a loading error. A failed load is told only when there is no
  // text: with markdown already at hand, the plan stays readable and no alert appears for it.
  const failure = approval.error ?? (isError && markdown === '' ? 'Could not load the plan file' : undefined);
  return (
    <FindScope
      data-qa-id="chat-pane-plan"
      className="flex h-full flex-col"
      qaPrefix="plan-find"
      placeholder="Find in plan"
      searchRootSelector='[data-qa-id="chat-pane-plan-body"]'
    >
      <header className="flex h-9 flex-none items-center gap-2 border-b border-hairline pr-2 pl-3">
        <h2 className="min-w-0 flex-1 truncate text-[calc(var(--text-sm)-1px)] font-medium">
          {planTitle(markdown) ?? 'Plan'}
        </h2>
        <PlanApproveButton approval={approval} size="xs" qaPrefix="chat-pane-plan" />
      </header>
      <div
        ref={keyboardRef}
        role="region"
        aria-label="Plan"
        tabIndex={-1}
        data-qa-id="chat-pane-plan-body"
        className="min-h-0 flex-1 overflow-y-auto outline-none"
      >
        {(isLoading || failure) && (
          <div className="mx-auto max-w-3xl p-6 pb-0">
            {isLoading && (
              <p role="status" className="flex items-center gap-2 text-muted-foreground">
                <Spinner />
                Loading plan…
              </p>
            )}
            {failure && <Alert variant="destructive">{failure}</Alert>}
          </div>
        )}
        {markdown !== '' && (
          <PlanReading>
            <MarkdownView data-slot="plan-markdown" text={planBody(markdown)} components={replyCode} />
          </PlanReading>
        )}
      </div>
    </FindScope>
  );
}
