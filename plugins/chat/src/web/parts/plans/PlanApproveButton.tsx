/*
 * Shows what can be done about a plan right now: nothing, an "Approved" note, or the button that
 * approves it. The state comes in from usePlanApproval through the caller, so this component keeps
 * none.
 */
import { Button, Spinner } from '@vorn/ui';
import { Check } from 'lucide-react';
import type { usePlanApproval } from './usePlanApproval';

interface PlanApproveButtonProps {
  approval: ReturnType<typeof usePlanApproval>;
  size: 'sm' | 'xs';
  qaPrefix?: string;
}

export function PlanApproveButton({ approval, size, qaPrefix = 'vorn-plan' }: PlanApproveButtonProps) {
  const { isOffered, isApproved, isSubmitting, approve } = approval;
  if (!isOffered) return null;
  // Tested before isSubmitting, so an approved plan no longer shows a button. While an answer is
  // under way the button stays, disabled and with a spinner.
  if (isApproved) {
    return (
      <span
        role="status"
        data-qa-id={`${qaPrefix}-approved`}
        className="inline-flex h-control-sm items-center gap-1.5 px-2.5 text-[calc(var(--text-sm)-1px)] font-medium text-success"
      >
        <Check />
        Approved
      </span>
    );
  }
  return (
    <Button size={size} data-approves-plan data-qa-id={`${qaPrefix}-approve`} disabled={isSubmitting} onClick={approve}>
      {isSubmitting ? <Spinner data-icon="inline-start" /> : <Check data-icon="inline-start" />}
      {isSubmitting ? 'Approving…' : 'Approve'}
    </Button>
  );
}
