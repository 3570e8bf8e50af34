import { createValue } from '@vorn/kernel';

interface Approval {
  isSubmitting?: boolean;
  isApproved?: boolean;
  error?: string;
}

/** What this window knows of answers to plans. A plan's card and its pane share it, so that it is answered once. */
export const approvals = createValue<Readonly<Record<string, Approval>>>({});

const set = (keys: readonly string[], approval: Approval) =>
  approvals.set((byKey) => ({ ...byKey, ...Object.fromEntries(keys.map((key) => [key, approval])) }));

/** Answers a plan, unless that is being done or was done under one of its keys. */
export async function answerPlan(
  keys: readonly string[],
  answer: () => Promise<void>,
  { isApproval, failure }: { isApproval: boolean; failure: string },
): Promise<void> {
  const byKey = approvals.get();
  if (keys.some((key) => byKey[key]?.isSubmitting || byKey[key]?.isApproved)) return;
  set(keys, { isSubmitting: true });
  try {
    await answer();
    set(keys, { isApproved: isApproval });
  } catch (error) {
    set(keys, { error: error instanceof Error && error.message !== '' ? error.message : failure });
  }
}
