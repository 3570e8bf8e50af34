import type { ModelServerStatus } from '../../contracts';

export type PendingAction = 'starting' | 'stopping' | 'retrying';
export type StatusTone = 'neutral' | 'warning' | 'success' | 'destructive';

export interface StatusPresentation {
  label: string;
  tone: StatusTone;
  /** Something is under way. */
  pulses?: true;
  /** Where the switch stands. */
  checked: boolean;
}

interface Known {
  status: ModelServerStatus | undefined;
  pendingAction?: PendingAction | undefined;
  isPending: boolean;
  hasFailed: boolean;
}

const underWay = (label: string): StatusPresentation => ({ label, tone: 'warning', pulses: true, checked: true });

const PRESENTATIONS: Record<ModelServerStatus['status'], StatusPresentation> = {
  'preparing-runtime': underWay('Installing llama.cpp…'),
  starting: underWay('Starting…'),
  'loading-model': underWay('Loading model…'),
  stopping: underWay('Stopping…'),
  idle: { label: 'Idle', tone: 'neutral', checked: true },
  ready: { label: 'Running', tone: 'success', checked: true },
  // It is still switched on.
  error: { label: 'Error', tone: 'destructive', checked: true },
  disconnected: { label: 'Stopped', tone: 'neutral', checked: false },
};

/** What the server does, in a word, and whether it is switched on. */
export function describeServerStatus({ status, pendingAction, isPending, hasFailed }: Known): StatusPresentation {
  if (isPending) return { label: 'Loading…', tone: 'neutral', pulses: true, checked: false };
  if (hasFailed || !status) return { label: 'Unavailable', tone: 'destructive', checked: false };
  // This takes minutes, whatever was asked for.
  if (status.status === 'preparing-runtime' || !pendingAction) return PRESENTATIONS[status.status];
  return PRESENTATIONS[pendingAction === 'stopping' ? 'stopping' : 'starting'];
}
