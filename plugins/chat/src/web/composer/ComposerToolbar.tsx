import { ComposerPrimitive, useAui, useAuiState } from '@assistant-ui/react';
import { Button, mergeClasses, skipSecondClick, Spinner } from '@vorn/ui';
import { ArrowUp, Square } from 'lucide-react';
import { useState } from 'react';
import { usePlanRefinement } from '../parts/plans/usePlanApproval';
import { useSubagentActivity } from '../parts/subagents/SubagentActivityProvider';
import { ComposerActionSlot } from './ComposerActionSlot';
import { TooltipIconButton } from '../common/TooltipIconButton';
import { useSessionState } from '../runtime/thread/sessionExtras';

const roundClass = 'size-control-sm rounded-full';
const brandClass =
  'border-primary-brand-edge bg-primary-brand text-primary-brand-foreground hover:bg-primary-brand-hover active:bg-primary-brand-hover';

interface ToolbarProps {
  /** Hears a click before it sends. Answers whether that was all. */
  onSend: () => boolean;
}

const SendButton = ({ onSend }: ToolbarProps) => (
  <ComposerPrimitive.Send asChild onClick={(event) => onSend() && event.preventDefault()}>
    <TooltipIconButton
      tooltip="Send message"
      side="top"
      data-qa-id="vorn-composer-send"
      className={mergeClasses(roundClass, brandClass)}
    >
      <ArrowUp className="size-4" />
    </TooltipIconButton>
  </ComposerPrimitive.Send>
);

/** Seen once it has the keyboard. From the message, Tab leads through the whole window before it comes to the plan. */
const PlanLink = () => (
  <Button
    size="sm"
    className="absolute z-1 not-focus:sr-only"
    onClick={({ currentTarget }) => {
      const chat = currentTarget.closest('[data-vorn-agent-session]');
      chat?.querySelector<HTMLElement>('[data-approves-plan]')?.focus();
    }}
  >
    Go to the plan
  </Button>
);

/** While a plan waits, what is written changes the plan. */
function RefineButton({ onSend }: ToolbarProps) {
  const { isPending, refine } = usePlanRefinement();
  const isEmpty = useAuiState(({ composer }) => composer.isEmpty);
  return (
    <Button
      size="sm"
      aria-label="Refine plan"
      data-qa-id="vorn-composer-refine"
      disabled={isEmpty || isPending}
      className={mergeClasses('rounded-full', brandClass)}
      onClick={() => onSend() || refine()}
    >
      {isPending && <Spinner data-icon="inline-start" />}
      Refine
    </Button>
  );
}

/** While the agent works: stops it, and queues what was written meanwhile. */
function BusyButtons({ onSend }: ToolbarProps) {
  const aui = useAui();
  const canQueue = useAuiState(({ composer }) => !composer.isEmpty && composer.canSend);
  const canCancel = useAuiState(({ composer }) => composer.canCancel);
  const { hasActiveSubagents, stopAllSubagents } = useSubagentActivity();
  const [isStopping, setStopping] = useState(false);
  // An agent that hangs takes a while to stop.
  const isTaken = useSessionState(({ runState }) => runState.type === 'cancelling') || isStopping;
  const stop = () => {
    if (aui.thread().getState().isRunning) aui.composer().cancel();
    if (!hasActiveSubagents) return;
    setStopping(true);
    void stopAllSubagents().finally(() => setStopping(false));
  };
  return (
    <>
      {canQueue && (
        <Button
          size="sm"
          aria-label="Add message to queue"
          data-qa-id="vorn-composer-queue-submit"
          onClick={() => onSend() || aui.composer().send()}
        >
          Queue
        </Button>
      )}
      <TooltipIconButton
        tooltip="Stop generating"
        side="top"
        variant={canQueue ? 'outline' : 'default'}
        data-qa-id="vorn-composer-stop"
        aria-busy={isTaken}
        disabled={isStopping || !(canCancel || hasActiveSubagents)}
        // It changes with the first letter: the next ones would wait for the frames of a fading colour.
        className={mergeClasses(roundClass, 'transition-none')}
        onClick={({ detail: clicks }) => {
          // The second click of a double one was meant for the send button, which stood here a moment ago.
          if (clicks < 2) stop();
        }}
      >
        {isTaken ? <Spinner aria-hidden /> : <Square className="size-2.5 fill-current" />}
      </TooltipIconButton>
    </>
  );
}

/** The same elements each time: they are not drawn again whenever the words or the agent's work change. */
const ACTIONS = <ComposerActionSlot slot="toolbar" />;
const ACTIONS_AT_END = <ComposerActionSlot slot="toolbar-end" />;

export function ComposerToolbar({ onSend }: ToolbarProps) {
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const { canRefine } = usePlanRefinement();
  const { hasActiveSubagents } = useSubagentActivity();
  return (
    <div className="@container px-2 pb-2">
      <div className="flex flex-wrap items-center gap-x-0.5 gap-y-1">
        <div
          data-qa-id="vorn-composer-toolbar"
          className="flex min-w-0 flex-[1_1_6rem] items-center gap-0.5 @max-[13rem]:flex-wrap"
        >
          {canRefine && <PlanLink />}
          {ACTIONS}
        </div>
        <div data-qa-id="vorn-composer-toolbar-end" className="ml-auto flex flex-wrap items-center justify-end gap-1.5">
          {ACTIONS_AT_END}
          {/* A click brings another of them to its place, or what allows everything. */}
          <span className="contents" onClickCapture={() => skipSecondClick(window)}>
            {canRefine && <RefineButton onSend={onSend} />}
            {hasActiveSubagents || (isRunning && !canRefine) ? (
              <BusyButtons onSend={onSend} />
            ) : (
              !canRefine && <SendButton onSend={onSend} />
            )}
          </span>
        </div>
      </div>
    </div>
  );
}
